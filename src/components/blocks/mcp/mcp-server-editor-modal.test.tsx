// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { fireEvent, screen } from "@testing-library/react";
import { SettingsClient } from "@velquin/agent-server-client";
import { expect, test, vi } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import type { InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";
import { rehearsalServer } from "../../../../platform/agent-server/src/mcp/start-rehearsal-server.ts";
import { McpServerEditorModal } from "./mcp-server-editor-modal.tsx";

// Renames a server twice through the dialog: once waiting for it to close, once removing it while
// the connection test still runs. Only the first rename may reach the settings.
test("a changed server is saved when it has been tested, unless its dialog has gone", async () => {
  const { backend } = await openTestAgentServer();
  // Shared by the stored settings and the server given to the dialog, so both describe the same
  // program.
  const library = {
    command: "env",
    args: ["REHEARSAL_API_KEY=any", rehearsalServer.command, ...rehearsalServer.args],
  };
  const mcp_config = { library: { transport: "stdio", ...library } } as const;
  await new SettingsClient(backend).updateSettings({ agent_settings_diff: { mcp_config } });
  setRegisteredBackends(() => [backend]);
  // The cache is dropped first; otherwise an earlier read could hide what has been saved since.
  const readNames = async () => {
    SettingsService.invalidateCache();
    return Object.keys((await SettingsService.readSettings()).mcp_config);
  };

  // One client for both dialogs, held outside them, so its mutations can still be counted after a
  // dialog has gone.
  const queryClient = new QueryClient();
  const onClose = vi.fn<() => void>();
  function rename(id: string, newName: string) {
    const server: InstalledMcpServer = { id, name: id, type: "stdio", ...library };
    const view = renderTestElement(
      <McpServerEditorModal server={server} existingServers={[server]} onClose={onClose} />,
      queryClient,
    );
    fireEvent.change(screen.getByTestId("name-input"), { target: { value: newName } });
    fireEvent.click(screen.getByTestId("submit-button"));
    return view;
  }

  const dialog = rename("library", "books");
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce(), 30_000);
  expect(await readNames()).toEqual(["books"]);
  dialog.unmount();

  // Unmounts right after the click, before the test can answer.
  rename("books", "shelf").unmount();
  // Proves that the submit did start something; without this, the unchanged name below could just
  // mean that nothing ran.
  expect(queryClient.isMutating()).toBe(1);
  await vi.waitFor(() => expect(queryClient.isMutating()).toBe(0), 30_000);
  expect(await readNames()).toEqual(["books"]);
});
