import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { SettingsNotice } from "#/components/blocks/settings-form/settings-notice.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useInstalledPlugins } from "#/hooks/plugins/use-installed-plugins.ts";
import { useLocalPlugins } from "#/hooks/plugins/use-local-plugins.ts";
import { usePluginsMarketplaceCatalog } from "#/hooks/plugins/use-plugins-marketplace-catalog.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";
import { extensionModuleEmptyStateClassName } from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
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
    if (catalog.isLoading || installed.isLoading || local.isLoading) {
      return [0, 1, 2].map((index) => <div key={index} className="skeleton h-24 rounded-xl" />);
    }
    if (rows.length > 0) return <PluginCatalogue rows={rows} />;
    if (catalog.isError) {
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
      <header className="flex flex-wrap items-start justify-between gap-4">
        <div className="flex max-w-prose min-w-0 flex-1 basis-80 flex-col gap-1">
          <Typography.H2>{t(I18nKey.SETTINGS$PLUGINS_TITLE)}</Typography.H2>
          <Typography.Paragraph testId="plugins-settings-description" className="text-muted">
            {t(I18nKey.SETTINGS$PLUGINS_PAGE_DESCRIPTION)}
          </Typography.Paragraph>
        </div>
        <BrandButton
          type="button"
          variant="secondary"
          testId="plugins-add-plugin-button"
          isDisabled={!offers(backend, "plugins")}
          onClick={() => setIsAdding(true)}
        >
          {t(I18nKey.SETTINGS$PLUGINS_ADD_BUTTON)}
        </BrandButton>
      </header>
      {showRows()}
      {isAdding && <AddPluginModal onClose={() => setIsAdding(false)} />}
    </>
  );
}
