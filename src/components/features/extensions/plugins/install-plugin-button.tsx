/*
 * Installs one plugin from its card or from its details, and shows while that is going on. Whether
 * it is busy is asked by plugin rather than taken from this button's own mutation, so work begun
 * elsewhere on the same plugin disables it too.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useIsExtensionBusy } from "#/hooks/extensions/use-is-extension-busy.ts";
import { useInstallPlugin } from "#/hooks/plugins/use-plugin-changes.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { PluginRow } from "./plugin-rows.ts";

type InstallPluginButtonProps = {
  plugin: PluginRow;
  variant: "primary" | "secondary";
  testId: string;
  className?: string;
};

export function InstallPluginButton({ plugin, ...button }: InstallPluginButtonProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutate: install } = useInstallPlugin();
  const isBusy = useIsExtensionBusy("plugin", plugin);
  // A row may lack these two, while the request names both: a row with just a source is sent with
  // ref null and repo_path null.
  const { name, source, ref = null, repo_path = null } = plugin;
  return (
    <BrandButton
      {...button}
      type="button"
      isDisabled={isBusy || !source}
      onClick={(event) => {
        // The card around it opens on a click.
        event.stopPropagation();
        // The button is disabled without a source already; the check also narrows the type to a
        // string.
        if (source) install({ source, ref, repo_path });
      }}
    >
      {t(isBusy ? I18nKey.SETTINGS$PLUGINS_INSTALLING : I18nKey.SETTINGS$PLUGINS_INSTALL)}
      <span className="sr-only">{name}</span>
    </BrandButton>
  );
}
