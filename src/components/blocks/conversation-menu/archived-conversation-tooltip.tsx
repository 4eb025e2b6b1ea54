/*
 * Wraps a menu entry so that a disabled one can say why it is disabled. The span around the entry
 * notes focus inside it and holds the tooltip open until the focus leaves.
 */
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** Says why an entry can't be chosen. */
export function ArchivedConversationTooltip({
  isDisabled,
  placement = "right",
  children,
}: {
  isDisabled: boolean;
  placement?: "top" | "right" | "bottom" | "left";
  children: ReactNode;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [hasFocus, setHasFocus] = useState(false);
  // The hooks have to run before this return. An enabled entry goes out bare, so React mounts it
  // anew when isDisabled changes.
  if (!isDisabled) return children;
  return (
    <StyledTooltip
      content={t(I18nKey.CONVERSATION$UNAVAILABLE_FOR_ARCHIVES)}
      placement={placement}
      // The arrow keys of a menu lead to disabled entries as well.
      {...(hasFocus && { isOpen: true })}
    >
      <span className="block" onFocus={() => setHasFocus(true)} onBlur={() => setHasFocus(false)}>
        {children}
      </span>
    </StyledTooltip>
  );
}
