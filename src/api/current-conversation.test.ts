// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { AppConversation } from "#/types/app-conversation.ts";
import { setRegisteredBackends } from "./backend-registry/active-backend-store.ts";
import { CurrentConversation } from "./current-conversation.ts";
import { openTestAgentServer } from "./open-test-agent-server.ts";
import { openTestRelay } from "./open-test-relay.ts";

test("the editor opens where the open conversation works, and elsewhere for another one", async () => {
  const { backend } = await openTestAgentServer();
  // The relay is registered in place of the server, so that the request lines it receives can be
  // read afterwards.
  const relay = await openTestRelay(backend);
  setRegisteredBackends(() => [relay.backend]);
  const record = {
    id: "a",
    conversation_url: `${relay.backend.host}/api/conversations/a`,
    session_api_key: backend.apiKey,
    workspace: { working_dir: "/home/me/project" },
  };
  CurrentConversation.setCurrentConversation(record as AppConversation);
  // For a conversation that isn't open, neither the address nor the key of the open one may leak
  // in.
  expect(CurrentConversation.getClientOverrides("b")).toEqual({ conversationId: "b" });

  for (const id of ["a", "b"]) await CurrentConversation.getVSCodeUrl(id);
  // The second word of a request line is its path; the host serves only to parse it as a URL.
  const folders = relay.received.map(({ line }) =>
    new URL(line.split(" ")[1] ?? "", backend.host).searchParams.get("workspace_dir"),
  );
  // There is no record for "b", so the default directory is used.
  expect(folders).toEqual(["/home/me/project", "workspace/project"]);
});
