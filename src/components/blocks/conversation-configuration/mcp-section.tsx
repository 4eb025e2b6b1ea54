import { Puzzle } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { isSubstituteSettings } from "#/api/settings/settings.ts";
import { McpServerForm } from "#/components/blocks/mcp/mcp-server-form.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useReadSettingsAgain } from "#/hooks/settings/use-read-settings-again.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  allocateMcpSettingsKey,
  flattenMcpConfig,
  type InstalledMcpServer,
  toCanonicalMcpServer,
} from "#/utils/extensions/mcp-config.ts";
import { AttachableList } from "./attachable-list.tsx";
import { FocusedView } from "./focused-view.tsx";
import type { Additions } from "./use-additions.ts";
import { usePresentAdditions } from "./use-present-additions.ts";

export function McpSection({ additions }: { additions: Additions }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId, service, isPending, add, isFormOpen, openForm, closeForm } = additions;
  const { data: settings, isLoading } = useSettings();
  const readSettingsAgain = useReadSettingsAgain();
  const present = usePresentAdditions(additions, "mcp", () =>
    service.getConversationMcpConfig(conversationId),
  );
  const [addedNames, setAddedNames] = useState<readonly string[]>([]);

  const installed = settings?.mcp_config ?? {};
  const attached = new Set([...Object.keys(present ?? {}), ...addedNames]);
  const servers = flattenMcpConfig(installed).filter(
    ({ type, enabled }) => type !== "sse" && enabled !== false,
  );

  async function attach(names: string[]) {
    for (const [index, name] of names.entries()) {
      const isAdded = await add(names.slice(0, index + 1).join(", "), () =>
        service.attachInstalledMcpServer(conversationId, name),
      );
      if (!isAdded) return;
      setAddedNames((earlier) => [...earlier, name]);
    }
  }

  async function addCustomServer(server: InstalledMcpServer) {
    const taken = { ...installed, ...Object.fromEntries([...attached].map((key) => [key, true])) };
    const name = allocateMcpSettingsKey(taken, server.name, server.type);
    const isAdded = await add(
      name,
      () =>
        service.postConversationMcp(conversationId, {
          mcp_servers: { [name]: toCanonicalMcpServer(server) },
        }),
      { showsReason: false },
    );
    if (!isAdded) return;
    setAddedNames((earlier) => [...earlier, name]);
    closeForm();
  }

  if (isFormOpen) {
    return (
      <FocusedView key="form">
        <McpServerForm
          mode="add"
          runtimeOnly
          isActionDisabled={isPending}
          onSubmit={addCustomServer}
          onCancel={closeForm}
        />
      </FocusedView>
    );
  }
  const hasFailed = !settings || isSubstituteSettings(settings);
  return (
    <FocusedView key="list">
      <AttachableList
        title={t(I18nKey.MCP$INSTALLED_TITLE)}
        items={servers.map(({ id, name }) => ({
          id,
          name,
          label: t(I18nKey.MCP$ATTACH_TO_CONVERSATION, { name }),
          icon: <Puzzle aria-hidden className="text-muted size-4 shrink-0" />,
          isAttached: attached.has(id),
        }))}
        state={isLoading ? "loading" : hasFailed ? "failed" : "ready"}
        onRetry={() => void readSettingsAgain()}
        emptyText={t(I18nKey.MCP$INSTALLED_EMPTY_TITLE)}
        isDisabled={isPending}
        onAdd={attach}
      />
      <BrandButton type="button" variant="secondary" isDisabled={isPending} onClick={openForm}>
        {t(I18nKey.MCP$ADD_CUSTOM)}
      </BrandButton>
    </FocusedView>
  );
}
