/*
 * Decides what the MCP page shows and, once the settings are there, lets the user search, add,
 * edit and install servers. McpScreen picks between the notice with a link, a failure with a
 * retry, the servers and a loading state. McpServers then holds the state that the parts of the
 * page share: the query, the section and the task at hand. The toolbar sets the first two, the
 * lists read them, and the header and both lists start a task that opens the dialog.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { InstalledMcpServerList } from "#/components/blocks/mcp/installed-mcp-server-list.tsx";
import { McpDialog, type McpTask } from "#/components/blocks/mcp/mcp-dialog.tsx";
import { McpMarketplaceSection } from "#/components/blocks/mcp/mcp-marketplace-section.tsx";
import { SettingsLoading } from "#/components/blocks/settings-form/settings-loading.tsx";
import { SettingsNotice } from "#/components/blocks/settings-form/settings-notice.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useCloudMcpSettingsUrl } from "#/hooks/cloud/use-cloud-mcp-settings-url.ts";
import { useReadSettingsAgain } from "#/hooks/settings/use-read-settings-again.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";
import { flattenMcpConfig, type InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";
import { ExtensionsPageHeader } from "../extensions-page-header.tsx";
import { McpManagedInSettingsNotice } from "./mcp-managed-in-settings-notice.tsx";
import type { McpSection } from "./mcp-section-filter.tsx";
import { McpToolbar } from "./mcp-toolbar.tsx";

function McpServers({ servers }: { servers: InstalledMcpServer[] }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // One query serves both lists, so it stays in force when the user switches from one section to
  // another.
  const [query, setQuery] = useState("");
  const [section, setSection] = useState<McpSection>("all");
  // Null means that no dialog is open. As there is a single task, adding, editing and installing
  // can't overlap, and the dialog is mounted anew after each close.
  const [task, setTask] = useState<McpTask | null>(null);
  // Each section is hidden by the choice of the other one, so "all" needs no case of its own:
  // "library" drops the installed servers, "installed" drops the marketplace, "all" drops neither.
  return (
    <>
      <ExtensionsPageHeader
        title={I18nKey.SETTINGS$MCP_TITLE}
        addButton={{
          testId: "mcp-add-custom-server",
          text: I18nKey.MCP$ADD_CUSTOM,
          onClick: () => setTask({ kind: "add" }),
        }}
      >
        <Typography.Paragraph className="text-muted">
          {t(I18nKey.MCP$PAGE_DESCRIPTION)}
        </Typography.Paragraph>
      </ExtensionsPageHeader>
      <McpToolbar
        search={query}
        onSearchChange={setQuery}
        section={section}
        onSectionChange={setSection}
      />
      {section !== "library" && (
        <section className="flex flex-col gap-3">
          <h2 className="text-contrast text-sm font-semibold">{t(I18nKey.MCP$INSTALLED_TITLE)}</h2>
          <InstalledMcpServerList
            servers={servers}
            query={query}
            onEdit={(server) => setTask({ kind: "edit", server })}
          />
        </section>
      )}
      {section !== "installed" && (
        <McpMarketplaceSection
          query={query}
          onSelect={(entry) => setTask({ kind: "install", entry })}
        />
      )}
      {task && <McpDialog task={task} servers={servers} onClose={() => setTask(null)} />}
    </>
  );
}

/** The MCP servers of a backend that doesn't keep them with its agents. */
export function McpScreen() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: settings } = useSettings();
  const readAgain = useReadSettingsAgain();
  const { url, isLoading } = useCloudMcpSettingsUrl();
  // The address goes first: once it is known, neither the state of the settings nor a failure to
  // read them matters.
  if (url) return <McpManagedInSettingsNotice settingsUrl={url} />;
  // Substitute settings of this kind count as a failure. Without this check they would pass the
  // next one and be listed as if they were the user's servers.
  if (settings?.is_substitute === "defaults") {
    return (
      <SettingsNotice
        testId="mcp-failure"
        text={settings.substitute_reason || t(I18nKey.SETTINGS$FETCH_ERROR)}
        onRetry={readAgain}
      />
    );
  }
  // Settings alone aren't enough. If the list came up while the address was still being looked up,
  // it could be replaced by the notice a moment later.
  if (settings && !isLoading) return <McpServers servers={flattenMcpConfig(settings.mcp_config)} />;
  const spinner = <LoadingSpinner size="large" className="m-auto" />;
  return <SettingsLoading placeholder={spinner} onRetry={readAgain} />;
}
