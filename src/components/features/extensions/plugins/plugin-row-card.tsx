/*
 * Draws one plugin as a card that opens its details on a click, with a control at its end that
 * fits the status. An installed plugin gets a toggle, an available one an install button, a local
 * one just a badge. The card holds no state: opening is reported to the caller, and changes go
 * through the plugin hooks, whose effect shows when a new row is passed in.
 */
import { useTranslation } from "react-i18next";
import { CardNameButton } from "#/components/shared/buttons/card-name-button.tsx";
import { CirclePlusCheckToggle } from "#/components/shared/buttons/circle-plus-check-toggle.tsx";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { useIsExtensionBusy } from "#/hooks/extensions/use-is-extension-busy.ts";
import { useSetPluginEnabled } from "#/hooks/plugins/use-plugin-changes.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  extensionModuleCardInteractiveClassName,
  extensionModuleCardPillClassName,
  extensionModuleCardSurfaceClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import { hideAddressSecrets } from "#/utils/extensions/hide-address-secrets.ts";
import { InstallPluginButton } from "./install-plugin-button.tsx";
import type { PluginRow } from "./plugin-rows.ts";

/**
 * Rendered for installed plugins only. It is a component of its own so that the other cards don't
 * call the hooks for changing and watching a plugin that has no switch.
 */
function PluginToggle({ plugin }: { plugin: PluginRow }) {
  const { mutate: setEnabled } = useSetPluginEnabled();
  const isBusy = useIsExtensionBusy("plugin", plugin);
  const { name } = plugin;
  // The mark follows the enabled field of the row, and a toggle only sends the wanted state along
  // with the name. The name is also the subject of the labels, which tells the toggles of many
  // cards apart for a screen reader.
  return (
    <CirclePlusCheckToggle
      subject={name}
      isSelected={plugin.enabled}
      isDisabled={isBusy}
      onToggle={(enabled) => setEnabled({ name, enabled })}
      testId={`plugin-toggle-${name}`}
      enableLabelKey={I18nKey.SETTINGS$PLUGINS_ENABLE_PLUGIN}
      disableLabelKey={I18nKey.SETTINGS$PLUGINS_DISABLE_PLUGIN}
      disableTooltipKey={I18nKey.COMMON$DISABLE}
    />
  );
}

/** A plugin in the list of all of them. */
export function PluginRowCard({ plugin, onOpen }: { plugin: PluginRow; onOpen: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Source, description and version may each be missing, and the card then simply leaves out that
  // line.
  const { name, status, source, description, version } = plugin;
  // The click handler sits on the whole article. The name button is given no handler here, so its
  // click has to bubble up to the article to open the details; being a button, it also makes that
  // possible by keyboard. Controls inside the card must keep their own clicks from bubbling, as
  // the install button does, or using them would open the details as well. The source goes through
  // hideAddressSecrets twice, for the text and for the tooltip, since the title would otherwise
  // still reveal what the text hides. The version is left out for available plugins, whose details
  // do show it.
  return (
    <article
      data-testid={`plugin-card-${name}`}
      onClick={onOpen}
      className={cn(
        extensionModuleCardSurfaceClassName,
        extensionModuleCardInteractiveClassName,
        "flex h-full min-w-0 gap-3 p-4 text-sm",
      )}
    >
      <div className="flex min-w-0 flex-1 flex-col items-start gap-1">
        <CardNameButton isTopLevel name={name} testId={`plugin-name-${name}`} />
        {source && (
          <p
            data-testid={`plugin-source-${name}`}
            title={hideAddressSecrets(source)}
            className="text-muted max-w-full truncate text-xs"
          >
            <bdi>{hideAddressSecrets(source)}</bdi>
          </p>
        )}
        {description && (
          <p
            dir="auto"
            data-testid={`plugin-description-${name}`}
            className="text-muted line-clamp-2 wrap-anywhere"
          >
            {description}
          </p>
        )}
        {status !== "available" && version && (
          <span data-testid={`plugin-version-${name}`} className={extensionModuleCardPillClassName}>
            <TruncatedText>{t(I18nKey.SETTINGS$SKILLS_VERSION, { version })}</TruncatedText>
          </span>
        )}
      </div>
      {status === "installed" && <PluginToggle plugin={plugin} />}
      {status === "available" && (
        <InstallPluginButton
          plugin={plugin}
          variant="secondary"
          testId={`plugin-install-${name}`}
          className="h-7 shrink-0 px-3 text-xs"
        />
      )}
      {status === "local" && (
        <span
          data-testid={`plugin-local-badge-${name}`}
          className={cn(extensionModuleCardPillClassName, "self-start")}
        >
          {t(I18nKey.SETTINGS$PLUGINS_FILTER_LOCAL)}
        </span>
      )}
    </article>
  );
}
