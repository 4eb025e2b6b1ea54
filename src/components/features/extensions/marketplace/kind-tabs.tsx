/*
 * Draws a tab for all entries and one for each kind, with the number of entries in each. The
 * active tab belongs to the parent: a click only reports the tab through `onChange`.
 */
import { useTranslation } from "react-i18next";
import { HorizontalScrollFade } from "#/components/shared/horizontal-scroll-fade.tsx";
import { TabButton } from "#/components/shared/tab-button.tsx";
import { TabList } from "#/components/shared/tab-list.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatNumber } from "#/i18n/format-number.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { KindTab } from "./catalogue-filters.ts";
import { ENTRY_KINDS } from "./entry-kinds.ts";

/**
 * `active` and `onChange` make this a controlled component, so a click shows no effect until the
 * parent passes the new tab back.
 */
type KindTabsProps = {
  active: KindTab;
  /** Without a kind, there is nothing of it. */
  counts: ReadonlyMap<KindTab, number>;
  onChange: (tab: KindTab) => void;
};

export function KindTabs({ active, counts, onChange }: KindTabsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // "all" is put in front by hand because it is no entry kind. The others follow in the order of
  // `ENTRY_KINDS`, so a kind added there gets its tab here without a change.
  const tabs: [KindTab, I18nKey][] = [
    ["all", I18nKey.MARKETPLACES$KIND_ALL],
    ...[...ENTRY_KINDS].map(([kind, { many }]): [KindTab, I18nKey] => [kind, many]),
  ];
  return (
    <HorizontalScrollFade draggable className="border-divider border-b">
      <TabList
        aria-label={t(I18nKey.MARKETPLACES$KIND_FILTER_LABEL)}
        data-testid="marketplace-kind-tabs"
        className="flex text-sm whitespace-nowrap"
      >
        {tabs.map(([tab, label]) => {
          // A kind missing from the map counts as 0, which disables its tab. "all" stays enabled
          // even at 0.
          const count = counts.get(tab) ?? 0;
          return (
            <TabButton
              key={tab}
              isActive={tab === active}
              disabled={count === 0 && tab !== "all"}
              onClick={() => onChange(tab)}
              className="px-2"
            >
              <span data-testid={`marketplace-tab-${tab}`}>
                {t(label)} ({formatNumber(count)})
              </span>
            </TabButton>
          );
        })}
      </TabList>
    </HorizontalScrollFade>
  );
}
