/*
 * Renders one installed MCP server as a clickable list item with its logo, name, transport, detail
 * line and health row, plus a toggle that switches the server on or off. The display name is
 * worked out once from the server and its catalogue entry, then feeds both the name button and the
 * toggle. Toggling sends the changed server through the update mutation, whose pending state
 * disables the toggle meanwhile. If the saved server comes back under another id, the caller hears
 * of it through onRenamed.
 */
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import { Puzzle } from "lucide-react";
import { useTranslation } from "react-i18next";
import { CardNameButton } from "#/components/shared/buttons/card-name-button.tsx";
import { CirclePlusCheckToggle } from "#/components/shared/buttons/circle-plus-check-toggle.tsx";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { useUpdateMcpServer } from "#/hooks/mcp/use-update-mcp-server.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  extensionModuleCardInteractiveClassName,
  extensionModuleCardSurfaceClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import {
  getMcpServerDetail,
  getMcpServerDisplayName,
} from "#/utils/extensions/describe-mcp-server.ts";
import type { InstalledMcpServer, OnMcpServerRenamed } from "#/utils/extensions/mcp-config.ts";
import { getMcpTransportLabel } from "#/utils/extensions/mcp-transport-label.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";
import { McpLogoBadge } from "./mcp-logo-badge.tsx";
import { McpServerHealthRow } from "./mcp-server-health-row.tsx";

type InstalledMcpServerCardProps = {
  server: InstalledMcpServer;
  /** The one of the catalogue that it was installed from. */
  entry: IntegrationCatalogEntry | undefined;
  onEdit: () => void;
  /**
   * Gets the old id and the new one, so that a caller holding ids can follow the server.
   */
  onRenamed?: OnMcpServerRenamed | undefined;
};

export function InstalledMcpServerCard({
  server,
  entry,
  onEdit,
  onRenamed,
}: InstalledMcpServerCardProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutateAsync: update, isPending } = useUpdateMcpServer();
  // A missing field counts as enabled, so the toggle shows off only for an explicit false.
  const { id, type, enabled = true } = server;
  const name = getMcpServerDisplayName(server, entry);

  // Handles its own failures, which is why the toggle can drop the promise with void.
  async function setEnabled(isEnabled: boolean) {
    try {
      const saved = await update({
        serverId: id,
        // Being enabled is stored as an absent field, not as true. The old value is always taken
        // out, and false is put back only for switching off: { enabled: false, ...others } becomes
        // plain others when switched on.
        server: ({ enabled: _before, ...others }) =>
          isEnabled ? others : { ...others, enabled: false },
      });
      // A name that another program has chosen may have become a valid one on the way.
      if (saved.id !== id) onRenamed?.(id, saved.id);
    } catch (error) {
      // The card keeps no toggle state of its own, so there is nothing to turn back here.
      displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC));
    }
  }

  // The name button is given no handler here; opening the editor relies on clicks bubbling up to
  // the list item.
  return (
    <li
      data-testid="mcp-server-item"
      data-server-id={id}
      onClick={onEdit}
      className={cn(
        extensionModuleCardSurfaceClassName,
        extensionModuleCardInteractiveClassName,
        "flex min-w-0 flex-col gap-3 p-4 text-sm",
      )}
    >
      <div className="flex min-w-0 gap-3">
        <McpLogoBadge entry={entry} fallback={<Puzzle />} />
        <div className="flex min-w-0 flex-1 flex-col gap-1">
          <CardNameButton name={name} ariaLabel={t(I18nKey.MCP$EDIT_SERVER_ARIA, { name })} />
          <p className="text-muted text-xs">{getMcpTransportLabel(type)}</p>
        </div>
        <CirclePlusCheckToggle
          subject={name}
          isSelected={enabled}
          isDisabled={isPending}
          onToggle={(isEnabled) => void setEnabled(isEnabled)}
          testId={`mcp-installed-toggle-${id}`}
          enableLabelKey={I18nKey.MCP$TOGGLE_ENABLE_SERVER}
          disableLabelKey={I18nKey.MCP$TOGGLE_DISABLE_SERVER}
          disableTooltipKey={I18nKey.COMMON$DISABLE}
        />
      </div>
      {entry?.description && (
        <p
          data-testid={`mcp-server-description-${id}`}
          className="text-muted line-clamp-2 wrap-anywhere"
        >
          {entry.description}
        </p>
      )}
      <p
        data-testid={`mcp-server-detail-${id}`}
        className="text-muted flex min-w-0 font-mono text-xs"
      >
        <TruncatedText>{getMcpServerDetail(server)}</TruncatedText>
      </p>
      <McpServerHealthRow server={server} entry={entry} onEdit={onEdit} />
    </li>
  );
}
