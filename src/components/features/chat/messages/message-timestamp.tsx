/*
 * Shows the age of a message as a quiet button, with the absolute time in its tooltip and as its
 * accessible name. The age is visible while the pointer is on the message or the button has the
 * focus. Otherwise it stays in the page, transparent and deaf to the pointer, so the keyboard can
 * still reach it.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { useNow } from "#/hooks/page/use-now.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { formatAbsoluteTimestamp, formatRelativeTime } from "../steps/event-timestamps.ts";

/** The age of a message, right below it: its owner must be positioned. */
export function MessageTimestamp({
  timestamp,
  active,
  align,
}: {
  timestamp: string;
  /** The pointer is on the message. */
  active: boolean;
  align: "left" | "right";
}) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [hasFocus, setHasFocus] = useState(false);
  // Focus counts too, or someone tabbing through the page would land on a button that can't be
  // seen.
  const isShown = active || hasFocus;
  // Called for its effect alone, since the result is dropped. It must stand above the early
  // return, as hooks have to run in the same order at each render.
  useNow(isShown);

  const absolute = formatAbsoluteTimestamp(timestamp, i18n.language);
  if (!absolute) return null;
  return (
    <div
      onFocus={() => setHasFocus(true)}
      onBlur={() => setHasFocus(false)}
      className={cn(
        "absolute top-full z-10 pt-0.5 text-xs whitespace-nowrap transition-opacity motion-reduce:transition-none",
        align === "right" ? "right-0" : "left-0",
        !isShown && "pointer-events-none opacity-0",
      )}
    >
      <StyledTooltip content={<time dateTime={timestamp}>{absolute}</time>} placement="top">
        <button type="button" aria-label={absolute} className="text-muted cursor-default">
          <time dateTime={timestamp}>
            {formatRelativeTime(
              timestamp,
              i18n.language,
              t(I18nKey.CHAT_INTERFACE$TIMESTAMP_JUST_NOW),
            )}
          </time>
        </button>
      </StyledTooltip>
    </div>
  );
}
