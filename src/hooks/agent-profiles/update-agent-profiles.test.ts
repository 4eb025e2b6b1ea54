/*
 * Tests the background jobs that read, change and save agent profiles. A relay in front of the
 * first server records their requests and can move the user to a second server at a chosen one,
 * while setup and checks go to the first server directly. The tests show that jobs on the same
 * profile don't overwrite one another, that a job keeps to the backend it began with, and that a
 * failure reaches whoever asked for it without holding up the next job.
 */
import { MutationCache, QueryClient } from "@tanstack/react-query";
import { AgentProfilesClient } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { openTestRelay } from "#/api/open-test-relay.ts";
import {
  llmProfileMirrored,
  llmProfileRefReplaced,
  mcpServerRefRemoved,
  mcpServerRefRenamed,
} from "#/utils/profiles/agent-profile-changes.ts";
import {
  updateAgentProfile,
  updateAllAgentProfiles,
  updateDefaultAgentProfile,
} from "./update-agent-profiles.ts";

const select = (backendId: string) => setActiveBackendSelection({ backendId, orgId: null });

/** An agent server with a few profiles, and another one that the user can go to. */
async function openServers() {
  const server = await openTestAgentServer();
  const other = await openTestAgentServer();
  let onRequest = (_index: number) => {};
  const relay = await openTestRelay(server.backend, (_request, index) => onRequest(index));
  setRegisteredBackends(() => [relay.backend, { ...other.backend, id: "other" }]);
  select(relay.backend.id);

  const profiles = new AgentProfilesClient(server.backend);
  await profiles.saveAgentProfile("default", {
    agent_kind: "velquin",
    llm_profile_ref: "old",
    available_llm_profile_refs: ["old", "new"],
    mcp_server_refs: ["git", "web"],
    verification: { critic_enabled: true, critic_api_key: "hush" },
  });
  await profiles.saveAgentProfile("codex", {
    agent_kind: "acp",
    acp_server: "codex",
    mcp_server_refs: ["web"],
  });
  const read = async (name: string) =>
    (await profiles.getAgentProfile(name, { exposeSecrets: "encrypted" })).profile;

  const messages: string[] = [];
  // Failures that are reported to the user arrive here, so `messages` holds what the user would be
  // told.
  const queryClient = new QueryClient({
    mutationCache: new MutationCache({ onError: ({ message }) => void messages.push(message) }),
  });
  return {
    queryClient,
    messages,
    read,
    received: relay.received,
    home: relay.backend.id,
    requestsOfOther: other.getRequests,
    setFaults: server.setFaults,
    beforeRequest: (action: typeof onRequest) => {
      onRequest = action;
    },
  };
}

test("changes of one profile all last, and its secrets stay what they are", async () => {
  const { queryClient, read, received } = await openServers();
  const before = await read("default");
  // Started together on purpose: without turns, several jobs would read revision 1 and the last
  // save would drop the other changes.
  await Promise.all([
    updateDefaultAgentProfile(queryClient, llmProfileRefReplaced("old", "new")),
    updateAllAgentProfiles(queryClient, mcpServerRefRenamed("web", "net")),
    updateAgentProfile(queryClient, "default", mcpServerRefRemoved("git")),
    updateAgentProfile(queryClient, "gone", mcpServerRefRemoved("git")),
    updateAgentProfile(queryClient, "codex", llmProfileMirrored("new")),
  ]);
  // Saved once in the setup and then by three jobs, hence revision 4. The servers go from git and
  // web to git and net, and then to net alone.
  expect(await read("default")).toEqual({
    ...before,
    revision: 4,
    llm_profile_ref: "new",
    available_llm_profile_refs: ["new"],
    mcp_server_refs: ["net"],
  });
  expect(await read("codex")).toMatchObject({ revision: 2, mcp_server_refs: ["net"] });

  const saved = received.filter(({ line }) => line.startsWith("POST")).map(({ body }) => body);
  // Three saves of "default" and one of "codex". The missing profile "gone" and the LLM change on
  // an ACP profile save nothing.
  expect(saved).toHaveLength(4);
  expect(saved.join()).toContain("critic_api_key");
  expect(saved.join()).not.toContain("***");
});

test("a job stays with its backend, whenever the user goes to another one", async () => {
  const { queryClient, messages, read, received, beforeRequest, home, requestsOfOther } =
    await openServers();
  const change = mcpServerRefRemoved("web");
  // Before the job, then while it waits for the list, for the four profiles, and for two saves.
  for (const step of [-1, 0, 1, 2, 3, 4, 5, 6]) {
    select(home);
    // Emptying the record also makes the relay count from 0 again, so `step` means the same
    // request in each round.
    received.length = 0;
    beforeRequest((index) => {
      if (index === step) select("other");
    });
    // The job takes the active backend before it first waits, so the switch on the next line comes
    // too late to redirect it.
    const job = updateAllAgentProfiles(queryClient, change);
    if (step < 0) select("other");
    await job;
    expect(await requestsOfOther()).toEqual([]);
  }
  // Rounds cut short tell the user so; the first two messages are enough to show it.
  expect(messages.slice(0, 2)).toEqual(Array(2).fill("SETTINGS$DEFAULT_PROFILE_NOT_UPDATED"));
  // Revision 2 after eight rounds: once "web" is gone, the later rounds find nothing to change and
  // don't save.
  expect(await read("codex")).toMatchObject({ revision: 2, mcp_server_refs: [] });
});

test("whoever waits for a job can have its failure; the next job runs all the same", async () => {
  const { queryClient, messages, read, setFaults } = await openServers();
  // Two faults for three jobs. As they run in order, the first two fail and the third finds the
  // server working.
  await setFaults({ method: "GET", path: "/api/agent-profiles/default", status: 500, times: 2 });
  const change = llmProfileMirrored("new");
  const failing = updateDefaultAgentProfile(queryClient, change, { throwOnError: true });
  const errors: unknown[] = [];
  const onError = (error: unknown) => void errors.push(error);
  const handled = updateDefaultAgentProfile(queryClient, change, { onError });
  const last = updateDefaultAgentProfile(queryClient, change);
  // Awaited first, so that the rejection has a handler before the other jobs are waited for.
  await expect(failing).rejects.toMatchObject({ status: 500 });
  await Promise.all([handled, last]);
  expect(errors).toMatchObject([{ status: 500 }]);
  // `throwOnError` and `onError` both take the place of the message, so the user hears of neither
  // failure.
  expect(messages).toEqual([]);
  expect(await read("default")).toMatchObject({ llm_profile_ref: "new" });
});
