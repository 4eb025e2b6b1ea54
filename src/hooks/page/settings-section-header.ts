import { createContext, use } from "react";

type SettingsSectionHeader = {
  /** A page that hides the header shows it again when it leaves the view that needs the room. */
  setHideSectionHeader: (isHidden: boolean) => void;
};

const SettingsSectionHeaderContext = createContext<SettingsSectionHeader>({
  setHideSectionHeader() {},
});

/** Around the pages of the settings, whose title stands above them. */
export const SettingsSectionHeaderProvider = SettingsSectionHeaderContext.Provider;

export function useSettingsSectionHeader(): SettingsSectionHeader {
  return use(SettingsSectionHeaderContext);
}
