import { type RefObject, useLayoutEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import type { ConversationTab } from "#/utils/conversations/conversation-local-storage.ts";
import { fitTabs } from "./fit-tabs.ts";

type FittingTabsOptions = {
  /** The bar, which ends with the button that opens the menu. */
  barRef: RefObject<HTMLElement | null>;
  /** An element for each tab, as wide as the tab will be. */
  measuresRef: RefObject<HTMLElement | null>;
  selectedTab: string;
  /** The one that shows its label. */
  activeTab: ConversationTab | undefined;
};

/** Those of the tabs that the bar has room for. */
export function useFittingTabs(
  tabs: readonly ConversationTab[],
  { barRef, measuresRef, selectedTab, activeTab }: FittingTabsOptions,
): readonly ConversationTab[] {
  const { i18n } = useTranslation();
  const [fitting, setFitting] = useState(tabs);
  const tabList = tabs.join();
  useLayoutEffect(() => {
    const bar = barRef.current;
    const measures = measuresRef.current;
    if (!bar || !measures) return;
    const fit = () => {
      const widths = [...measures.children].map((child) => child.getBoundingClientRect().width);
      const measured = (tabList.split(",") as ConversationTab[]).map((tab, index) => ({
        tab,
        width: widths[index] ?? 0,
      }));
      const menuWidth = bar.lastElementChild?.getBoundingClientRect().width ?? 0;
      const next = fitTabs(measured, {
        selected: selectedTab,
        // Without any width, nothing is laid out yet.
        room: bar.clientWidth === 0 ? Infinity : bar.clientWidth - menuWidth,
        gap: Number.parseFloat(getComputedStyle(measures).columnGap) || 6,
      });
      setFitting((last) => (last.join() === next.join() ? last : next));
    };
    fit();
    const observer = new ResizeObserver(fit);
    observer.observe(bar);
    return () => observer.disconnect();
  }, [barRef, measuresRef, tabList, selectedTab, activeTab, i18n.language]);
  return fitting;
}
