/*
 * Renders the navigation of "Customize" in three places: a column beside the pages, a compact
 * control above them, and a page of its own for narrow windows. All three wrap ExtensionsNavList,
 * so they offer the same links. The column and the page of its own are switched by the same `lg`
 * breakpoint in their classes, so one hides where the other appears.
 */
import { useTranslation } from "react-i18next";
import { BackendSyncedSettingsBadge } from "#/components/blocks/backends/backend-synced-settings-badge.tsx";
import { SidebarExternalLink } from "#/components/blocks/navigation/sidebar-external-link.tsx";
import { SidebarNavLink } from "#/components/blocks/navigation/sidebar-nav-link.tsx";
import { CompactSectionNavigation } from "#/components/shared/compact-section-navigation.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";
import { EXTENSIONS_NAV_ITEMS } from "./extensions-nav-items.ts";
import { useExtensionsNavItems, useMarketplaceEnabled } from "./use-extensions-nav-items.ts";

function ExtensionsNavList() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div className="flex flex-col gap-0.5">
      {useExtensionsNavItems().map(({ to, label, icon: Icon, externalUrl }) => {
        // What both kinds of link share. The test id contains the path with its slash, as in
        // "sidebar-extensions-/mcp".
        const row = {
          testId: `sidebar-extensions-${to}`,
          icon: <Icon className="size-4 shrink-0" aria-hidden />,
        };
        // An item with an `externalUrl` is managed elsewhere, so it gets a link to that address
        // instead of a route in this app.
        if (externalUrl) {
          // That page of the cloud has both.
          const name = to === "/skills" ? I18nKey.SIDEBAR$SKILLS_AND_PLUGINS_CLOUD_LINK : label;
          return <SidebarExternalLink key={to} {...row} label={t(name)} href={externalUrl} />;
        }
        return <SidebarNavLink key={to} {...row} to={to} label={t(label)} />;
      })}
    </div>
  );
}

/** Beside the pages, where the window is wide enough. */
export function ExtensionsNavigation() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Serves as the visible heading and as the accessible name of the `nav` landmark.
  const title = t(I18nKey.NAV$CUSTOMIZE);
  return (
    <div
      data-testid="extensions-navbar-desktop"
      className="border-border-subtle hidden w-65 shrink-0 flex-col gap-4 overflow-y-auto border-e px-3 py-6 lg:flex"
    >
      <Typography.Text className="text-muted px-3">{title}</Typography.Text>
      <nav aria-label={title}>
        <ExtensionsNavList />
      </nav>
      <BackendSyncedSettingsBadge />
    </div>
  );
}

/** Above a page, where the column has no place. */
export function ExtensionsCompactNavigation() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { currentPath } = useNavigation();
  // The slash added to both sides makes whole segments match: "/apps/x" belongs to "/apps", but
  // "/appstore" does not. The full table is searched, not the visible items, so a page opened by
  // its address still gets its label. Elsewhere this is undefined, and so is the label.
  const current = EXTENSIONS_NAV_ITEMS.find(({ to }) => `${currentPath}/`.startsWith(`${to}/`));
  return (
    <CompactSectionNavigation
      testId="extensions-compact-navigation"
      label={t(I18nKey.NAV$CUSTOMIZE)}
      currentLabel={current && t(current.label)}
      // The address of the list leads to the marketplace then.
      isOnPhones={useMarketplaceEnabled().isOn}
    >
      <ExtensionsNavList />
    </CompactSectionNavigation>
  );
}

/** A page of its own, from which those with a narrow window go to the others. */
export function ExtensionsMobileHub() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const title = t(I18nKey.NAV$CUSTOMIZE);
  // Hidden by its class from `lg` upwards, whatever route led here.
  return (
    <div data-testid="extensions-mobile-hub" className="flex flex-col gap-4 px-4 py-6 lg:hidden">
      <Typography.PageTitle className="px-3">{title}</Typography.PageTitle>
      <nav aria-label={title}>
        <ExtensionsNavList />
      </nav>
      <BackendSyncedSettingsBadge />
    </div>
  );
}
