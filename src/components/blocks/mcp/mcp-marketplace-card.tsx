/*
 * Shows one catalogue entry as a card with logo, name, transport and description, and reports when
 * the user picks it. The corner holds either a checkbox, when the caller passes tick, or an add
 * toggle that does the same as clicking the card. The card keeps no state: whether it is ticked
 * comes from the caller.
 */
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import { useTranslation } from "react-i18next";
import { CirclePlusCheckToggle } from "#/components/shared/buttons/circle-plus-check-toggle.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  extensionModuleCardInteractiveClassName,
  extensionModuleCardSurfaceClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import { getMcpConnectionOptions } from "#/utils/extensions/mcp-connection-options.ts";
import { getMcpTransportLabel } from "#/utils/extensions/mcp-transport-label.ts";
import { McpLogoBadge } from "./mcp-logo-badge.tsx";

type McpMarketplaceCardProps = {
  entry: IntegrationCatalogEntry;
  /**
   * Without tick, the toggle calls this too, and it stays unselected whatever happens.
   */
  onSelect: () => void;
  /** Gives the card a box to tick, for callers that install several at once. */
  tick?: { isTicked: boolean; onToggle: (isTicked: boolean) => void } | undefined;
};

/** A service that can be installed as an MCP server. */
export function McpMarketplaceCard({ entry, onSelect, tick }: McpMarketplaceCardProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { id, name, description } = entry;
  // Only the first connection option is named on the card. An entry without options has no
  // transport, and that line is left out.
  const transport = getMcpConnectionOptions(entry)[0]?.transport;
  // The name button's "after" layer is stretched over this relative box, so a click anywhere on
  // the card selects it. The checkbox and the toggle are relative as well and come later, which
  // puts them above that layer; without it their clicks would land on the button. The button has
  // no outline of its own, so the card's border shows the keyboard focus.
  return (
    <li
      data-testid={`mcp-marketplace-card-${id}`}
      className={cn(
        extensionModuleCardSurfaceClassName,
        extensionModuleCardInteractiveClassName,
        "has-focus-visible:border-focus relative flex min-w-0 gap-3 p-4 text-sm",
      )}
    >
      <McpLogoBadge entry={entry} />
      <div className="flex min-w-0 flex-1 flex-col gap-1">
        <h3 className="text-contrast font-medium wrap-anywhere">
          <button
            type="button"
            onClick={onSelect}
            // The card around it reacts like the button.
            className="cursor-pointer text-start outline-none after:absolute after:inset-0"
          >
            {name}
          </button>
        </h3>
        {transport && <p className="text-muted text-xs">{getMcpTransportLabel(transport.kind)}</p>}
        <p className="text-muted line-clamp-3 wrap-anywhere">{description}</p>
      </div>
      {tick ? (
        <input
          type="checkbox"
          aria-label={`${t(I18nKey.MCP$TOGGLE_ADD_SERVER)}: ${name}`}
          checked={tick.isTicked}
          onChange={(event) => tick.onToggle(event.target.checked)}
          className="relative size-4 shrink-0 cursor-pointer"
        />
      ) : (
        <CirclePlusCheckToggle
          subject={name}
          isSelected={false}
          onToggle={onSelect}
          testId={`mcp-marketplace-toggle-${id}`}
          enableLabelKey={I18nKey.MCP$TOGGLE_ADD_SERVER}
          className="relative"
        />
      )}
    </li>
  );
}
