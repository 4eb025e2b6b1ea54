/*
 * Shows one plugin of the catalog with a toggle to add or remove it. The card keeps no state: the
 * parent says whether it is selected and binds `onToggle` to the plugin, so the callback needs no
 * argument. What is displayed can differ from the data, because the source is filtered for display
 * only.
 */
import type { MarketplacePlugin } from "@velquin/agent-server-client";
import { CirclePlusCheckToggle } from "#/components/shared/buttons/circle-plus-check-toggle.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import {
  extensionModuleCardPillClassName,
  extensionModuleCardSurfaceClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import { hideAddressSecrets } from "#/utils/extensions/hide-address-secrets.ts";

const pillClassName = cn(extensionModuleCardPillClassName, "block truncate");

export function PluginPickerCard({
  plugin,
  isSelected,
  isDisabled,
  onToggle,
}: {
  plugin: MarketplacePlugin;
  isSelected: boolean;
  isDisabled: boolean;
  onToggle: () => void;
}) {
  // `ref` is the plugin's own field, which marks a version of its source, and has nothing to do
  // with React's refs.
  const { name, description, repo_path: folder, ref } = plugin;
  // Both the text and its tooltip use this filtered source. Showing `plugin.source` in either
  // place would bring back what `hideAddressSecrets` took out. The plugin object is left alone, so
  // the selection still works with the full source.
  const source = hideAddressSecrets(plugin.source);
  return (
    <li
      className={cn(
        extensionModuleCardSurfaceClassName,
        "border-border flex gap-3 border p-4 text-sm",
      )}
    >
      <div className="flex min-w-0 flex-1 flex-col gap-1">
        <h3 className="text-contrast font-medium wrap-break-word">{name}</h3>
        <p title={source} className="text-muted truncate text-xs">
          {source}
        </p>
        {description && <p className="text-muted line-clamp-2">{description}</p>}
        {(folder || ref) && (
          <div className="mt-1 flex min-w-0 flex-wrap gap-1.5">
            {folder && (
              <span title={folder} className={pillClassName}>
                {folder}
              </span>
            )}
            {ref && (
              <span title={ref} className={pillClassName}>
                @{ref}
              </span>
            )}
          </div>
        )}
      </div>
      <CirclePlusCheckToggle
        subject={name}
        isSelected={isSelected}
        isDisabled={isDisabled}
        onToggle={onToggle}
        enableLabelKey={I18nKey.BUTTON$ADD}
        enableTooltipKey={I18nKey.BUTTON$ADD}
        disableLabelKey={I18nKey.COMMON$REMOVE}
      />
    </li>
  );
}
