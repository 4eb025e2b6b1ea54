import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import type { InstalledMcpServer, OnMcpServerRenamed } from "#/utils/extensions/mcp-config.ts";
import { InstallServerModal } from "./install-dialog/install-server-modal.tsx";
import { McpServerEditorModal } from "./mcp-server-editor-modal.tsx";

/** What the user does with MCP servers at the moment. */
export type McpTask =
  | { kind: "add" }
  | { kind: "edit"; server: InstalledMcpServer }
  | { kind: "install"; entry: IntegrationCatalogEntry };

type McpDialogProps = {
  task: McpTask;
  servers: InstalledMcpServer[];
  onClose: () => void;
  onRenamed?: OnMcpServerRenamed;
  /** Never offers the cloud's own connection in place of an MCP server. */
  mcpOnly?: boolean;
};

/** The dialog for a task. */
export function McpDialog({ task, servers, onClose, onRenamed, mcpOnly = false }: McpDialogProps) {
  if (task.kind === "install") {
    return <InstallServerModal entry={task.entry} mcpOnly={mcpOnly} onClose={onClose} />;
  }
  return (
    <McpServerEditorModal
      server={task.kind === "edit" ? task.server : undefined}
      existingServers={servers}
      onClose={onClose}
      onRenamed={onRenamed}
    />
  );
}
