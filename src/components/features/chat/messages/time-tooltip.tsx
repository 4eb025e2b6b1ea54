import type { ReactElement } from "react";
import { useTranslation } from "react-i18next";
import { Tooltip } from "#/components/shared/tooltip.tsx";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formatAbsoluteTimestamp } from "../steps/event-timestamps.ts";

/** Tells when something happened to those who rest on its line, not to those who pass over it. */
export function TimeTooltip({
  timestamp,
  children,
}: {
  timestamp?: string;
  children: ReactElement;
}) {
  const { i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const time = timestamp && formatAbsoluteTimestamp(timestamp, i18n.language);
  return (
    <Tooltip
      content={time}
      isDisabled={!time}
      delay={700}
      placement="top-start"
      className="bg-contrast text-contrast-foreground pointer-events-none rounded-md px-2 py-1 text-xs font-medium shadow-md"
    >
      {children}
    </Tooltip>
  );
}
