/*
 * Runs storeLlmProfile against test agent servers, through a relay that records the requests and
 * can lose one or its answer. The first test interrupts a rename or a creation at a given request,
 * tries again with the progress reported so far, and compares the second try's writes and the
 * final list. The second test checks that a name in use is refused and nothing changes. The
 * registered backends and the selection are shared module state, so openServer sets both anew.
 */
import { QueryClient } from "@tanstack/react-query";
import { ProfilesClient } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  getActiveBackend,
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { type Loss, openTestRelay } from "#/api/open-test-relay.ts";
import { takeAgentProfileTurn } from "#/hooks/agent-profiles/update-agent-profiles.ts";
import { storeLlmProfile, type StoredLlmProfile } from "./store-llm-profile.ts";

const select = (backendId: string) => setActiveBackendSelection({ backendId, orgId: null });

const llm = { model: "openai/new", api_key: "new key" };
const untouched: StoredLlmProfile = {
  name: null,
  requestedName: null,
  config: null,
  isActive: false,
};

/** An agent server with the active profile "old" and another one. */
async function openServer() {
  const server = await openTestAgentServer();
  const elsewhere = await openTestAgentServer();
  let onRequest = (_line: string): Loss | void => {};
  const relay = await openTestRelay(server.backend, ({ line }) => onRequest(line));
  setRegisteredBackends(() => [relay.backend, { ...elsewhere.backend, id: "elsewhere" }]);
  select(relay.backend.id);
  // Talks to the server directly, so that the preparation and the reads below are neither cut off
  // nor recorded by the relay.
  const profiles = new ProfilesClient(server.backend);
  for (const name of ["old", "other"]) {
    const config = { model: `openai/${name}`, api_key: `${name} key` };
    await profiles.saveProfile(name, { llm: config, include_secrets: true });
  }
  // Makes a change to "old" need an activation at the end, while a new profile leaves "old"
  // active.
  await profiles.activateProfile("old");
  return {
    home: relay.backend.id,
    received: relay.received,
    requestsElsewhere: elsewhere.getRequests,
    read: async () => {
      const { profiles: listed, active_profile } = await profiles.listProfiles();
      return { active_profile, models: listed.map(({ name, model }) => `${name}: ${model}`) };
    },
    beforeRequest: (action: typeof onRequest) => {
      onRequest = action;
    },
  };
}

const RENAME = "POST /api/profiles/old/rename";
const SAVE = "POST /api/profiles/new";
const ACTIVATE = "POST /api/profiles/new/activate";

// A lost "request" never took effect, a lost "answer" did, and "switch" lets the request through
// but selects another backend. So a rename with a lost request is sent again, while after a lost
// answer the next try finds "new" listed as the requested name and begins with the save.
test.each<[opened: string | null, cutOff: string, how: Loss | "switch", again: string[]]>([
  ["old", "GET /api/profiles", "request", [RENAME, SAVE, ACTIVATE]],
  ["old", RENAME, "request", [RENAME, SAVE, ACTIVATE]],
  ["old", RENAME, "answer", [SAVE, ACTIVATE]],
  ["old", RENAME, "switch", [SAVE, ACTIVATE]],
  ["old", SAVE, "request", [SAVE, ACTIVATE]],
  ["old", SAVE, "switch", [ACTIVATE]],
  ["old", ACTIVATE, "answer", [ACTIVATE]],
  [null, "GET /api/profiles", "switch", [SAVE]],
  [null, SAVE, "request", [SAVE]],
  [null, SAVE, "answer", [SAVE]],
])(
  "after %s is cut off at %s (%s), the next try does the rest",
  async (opened, cutOff, how, again) => {
    const server = await openServer();
    const environment = getActiveBackend();
    // Outlives the first call, as the editor's state does, so that the second one starts from the
    // last progress reported.
    let stored = { ...untouched, name: opened };
    const store = () =>
      storeLlmProfile({
        queryClient: new QueryClient(),
        environment,
        name: "new",
        llm,
        stored,
        onStored: (next) => {
          stored = next;
        },
      });

    server.beforeRequest((line) => {
      if (line !== cutOff) return;
      // Returning the loss makes the relay apply it; returning nothing lets the request pass.
      if (how !== "switch") return how;
      select("elsewhere");
    });
    const reason = how === "switch" ? "CONVERSATION$START_ENVIRONMENT_CHANGED" : "fetch failed";
    await expect(store()).rejects.toThrow(reason);
    // After a switch the job has to stop, not carry on with the backend selected since.
    expect(await server.requestsElsewhere()).toEqual([]);

    server.beforeRequest(() => {});
    select(server.home);
    // Emptied in place, so that the writes compared below are those of the second try alone.
    server.received.length = 0;
    await store();
    // The agent profile "default" follows in the background.
    await takeAgentProfileTurn(async () => {});
    const writes = server.received
      .map(({ line }) => line)
      .filter((line) => line.startsWith("POST /api/profiles"));
    expect(writes).toEqual(again);
    expect(await server.read()).toEqual({
      active_profile: opened ? "new" : "old",
      models: opened
        ? ["other: openai/other", "new: openai/new"]
        : ["old: openai/old", "other: openai/other", "new: openai/new"],
    });
  },
);

test("no profile takes the place of another", async () => {
  const { read } = await openServer();
  const before = await read();
  // Null stands for creating a profile and "old" for renaming one, the two ways to run into the
  // name "other".
  for (const name of [null, "old"]) {
    const job = storeLlmProfile({
      queryClient: new QueryClient(),
      environment: getActiveBackend(),
      name: "other",
      llm,
      stored: { ...untouched, name },
      onStored() {},
    });
    await expect(job).rejects.toThrow("SETTINGS$LLM_PROFILE_NAME_TAKEN");
  }
  expect(await read()).toEqual(before);
});
