// @vitest-environment jsdom
import { act } from "@testing-library/react";
import {
  AgentProfilesClient,
  MetaProfilesClient,
  ProfilesClient,
  SettingsClient,
} from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  getActiveBackend,
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { openTestRelay } from "#/api/open-test-relay.ts";
import { ProviderConnectionsService } from "#/api/llm-profiles/provider-connections-service.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { createMetaProfile } from "./create-meta-profile.ts";
import { useDeleteMetaProfile } from "./use-delete-meta-profile.ts";

/**
 * Names three models. "Mine" differs from the stored profile "mine" only in case and so counts as
 * there, which leaves "judge" and "second" to be created.
 */
const config = {
  classifier_model: "judge",
  prompt_template: "{{ instance_text }}",
  model_table: "- Mine: best\n- second: cheap",
  classes: [],
};

const select = (backendId: string) => setActiveBackendSelection({ backendId, orgId: null });

/** An agent server with a key to share, where "mine" is the user's own LLM profile. */
async function openServer() {
  const server = await openTestAgentServer();
  // The connection below is created without naming a backend, so the server has to be registered
  // and selected first.
  setRegisteredBackends(() => [server.backend]);
  select(server.backend.id);
  const llmProfiles = new ProfilesClient(server.backend);
  // This model differs from the "openai/..." that creating a router would give, so a replaced
  // profile would show.
  await llmProfiles.saveProfile("mine", { llm: { model: "my/own" }, include_secrets: true });
  const { id: connectionId } = await ProviderConnectionsService.create({
    display_name: "Team",
    provider: "OpenAI",
    api_key: "hush",
    base_url: null,
  });
  // The backend is looked up at each call, as a page would do it.
  const create = (name = "router") =>
    createMetaProfile({ name, config, connectionId }, getActiveBackend());
  // Maps each LLM profile's name to its model, read straight from the server.
  const readModels = async () => {
    const { profiles } = await llmProfiles.listProfiles();
    return Object.fromEntries(profiles.map(({ name, model }) => [name, model]));
  };
  return {
    ...server,
    connectionId,
    create,
    readModels,
    routers: new MetaProfilesClient(server.backend),
  };
}

test("a router's second try creates only what the first has not, and replaces nothing", async () => {
  const { create, readModels, routers, getRequests, setFaults } = await openServer();
  // Fails once, so the next try gets through.
  await setFaults({ method: "POST", path: "/api/profiles/judge", status: 500, times: 1 });
  await expect(create()).rejects.toMatchObject({ status: 500 });
  // "second" was saved before "judge" failed, and stays. Its model is the connection's provider in
  // lower case plus the name: "OpenAI" and "second" give "openai/second".
  expect(await readModels()).toEqual({ mine: "my/own", second: "openai/second" });

  await create();
  expect(await readModels()).toMatchObject({ mine: "my/own", judge: "openai/judge" });
  const requests = await getRequests();
  // One request over both tries shows that the second try passed over the profile it found.
  expect(requests.filter(({ path }) => path === "/api/profiles/second")).toHaveLength(1);

  // The name is taken now, which is refused before anything is saved. The pattern accepts the
  // translated text as well as the bare key.
  await expect(create()).rejects.toThrow(/already exists|NAME_TAKEN/);
  expect((await routers.listMetaProfiles()).meta_profiles).toHaveLength(1);
});

test("a first router that can't be put to use exists all the same", async () => {
  const { backend, create, routers, setFaults } = await openServer();
  // Has no number of times, so it lasts until the faults are reset below. It hits the saving of
  // the settings, which comes after the router has been saved.
  await setFaults({ method: "PATCH", path: "/api/settings", status: 400 });
  expect((await create()).laterErrors).toHaveLength(1);
  expect(await routers.getMetaProfile("router")).toMatchObject({ config });

  await setFaults();
  // With no router left, the next one is the first again, so the setting is written this time.
  await routers.deleteMetaProfile("router");
  expect(await create("another")).toEqual({ laterErrors: [] });
  expect((await new SettingsClient(backend).getSettings()).misc_settings).toMatchObject({
    app_preferences: { run_router_at_conversation_start: true },
  });
});

test("a user who leaves while a router is created finds nothing of it elsewhere", async () => {
  const { backend, connectionId } = await openServer();
  const other = await openTestAgentServer();
  // The number of the request at which the user leaves. It grows by one each round, so that
  // leaving is tried at one request after the other.
  let step = 0;
  const relay = await openTestRelay(backend, (_request, index) => {
    if (index === step) select("other");
  });
  setRegisteredBackends(() => [relay.backend, { ...other.backend, id: "other" }]);
  for (let isDone = false; !isDone; step++) {
    // Every round starts with an empty record and back on the first server, as the round before
    // may have ended on the other one.
    relay.received.length = 0;
    select(relay.backend.id);
    // Each round has its own router name, or a router left by an earlier round would be refused as
    // taken. The loop ends with the first round that succeeds without later errors; a rejection
    // counts as not done.
    isDone = await createMetaProfile(
      { name: `router-${step}`, config, connectionId },
      getActiveBackend(),
    ).then(
      ({ laterErrors }) => laterErrors.length === 0,
      () => false,
    );
  }
  // At least five rounds, so the loop can't have passed by succeeding at once.
  expect(step).toBeGreaterThan(4);
  // Although it was selected in the middle of the work, the other server may not have got a single
  // request.
  expect(await other.getRequests()).toEqual([]);
});

test("a router is taken from its agents before it goes, also when it has gone already", async () => {
  const { backend, create, routers } = await openServer();
  await create();
  const agents = new AgentProfilesClient(backend);
  await agents.saveAgentProfile("coder", {
    agent_kind: "velquin",
    meta_profile_ref: "router",
    enable_classify_and_switch_llm_tool: true,
  });
  const { result } = renderTestHook(useDeleteMetaProfile);
  await act(() => result.current.mutateAsync("router"));
  // The router is gone by now, and deleting it again must still succeed.
  await act(() => result.current.mutateAsync("router"));
  expect((await routers.listMetaProfiles()).meta_profiles).toEqual([]);
  // The tool's switch goes off together with the reference to the router.
  expect((await agents.getAgentProfile("coder")).profile).toMatchObject({
    meta_profile_ref: null,
    enable_classify_and_switch_llm_tool: false,
  });
});
