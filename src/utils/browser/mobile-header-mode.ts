import { I18nKey } from "#/i18n/declaration.ts";

type HeaderMode = { mode: "menu" } | { mode: "back"; backTo: string; backLabelKey: I18nKey };

/** Narrow windows show a section's list and its pages one at a time: from a page, the way is back. */
export function getMobileHeaderMode(path: string): HeaderMode {
  if (path.startsWith("/settings/")) {
    return { mode: "back", backTo: "/settings", backLabelKey: I18nKey.SETTINGS$TITLE };
  }
  if (path === "/apps" || path === "/plugins" || path.startsWith("/plugins/")) {
    return { mode: "back", backTo: "/customize", backLabelKey: I18nKey.NAV$CUSTOMIZE };
  }
  return { mode: "menu" };
}
