/*
 * Merges three queries, the marketplace catalogue, the installed plugins and the local ones, into
 * one list of rows and shows it below a header with an add button. The list area shows one of four
 * things, tested in this order: placeholders, the rows, an error notice with a retry, or an empty
 * text. The only state kept here is whether the dialog for adding a plugin is open.
 */
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { SettingsNotice } from "#/components/blocks/settings-form/settings-notice.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useInstalledPlugins } from "#/hooks/plugins/use-installed-plugins.ts";
import { useLocalPlugins } from "#/hooks/plugins/use-local-plugins.ts";
import { usePluginsMarketplaceCatalog } from "#/hooks/plugins/use-plugins-marketplace-catalog.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";
import { extensionModuleEmptyStateClassName } from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import { ExtensionsPageHeader } from "../extensions-page-header.tsx";
import { AddPluginModal } from "./add-plugin-modal.tsx";
import { PluginCatalogue } from "./plugin-catalogue.tsx";
import { buildPluginRows } from "./plugin-rows.ts";

/** All plugins that the active backend has or could have. */
export function PluginsScreen() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend } = useActiveBackend();
  const [isAdding, setIsAdding] = useState(false);
  const catalog = usePluginsMarketplaceCatalog();
  const installed = useInstalledPlugins();
  const local = useLocalPlugins();
  // A source without data counts as an empty list, so the others can still give rows. The memo
  // depends on the data and not on the query objects, so a change of a loading flag alone doesn't
  // build the rows again.
  const rows = useMemo(
    () =>
      buildPluginRows({
        catalog: catalog.data?.plugins ?? [],
        installed: installed.data ?? [],
        local: local.data ?? [],
      }),
    [catalog.data, installed.data, local.data],
  );

  function showRows() {
    // One source that is still loading holds back the whole list, so that rows don't appear in
    // parts.
    if (catalog.isLoading || installed.isLoading || local.isLoading) {
      return [0, 1, 2].map((index) => <div key={index} className="skeleton h-24 rounded-xl" />);
    }
    // Rows come before the error: if the catalogue fails, whatever the other sources gave stays
    // visible.
    if (rows.length > 0) return <PluginCatalogue rows={rows} />;
    if (catalog.isError) {
      // The retry fetches all three sources again, not only the catalogue.
      return (
        <SettingsNotice
          testId="plugins-error"
          text={t(I18nKey.PLUGINS$PICKER_ERROR)}
          onRetry={() => Promise.all([catalog, installed, local].map(({ refetch }) => refetch()))}
        />
      );
    }
    return (
      <p
        data-testid="plugins-empty"
        className={cn(extensionModuleEmptyStateClassName, "text-muted text-sm")}
      >
        {t(I18nKey.SETTINGS$PLUGINS_NO_PLUGINS)}
      </p>
    );
  }

  return (
    <>
      <ExtensionsPageHeader
        title={I18nKey.SETTINGS$PLUGINS_TITLE}
        addButton={{
          testId: "plugins-add-plugin-button",
          text: I18nKey.SETTINGS$PLUGINS_ADD_BUTTON,
          isDisabled: !offers(backend, "plugins"),
          onClick: () => setIsAdding(true),
        }}
      >
        <Typography.Paragraph testId="plugins-settings-description" className="text-muted">
          {t(I18nKey.SETTINGS$PLUGINS_PAGE_DESCRIPTION)}
        </Typography.Paragraph>
      </ExtensionsPageHeader>
      {showRows()}
      {isAdding && <AddPluginModal onClose={() => setIsAdding(false)} />}
    </>
  );
}
