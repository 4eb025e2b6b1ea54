/*
 * Offers the marketplaces in a dropdown and shows controls and facts for the chosen one. The
 * choice itself lives in the parent, which gets a name, or null for all of them.
 */
import type { Marketplace } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { MarketplaceControls } from "./marketplace-controls.tsx";
import { MarketplaceFacts } from "./marketplace-facts.tsx";

/**
 * Stands for "all" among the dropdown's keys, where the others are marketplace names. It is turned
 * back into null before `onSelect`, so it does not leave this component.
 */
const ALL = "__all__";

/**
 * Indexed by a marketplace's scope, so a new scope needs its label here.
 */
const SCOPES = {
  instance: I18nKey.MARKETPLACES$SCOPE_INSTANCE,
  personal: I18nKey.MARKETPLACES$SCOPE_PERSONAL,
};

type MarketplacePickerBarProps = {
  marketplaces: readonly Marketplace[];
  /** Undefined for all of them. */
  selected: Marketplace | undefined;
  onSelect: (name: string | null) => void;
};

/** Chooses one marketplace or all, and tells what is to know of the chosen one. */
export function MarketplacePickerBar({
  marketplaces,
  selected,
  onSelect,
}: MarketplacePickerBarProps) {
  // The controls below are keyed by name, so choosing another marketplace mounts them afresh.
  // Without that, a confirmation opened for one marketplace would stay open and then apply to the
  // next. An empty key from the dropdown is ignored and does not count as "all".
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div data-testid="marketplace-picker-bar" className="flex flex-col gap-3">
      <div className="flex flex-wrap items-end gap-x-4 gap-y-3">
        <SettingsDropdownInput
          testId="marketplace-picker"
          name="marketplace"
          label={t(I18nKey.MARKETPLACES$PICKER_LABEL)}
          items={[
            { key: ALL, label: t(I18nKey.MARKETPLACES$ALL_MARKETPLACES) },
            ...marketplaces.map(({ name, scope }) => ({
              key: name,
              label: `${name} · ${t(SCOPES[scope])}`,
            })),
          ]}
          selectedKey={selected?.name ?? ALL}
          isClearable={false}
          onSelectionChange={(key) => key && onSelect(key === ALL ? null : key)}
          wrapperClassName="w-72 max-w-full"
        />
        {selected && <MarketplaceControls key={selected.name} marketplace={selected} />}
      </div>
      {selected && <MarketplaceFacts marketplace={selected} />}
    </div>
  );
}
