import type { MouseEventHandler } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgCheckmark } from "#/icons/checkmark.tsx";
import { SvgCopy } from "#/icons/copy.tsx";

/** The caller copies, and decides how long the button says so. */
export function CopyToClipboardButton({
  mode,
  onClick,
  isHidden,
  isDisabled,
  testId = "copy-to-clipboard",
}: {
  mode: "copy" | "copied";
  onClick: MouseEventHandler<HTMLButtonElement>;
  isHidden?: boolean;
  isDisabled?: boolean;
  testId?: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const Icon = mode === "copy" ? SvgCopy : SvgCheckmark;
  return (
    <button
      type="button"
      data-testid={testId}
      hidden={isHidden}
      // Not "disabled": that would take the focus from someone who works by keyboard.
      aria-disabled={isDisabled}
      onClick={isDisabled ? undefined : onClick}
      aria-label={t(mode === "copy" ? I18nKey.BUTTON$COPY : I18nKey.BUTTON$COPIED)}
      className="button-base cursor-pointer p-1"
    >
      <Icon width={15} height={15} aria-hidden />
    </button>
  );
}
