// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import {
  getActiveBackend,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { resolveConversationLaunch } from "./resolve-conversation-launch.ts";

const saveProfile = (...[name, profile]: Parameters<typeof AgentProfilesService.saveProfile>) =>
  AgentProfilesService.saveProfile(name, profile);

/**
 * The profiles differ in nothing but their names, so a name alone tells which one a launch chose.
 */
async function saveLlmProfiles(...names: string[]): Promise<void> {
  for (const name of names) {
    await ProfilesService.saveProfile(name, {
      llm: { model: "openai/gpt-4o" },
      include_secrets: true,
    });
  }
}

/** Resolves a launch with the agent profile of that name, or with the active one. */
async function resolve(name?: string, llmProfile?: string) {
  const { backend, orgId } = getActiveBackend();
  const { profiles } = await AgentProfilesService.listProfiles();
  // A name that no profile has is passed on as if it were an id, which is how "unknown" reaches
  // the resolver. Without a name the id stays undefined and the active agent profile counts.
  return resolveConversationLaunch({
    queryClient: new QueryClient(),
    backendId: backend.id,
    orgId,
    agentProfileId: name && (profiles.find((profile) => profile.name === name)?.id ?? name),
    llmProfile,
  });
}

test("an agent server runs each agent on the right model", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  await saveLlmProfiles("a", "b", "c", "gone");
  await ProfilesService.activateProfile("b");
  await saveProfile("default", { agent_kind: "velquin", llm_profile_ref: "a" });
  await saveProfile("review", {
    agent_kind: "velquin",
    llm_profile_ref: "a",
    enable_classify_and_switch_llm_tool: true,
  });
  await saveProfile("orphan", { agent_kind: "velquin", llm_profile_ref: "gone" });
  await saveProfile("codex", { agent_kind: "acp", acp_server: "codex" });
  // Deleted only after "orphan" has been saved with it, so that agent names an LLM profile which
  // the list no longer holds.
  await ProfilesService.deleteProfile("gone");

  await expect(resolve()).rejects.toThrow("NO_ACTIVE_AGENT_PROFILE");
  // The default agent names "a", yet its name makes it skip its own reference and take the active
  // "b".
  expect(await resolve("default")).toMatchObject({ llmProfile: "b", profileHasRouter: false });
  const review = await resolve("review");
  expect(review).toMatchObject({ llmProfile: "a", profileHasRouter: true });
  expect(review.llmProfileOverride).toBeUndefined();
  // "gone" isn't in the list, so the active "b" steps in. It differs from the name in the agent
  // profile and is therefore an override too.
  expect(await resolve("orphan")).toMatchObject({ llmProfile: "b", llmProfileOverride: "b" });
  expect(await resolve("review", "c")).toMatchObject({ llmProfile: "c", llmProfileOverride: "c" });
  // Asking for the profile that the agent names anyway is no override: "a" equals "a".
  expect((await resolve("review", "a")).llmProfileOverride).toBeUndefined();
  // The wish for "c" has no effect here, since an LLM profile is chosen only for an agent that
  // refers to one.
  const codex = await resolve("codex", "c");
  expect(codex).toMatchObject({ agentProfileKind: "acp", acpServer: "codex" });
  expect(codex.llmProfile).toBeUndefined();
  expect(await resolve("unknown")).toEqual({ agentProfileId: "unknown" });
});

test("the agents of projects are kept for them where there are projects", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  await saveProfile("project-worker", { agent_kind: "velquin" });
  const setProjects = (enabled: boolean) =>
    setFaults({
      method: "GET",
      path: "/api/settings/experimental",
      body: [{ key: "projects", enabled }],
    });
  await setProjects(true);
  await expect(resolve("project-worker")).rejects.toThrow("PROJECT_AGENT_PROFILE_RESERVED");
  // The new QueryClient in each resolve keeps an answer cached while projects were on from
  // deciding this case.
  await setProjects(false);
  expect(await resolve("project-worker")).toMatchObject({ agentProfileKind: "velquin" });
});

test("a cloud falls back to its own choice, but never past a restriction of secrets", async () => {
  await openTestCloud();
  const lost = { agent_kind: "velquin", llm_profile_ref: "gone" } as const;
  await saveProfile("lost", { ...lost, secret_refs: null });
  // An empty array still restricts: it lets no secret through, whereas null sets no limit. The
  // fallback check asks only whether there is an array.
  await saveProfile("restricted", { ...lost, secret_refs: [] });
  // An empty launch leaves the choice to the cloud.
  expect(await resolve("lost")).toEqual({});
  // The dangling reference is kept on purpose, as the default agent would drop the restriction.
  expect(await resolve("restricted")).toMatchObject({ llmProfile: "gone" });
  await saveLlmProfiles("gone");
  expect(await resolve("lost")).toMatchObject({ llmProfile: "gone" });
});
