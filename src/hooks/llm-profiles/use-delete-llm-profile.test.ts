// @vitest-environment jsdom
import { act } from "@testing-library/react";
import { AgentProfilesClient, ProfilesClient, SettingsClient } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { type Loss, openTestRelay } from "#/api/open-test-relay.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useDeleteLlmProfile } from "./use-delete-llm-profile.ts";

const select = (backendId: string) => setActiveBackendSelection({ backendId, orgId: null });

test("a deletion that was cut off goes on where it stopped, and on the same backend", async () => {
  const server = await openTestAgentServer();
  const elsewhere = await openTestAgentServer();
  // The relay calls this through a closure, so each later assignment takes effect without opening
  // the relay again.
  let onRequest = (_line: string): Loss | void => {};
  const relay = await openTestRelay(server.backend, ({ line }) => onRequest(line));
  // The relay stands in front of the first server. The second gets an id of its own, so that
  // selecting it really changes the backend.
  setRegisteredBackends(() => [relay.backend, { ...elsewhere.backend, id: "elsewhere" }]);
  select(relay.backend.id);

  // These clients talk to the server directly, so the losses set on the relay strike only what the
  // hook sends.
  const profiles = new ProfilesClient(server.backend);
  const save = (name: string, api_key: string | null) =>
    profiles.saveProfile(name, { llm: { model: "m", api_key }, include_secrets: true });
  // The keyless profile is there to be passed over: the replacement for "old" has to be "new", the
  // only other one with a key.
  await save("old", "key");
  await save("without key", null);
  await save("new", "key");
  const agents = new AgentProfilesClient(server.backend);
  await agents.saveAgentProfile("default", {
    agent_kind: "velquin",
    llm_profile_ref: "old",
    available_llm_profile_refs: ["new", "old"],
  });
  const settings = new SettingsClient(server.backend);
  const preferences = { app_preferences: { title_llm_profile: "old" } };
  await settings.updateSettings({ misc_settings_diff: preferences });

  const deleted: string[] = [];
  const { result } = renderTestHook(() =>
    useDeleteLlmProfile({ onDeleted: (name) => void deleted.push(name) }),
  );
  // Turns a rejection into its message. All three tries must go through the same mounted hook,
  // because its state holds both the backend and the name already deleted.
  const deleteOld = () =>
    act(() =>
      result.current.mutateAsync("old").then(
        () => "done",
        (error: Error) => error.message,
      ),
    );
  const listNames = async () => (await profiles.listProfiles()).profiles.map(({ name }) => name);

  // The first try loses the deletion itself, so the profile stays and onDeleted isn't called. The
  // default agent has been moved to "new" by then, since that step comes first.
  onRequest = (line) => (line === "DELETE /api/profiles/old" ? "request" : undefined);
  expect(await deleteOld()).toBe("fetch failed");
  expect(deleted).toEqual([]);
  expect(await listNames()).toContain("old");

  // The user leaves while the backend deletes the profile.
  onRequest = (line) => {
    // Returns nothing, so the deletion still goes through. Only the step after it meets the
    // changed selection.
    if (line.startsWith("DELETE")) select("elsewhere");
  };
  // The error comes after the deletion, when the title setting is still to be cleared. That is why
  // onDeleted has run although the try failed.
  expect(await deleteOld()).toBe("CONVERSATION$START_ENVIRONMENT_CHANGED");
  expect(deleted).toEqual(["old"]);
  expect(await listNames()).not.toContain("old");
  // Reads are left out, as the page may well read from the backend it now shows. A write would
  // mean that the deletion had followed the selection.
  const writes = (await elsewhere.getRequests()).filter(({ method }) => method !== "GET");
  expect(writes).toEqual([]);

  select(relay.backend.id);
  // Another profile takes the name before the third try, which must clear the title setting
  // without deleting this one.
  await save("old", "the key of another profile");
  expect(await deleteOld()).toBe("done");
  // Still a single entry: the third try skipped the deletion and its callback.
  expect(deleted).toEqual(["old"]);
  expect(await listNames()).toContain("old");
  const { misc_settings } = await settings.getSettings();
  expect(misc_settings?.app_preferences).toMatchObject({ title_llm_profile: null });
  expect((await agents.getAgentProfile("default")).profile).toMatchObject({
    llm_profile_ref: "new",
    available_llm_profile_refs: ["new"],
  });
});
