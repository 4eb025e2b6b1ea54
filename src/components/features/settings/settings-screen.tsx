/*
 * Frames the settings pages: navigation, header and notice stand around the Outlet, in which the
 * router renders the page itself. A page can do without the header in two ways, by hideTitle in
 * its route's handle or by the setter that the frame hands down through
 * SettingsSectionHeaderProvider. Where the app is locked to a cloud, the frame sends other
 * settings addresses to the default page before it renders any of this.
 */
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { Navigate, Outlet, useMatches } from "react-router";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { SettingsNotice } from "#/components/blocks/settings-form/settings-notice.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { SettingsSectionHeaderProvider } from "#/hooks/page/settings-section-header.ts";
import { useReadSettingsAgain } from "#/hooks/settings/use-read-settings-again.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { DEFAULT_SETTINGS_PATH, findNavItem, SETTINGS_NAV_ITEMS } from "./settings-nav-items.ts";
import { SettingsCompactNavigation, SettingsDesktopNavigation } from "./settings-navigation.tsx";

/** Also for a page that the active backend doesn't have, but that somebody has opened by its address. */
function SettingsHeader() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const item = findNavItem(SETTINGS_NAV_ITEMS, useNavigation().currentPath);
  if (!item) return null;
  return (
    <header className="flex flex-col gap-1">
      <Typography.PageTitle>{t(item.text)}</Typography.PageTitle>
      <Typography.Paragraph testId="settings-page-subtitle" className="text-muted">
        {t(item.subtitle)}
      </Typography.Paragraph>
    </header>
  );
}

/** The pages themselves start from defaults where a backend has no settings, and don't tell so. */
function MissingSettingsNotice() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const readAgain = useReadSettingsAgain();
  // Only a 404 counts as missing settings; with another error, or none, this notice stays away.
  if (!isSdkHttpStatusError(useSettings().error, 404)) return null;
  return (
    <SettingsNotice
      testId="settings-missing"
      text={t(I18nKey.SETTINGS$FETCH_ERROR)}
      onRetry={readAgain}
    />
  );
}

/** The frame around every page of the settings. */
export function SettingsScreen() {
  const { currentPath } = useNavigation();
  const [isHeaderHidden, setHideSectionHeader] = useState(false);
  // React keeps the setter the same between renders, so the context value is made once and its
  // readers don't render again merely because the frame does.
  const sectionHeader = useMemo(() => ({ setHideSectionHeader }), []);
  // The last match is the deepest route. Object() turns a missing handle into an empty object,
  // from which hideTitle is read as undefined; destructuring undefined itself would throw.
  const { hideTitle } = Object(useMatches().at(-1)?.handle) as { hideTitle?: boolean };

  // Compares whole paths, so under a lock /settings stays, while /settings/runtime goes to
  // /settings/app. The replace keeps the refused address out of the history, where the back button
  // would run into the redirect again.
  const isOffered = ["/settings", DEFAULT_SETTINGS_PATH].includes(currentPath);
  if (getLockedCloudHost() !== null && !isOffered) {
    return <Navigate to={DEFAULT_SETTINGS_PATH} replace />;
  }
  return (
    <div data-testid="settings-screen" className="flex h-full">
      <SettingsDesktopNavigation />
      <div className="min-w-0 flex-1 [scrollbar-gutter:stable] overflow-y-auto">
        <div className="mx-auto flex w-full max-w-200 flex-col gap-6 px-4 py-6 md:px-6">
          <SettingsCompactNavigation />
          {!hideTitle && !isHeaderHidden && <SettingsHeader />}
          <MissingSettingsNotice />
          <SettingsSectionHeaderProvider value={sectionHeader}>
            <Outlet />
          </SettingsSectionHeaderProvider>
        </div>
      </div>
    </div>
  );
}
