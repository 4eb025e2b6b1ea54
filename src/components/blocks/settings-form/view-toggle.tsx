/*
 * Draws a row of tabs from which the user picks how much of the settings a form shows. It keeps no
 * state: the owner passes the current view and which views are on offer, and a press hands the
 * chosen name to `setView`. The tabs appear only once the owner passes at least two offered views.
 */
import { useTranslation } from "react-i18next";
import { TabList } from "#/components/shared/tab-list.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import type { SettingsView } from "#/utils/settings-schema/settings-fields.ts";

const LABEL_KEYS = {
  basic: I18nKey.SETTINGS$BASIC,
  advanced: I18nKey.SETTINGS$ADVANCED,
  all: I18nKey.SETTINGS$ALL,
} as const;

type ViewToggleProps = {
  view: SettingsView;
  setView: (view: SettingsView) => void;
  /**
   * Offered unless told otherwise, while the other two have to be stated.
   */
  showBasic?: boolean;
  showAdvanced: boolean;
  showAll: boolean;
  isDisabled?: boolean;
};

/** How much of the settings a form shows, where there is a choice. */
export function ViewToggle({
  view,
  setView,
  showBasic = true,
  showAdvanced,
  showAll,
  isDisabled = false,
}: ViewToggleProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const isOffered = { basic: showBasic, advanced: showAdvanced, all: showAll };
  // The array fixes the order of the tabs, whatever is offered. With `showAdvanced` false and the
  // other two true, the result is basic, all. The names are literal types, which lets them index
  // `isOffered` and `LABEL_KEYS`.
  const views = (["basic", "advanced", "all"] as const).filter((name) => isOffered[name]);
  // A single tab would leave nothing to choose. The hook above has to run before this return.
  if (views.length < 2) return null;
  return (
    <TabList className="border-divider flex gap-4 border-b">
      {views.map((name) => (
        <button
          key={name}
          type="button"
          role="tab"
          data-testid={`sdk-section-${name}-toggle`}
          aria-selected={name === view}
          disabled={isDisabled}
          onClick={() => setView(name)}
          className={cn(
            "text-muted -mb-px cursor-pointer border-b-2 border-transparent pb-2 text-sm disabled:cursor-not-allowed disabled:opacity-50",
            !isDisabled && "hover:text-contrast",
            name === view && "border-contrast text-contrast",
          )}
        >
          {t(LABEL_KEYS[name])}
        </button>
      ))}
    </TabList>
  );
}
