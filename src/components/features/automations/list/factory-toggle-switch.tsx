/*
 * Draws a labelled switch without state of its own: it shows isOn and hands the opposite to
 * onToggle.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ToggleSwitch } from "#/ui/toggle-switch.tsx";

export type FactoryToggle = { isOn: boolean; onToggle: (isOn: boolean) => void };

/** Whether the list also has the automations that belong to factories. */
export function FactoryToggleSwitch({ isOn, onToggle }: FactoryToggle) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Used twice: the visible text is hidden from screen readers, which get the same words from the
  // switch.
  const label = t(I18nKey.AUTOMATIONS$SHOW_FACTORY_AUTOMATIONS);
  return (
    <div className="flex flex-1 items-center justify-between gap-3">
      <span aria-hidden>{label}</span>
      <ToggleSwitch enabled={isOn} label={label} onToggle={() => onToggle(!isOn)} />
    </div>
  );
}
