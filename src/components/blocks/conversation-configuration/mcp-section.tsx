/*
 * Gives a running conversation MCP servers in three ways: attaching installed ones, installing
 * from the catalogue or filling in a custom form. Each goes through the add functions of the
 * shared additions object, which carry the pending state. What the conversation has is the
 * configuration read from it plus the names added since, and this union both marks the list and
 * keeps new names from clashing. The form and the list take each other's place, while the added
 * names stay in the section around them.
 */
import { Puzzle } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { INTEGRATION_CATALOG } from "@velquin/extensions/integrations";
import { isSubstituteSettings } from "#/api/settings/settings.ts";
import { McpLogoBadge } from "#/components/blocks/mcp/mcp-logo-badge.tsx";
import { McpServerForm } from "#/components/blocks/mcp/mcp-server-form.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useTestMcpServer } from "#/hooks/mcp/use-test-mcp-server.ts";
import { useReadSettingsAgain } from "#/hooks/settings/use-read-settings-again.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getMcpServerDisplayName } from "#/utils/extensions/describe-mcp-server.ts";
import { findCatalogEntryForServer } from "#/utils/extensions/match-mcp-server.ts";
import { makeMcpTestErrorMessage } from "#/utils/extensions/make-mcp-test-error-message.ts";
import {
  allocateMcpSettingsKey,
  flattenMcpConfig,
  type InstalledMcpServer,
  toCanonicalMcpServer,
  wantsSignIn,
} from "#/utils/extensions/mcp-config.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";
import { AttachableList } from "./attachable-list.tsx";
import { FocusedView } from "./focused-view.tsx";
import { McpCatalogue } from "./mcp-catalogue.tsx";
import type { Additions } from "./use-additions.ts";
import { usePresentAdditions } from "./use-present-additions.ts";

/** Where the server wants a sign-in, that comes first. It ends when the user leaves the form. */
function CustomServerForm({
  additions: { isPending, closeForm },
  onSubmit,
}: {
  additions: Additions;
  onSubmit: (server: InstalledMcpServer) => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const signIn = useTestMcpServer();
  // There is no data before the first test, and then both are undefined and the form gets no test
  // message.
  const { response, server } = signIn.data ?? {};

  function submit(server: InstalledMcpServer) {
    // Without a need to sign in there is nothing to test first, so the server is passed on right
    // away.
    if (!wantsSignIn(server)) return onSubmit(server);
    // These callbacks belong to this one call and are skipped once the form is gone, so a sign-in
    // that ends after the user has left adds nothing.
    return signIn.mutate(server, {
      // A test can come back and still say no; the form then shows its message. Only a good one
      // goes on, with the server from the result instead of the one typed in.
      onSuccess: (tested) => tested.response.ok && onSubmit(tested.server),
      onError: (error) => displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC)),
    });
  }

  return (
    <McpServerForm
      mode="add"
      runtimeOnly
      isActionDisabled={isPending}
      isTestPending={signIn.isPending}
      testMessage={
        server && response && !response.ok
          ? {
              ok: false,
              text: makeMcpTestErrorMessage(t, response.error_kind, response.error),
              type: server.type,
            }
          : null
      }
      onSubmit={submit}
      onCancel={closeForm}
    />
  );
}

/**
 * Holds the names added in this dialog and chooses between form and list.
 */
export function McpSection({ additions }: { additions: Additions }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId, service, isPending, add, addOrFail } = additions;
  const { isFormOpen, openForm, closeForm } = additions;
  const { data: settings, isLoading } = useSettings();
  const readSettingsAgain = useReadSettingsAgain();
  const present = usePresentAdditions(additions, "mcp", () =>
    service.getConversationMcpConfig(conversationId),
  );
  // Fills the gap between an add and the configuration read earlier, which doesn't hold the new
  // name.
  const [addedNames, setAddedNames] = useState<readonly string[]>([]);

  const installed = settings?.mcp_config ?? {};
  // Until the configuration has been read this is just what was added here.
  const attached = new Set([...Object.keys(present ?? {}), ...addedNames]);
  // Servers of type sse are not offered, nor those switched off. One without an enabled field
  // counts as on, as only an explicit false is left out.
  const servers = flattenMcpConfig(installed).filter(
    ({ type, enabled }) => type !== "sse" && enabled !== false,
  );

  // Takes the ids from the list as the servers' names and sends them strictly one after the other.
  async function attach(names: string[]) {
    for (const [index, name] of names.entries()) {
      // The label grows with each step, from a to a, b, so that it names all that were added so
      // far and not just the last.
      const isAdded = await add(names.slice(0, index + 1).join(", "), () =>
        service.attachInstalledMcpServer(conversationId, name),
      );
      // The rest is not tried after a failure. Those before it are in addedNames already and show
      // as attached.
      if (!isAdded) return;
      setAddedNames((earlier) => [...earlier, name]);
    }
  }

  // Finds a key that neither the settings nor the conversation uses. With a in either of them, a
  // new server called a becomes a_1.
  function chooseName({ name, type }: InstalledMcpServer): string {
    // Only the keys matter here; true is a filler for names known from the conversation alone.
    const taken = { ...installed, ...Object.fromEntries([...attached].map((key) => [key, true])) };
    return allocateMcpSettingsKey(taken, name, type);
  }

  // Shared by the catalogue and the custom form. The name is recorded after the request has
  // succeeded, so a failed one stays free.
  async function send(name: string, server: InstalledMcpServer) {
    await service.postConversationMcp(conversationId, {
      mcp_servers: { [name]: toCanonicalMcpServer(server) },
    });
    setAddedNames((earlier) => [...earlier, name]);
  }

  // For the catalogue's dialog, which gets the promise back. The name is chosen once, so the label
  // and the request agree.
  function install(server: InstalledMcpServer) {
    const name = chooseName(server);
    return addOrFail(name, () => send(name, server));
  }

  async function addCustomServer(server: InstalledMcpServer) {
    const name = chooseName(server);
    const isAdded = await add(name, () => send(name, server), { showsReason: false });
    // After a failure the form stays open with what the user has typed.
    if (isAdded) closeForm();
  }

  // Has to come after all the hooks above, since they must run on every render. The differing keys
  // make React build the other view anew, which moves the focus.
  if (isFormOpen) {
    return (
      <FocusedView key="form">
        <CustomServerForm additions={additions} onSubmit={addCustomServer} />
      </FocusedView>
    );
  }
  // Substitute settings count as a failure too; otherwise an empty list would claim that nothing
  // is installed when the real settings weren't read.
  const hasFailed = !settings || isSubstituteSettings(settings);
  return (
    <FocusedView key="list">
      <AttachableList
        title={t(I18nKey.MCP$INSTALLED_TITLE)}
        items={servers.map((server) => {
          // The catalogue entry supplies the display name and logo. The id stays the server's own,
          // since attach and the attached set go by it.
          const entry = findCatalogEntryForServer(server, INTEGRATION_CATALOG);
          const name = getMcpServerDisplayName(server, entry);
          return {
            id: server.id,
            name,
            label: t(I18nKey.MCP$ATTACH_TO_CONVERSATION, { name }),
            icon: <McpLogoBadge entry={entry} size="sm" fallback={<Puzzle />} />,
            isAttached: attached.has(server.id),
          };
        })}
        state={isLoading ? "loading" : hasFailed ? "failed" : "ready"}
        onRetry={() => void readSettingsAgain()}
        emptyText={t(I18nKey.MCP$INSTALLED_EMPTY_TITLE)}
        isDisabled={isPending}
        onAdd={attach}
      />
      <McpCatalogue isDisabled={isPending} onInstall={install} />
      <BrandButton type="button" variant="secondary" isDisabled={isPending} onClick={openForm}>
        {t(I18nKey.MCP$ADD_CUSTOM)}
      </BrandButton>
    </FocusedView>
  );
}
