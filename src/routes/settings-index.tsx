import { Navigate } from "react-router";
import { DEFAULT_SETTINGS_PATH } from "#/components/features/settings/settings-nav-items.ts";
import { SettingsMobileHub } from "#/components/features/settings/settings-navigation.tsx";
import { COMPACT_LAYOUT_MAX_WIDTH, useBreakpoint } from "#/hooks/page/use-breakpoint.ts";

/** Only narrow windows need a page for the ways to the others. */
export default function SettingsIndex() {
  const isCompact = useBreakpoint(COMPACT_LAYOUT_MAX_WIDTH);
  return isCompact ? <SettingsMobileHub /> : <Navigate to={DEFAULT_SETTINGS_PATH} replace />;
}
