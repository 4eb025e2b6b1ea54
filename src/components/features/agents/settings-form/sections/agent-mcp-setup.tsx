/*
 * Shows the installed servers above a marketplace, with one dialog serving both. Adding, editing
 * and installing each put a task into the same state, and the dialog is there as long as that task
 * is. Closing it sets the task back to null. The server list itself comes from the parent and
 * isn't copied here, so a change shows once the parent passes new servers.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { InstalledMcpServerList } from "#/components/blocks/mcp/installed-mcp-server-list.tsx";
import { McpDialog, type McpTask } from "#/components/blocks/mcp/mcp-dialog.tsx";
import { McpMarketplaceSection } from "#/components/blocks/mcp/mcp-marketplace-section.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { InstalledMcpServer, OnMcpServerRenamed } from "#/utils/extensions/mcp-config.ts";

type AgentMcpSetupProps = {
  /**
   * Goes both to the list and to the dialog, so the two work from the same servers.
   */
  servers: InstalledMcpServer[];
  /**
   * Handed to the list as well as the dialog, since a server can get a new name through either.
   */
  onRenamed: OnMcpServerRenamed;
};

/** Adds and changes the servers of all agents, from within the form of one. */
export function AgentMcpSetup({ servers, onRenamed }: AgentMcpSetupProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Null means that no dialog is mounted. One value for all kinds of task ensures that two dialogs
  // can't be open at once.
  const [task, setTask] = useState<McpTask | null>(null);
  return (
    <div className="flex flex-col gap-5">
      <section className="flex flex-col gap-3">
        <header className="flex flex-wrap items-center justify-between gap-2">
          <h2 className="text-contrast text-sm font-semibold">{t(I18nKey.MCP$INSTALLED_TITLE)}</h2>
          <BrandButton
            type="button"
            variant="secondary"
            testId="mcp-add-custom-server"
            onClick={() => setTask({ kind: "add" })}
          >
            {t(I18nKey.MCP$ADD_CUSTOM)}
          </BrandButton>
        </header>
        <InstalledMcpServerList
          servers={servers}
          onEdit={(server) => setTask({ kind: "edit", server })}
          onRenamed={onRenamed}
        />
      </section>
      <McpMarketplaceSection onSelect={(entry) => setTask({ kind: "install", entry })} />
      {task && (
        <McpDialog
          task={task}
          servers={servers}
          mcpOnly
          onClose={() => setTask(null)}
          onRenamed={onRenamed}
        />
      )}
    </div>
  );
}
