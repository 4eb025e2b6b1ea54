/*
 * Renders the links to the settings pages in three layouts: a side column, a compact control above
 * a page and a hub. One shared list draws the links from useSettingsNavItems, so the layouts offer
 * the same pages for the active backend. The column and the hub also share the update card and the
 * badge about synced settings, which the compact control leaves out. CSS alone shows the column
 * from the lg breakpoint up and the hub below it, so neither component reads the window's width.
 */
import { useTranslation } from "react-i18next";
import { AppUpdateCard } from "#/components/blocks/app-version/app-update-card.tsx";
import { BackendSyncedSettingsBadge } from "#/components/blocks/backends/backend-synced-settings-badge.tsx";
import { SidebarNavLink } from "#/components/blocks/navigation/sidebar-nav-link.tsx";
import { CompactSectionNavigation } from "#/components/shared/compact-section-navigation.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";
import { CloudLinks } from "./cloud-links.tsx";
import { findNavItem } from "./settings-nav-items.ts";
import { useSettingsNavItems } from "./use-settings-nav-items.ts";

/**
 * The path is both key and part of the test id, so two items must not share one: /settings/app
 * gives sidebar-settings-/settings/app.
 */
function SettingsNavigationList() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div className="flex flex-col gap-0.5">
      {useSettingsNavItems().map(({ to, text, icon: Icon }) => (
        <SidebarNavLink
          key={to}
          to={to}
          label={t(text)}
          icon={<Icon className="size-4 shrink-0" strokeWidth={2} aria-hidden />}
          testId={`sidebar-settings-${to}`}
        />
      ))}
      <CloudLinks />
    </div>
  );
}

/** The ways to all pages, and what is true of each of them. */
function SettingsOverview() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <>
      <nav aria-label={t(I18nKey.SETTINGS$TITLE)}>
        <SettingsNavigationList />
      </nav>
      <AppUpdateCard />
      <BackendSyncedSettingsBadge />
    </>
  );
}

/** Beside the pages, where the window is wide enough. */
export function SettingsDesktopNavigation() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div
      data-testid="settings-navbar-desktop"
      className="border-border-subtle hidden w-65 shrink-0 flex-col gap-4 overflow-y-auto border-e px-3 py-6 lg:flex"
    >
      <Typography.Text className="text-muted px-3">{t(I18nKey.SETTINGS$TITLE)}</Typography.Text>
      <SettingsOverview />
    </div>
  );
}

/** Above a page, where the column has no place. */
export function SettingsCompactNavigation() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Searches the offered items only, so a page that the backend doesn't have, opened by its
  // address, gives undefined and thus no current label. A path below an item, such as
  // /settings/runtime/x, still finds the runtime item.
  const current = findNavItem(useSettingsNavItems(), useNavigation().currentPath);
  return (
    <CompactSectionNavigation
      testId="settings-compact-navigation"
      label={t(I18nKey.SETTINGS$TITLE)}
      currentLabel={current && t(current.text)}
    >
      <SettingsNavigationList />
    </CompactSectionNavigation>
  );
}

/** A page of its own, from which those with a narrow window go to the others. */
export function SettingsMobileHub() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div data-testid="settings-mobile-hub" className="flex flex-col gap-4 lg:hidden">
      <Typography.PageTitle className="px-3">{t(I18nKey.SETTINGS$TITLE)}</Typography.PageTitle>
      <SettingsOverview />
    </div>
  );
}
