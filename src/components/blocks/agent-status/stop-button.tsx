/*
 * Renders a round, icon-only button that calls the given handler on click. The square inside is
 * hidden from assistive technology, so the translated label is the button's accessible name.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { statusButtonClassName } from "./status-button-class.ts";

export function StopButton({ handleStop }: { handleStop: () => void }) {
  const { t } = useTranslation("velquin");
  return (
    <button
      type="button"
      data-testid="stop-button"
      aria-label={t(I18nKey.BUTTON$STOP)}
      onClick={handleStop}
      className={statusButtonClassName}
    >
      <span aria-hidden className="bg-foreground size-2.5 rounded-[2px]" />
    </button>
  );
}
