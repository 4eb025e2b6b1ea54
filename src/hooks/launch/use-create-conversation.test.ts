// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { act, waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { MetaProfilesService } from "#/api/llm-profiles/meta-profiles-service.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { PLUGINS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useMetaProfiles } from "#/hooks/llm-profiles/use-meta-profiles.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { sessionActivityKey, useSessionActivityStore } from "#/stores/session-activity-store.ts";
import { useCreateConversation } from "./use-create-conversation.ts";

const getActivity = (backendId: string, orgId: string | null, conversationId: string) =>
  useSessionActivityStore.getState().entries[sessionActivityKey(backendId, orgId, conversationId)];

test("a conversation on an agent server is ready at once, and remembers the installed plugins", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  const queryClient = new QueryClient();
  // The seeded list stands in for a request. "off" is there to show that a disabled plugin isn't
  // remembered.
  queryClient.setQueryData(
    [...PLUGINS_QUERY_KEYS.installed, backend.id, null],
    [
      { name: "on", enabled: true, source: "github:acme/b", resolved_ref: "v2" },
      { name: "off", enabled: false, source: "github:acme/c" },
    ],
  );
  const { result } = renderTestHook(() => useCreateConversation(), queryClient);
  const created = await act(() => result.current.mutateAsync({ query: "Hello" }));

  expect(created).toMatchObject({ task_id: created.conversation_id, url: backend.host });
  // The conversation exists as soon as the launch returns, so the hook reports READY right after
  // it begins the activity. That moves the phase on from "pending".
  expect(getActivity(backend.id, null, created.conversation_id)).toMatchObject([
    { kind: "initialize", phase: "connecting", steps: ["READY"] },
  ]);
  // No plugin was asked for, so this comes from the installed list alone. The missing repo_path is
  // stored as null.
  expect(getStoredConversationMetadata(created.conversation_id)?.plugins).toEqual([
    { source: "github:acme/b", ref: "v2", repo_path: null, name: "on" },
  ]);
  const gitlabBroker = { project: "acme/app", access: "read" };
  await expect(act(() => result.current.mutateAsync({ gitlabBroker }))).rejects.toThrow(
    "The GitLab relay requires a cloud backend.",
  );
});

test("a cloud is told all that the start needs, and its task stands in until it is done", async () => {
  const orgId = "org-1";
  const { backend, getRequests } = await openTestCloud({ orgId });
  await SettingsService.saveSettings({ run_router_at_conversation_start: true });
  await MetaProfilesService.saveMetaProfile("router", {
    classifier_model: "fast",
    prompt_template: "{{ instance_text }}",
    classes: [],
    model_table: null,
  });
  // The hook turns routing on by the setting alone, and reports separately whether a meta profile
  // is active. This test provides both.
  await MetaProfilesService.activateMetaProfile("router");
  const { result } = renderTestHook(() => ({
    queries: [useSettings(), useMetaProfiles()],
    ...useCreateConversation(),
  }));
  // The mutation uses the settings and meta profiles of the latest render and doesn't wait for
  // them. Started sooner, it would find no settings and leave the router out.
  await waitFor(() =>
    expect(result.current.queries.every(({ isSuccess }) => isSuccess)).toBe(true),
  );
  // The id 0 is a valid one and must not be lost as falsy. The branch is left out to see it sent
  // as null.
  const repository = { name: "acme/app", gitProvider: "gitlab", gitProviderId: 0 };
  const created = await act(() =>
    result.current.mutateAsync({ query: "Hello", repository, sourceConversationId: "alone" }),
  );

  // The cloud has returned a start task without a conversation, so the id is made from the id of
  // the task.
  expect(created.conversation_id).toBe(`task-${created.task_id}`);
  // No READY is reported for a task, which leaves the activity at its first phase.
  expect(getActivity(backend.id, orgId, created.conversation_id)).toMatchObject([
    { phase: "pending", steps: [] },
  ]);
  // The settings are unchanged, so only the request's own wish can keep the router out of this
  // start.
  await act(() => result.current.mutateAsync({ suppressRouterAtStart: true }));
  const [routed, unrouted] = (await getRequests())
    .filter(({ method, path }) => method === "POST" && path === "/api/v1/app-conversations")
    .map(({ body }) => body);
  expect(routed).toMatchObject({
    selected_repository: "acme/app",
    selected_branch: null,
    git_provider_id: 0,
    agent_launch_additions: {},
  });
  // A source conversation counts only together with a sandbox workspace. This request named just
  // the source, so neither is sent.
  expect(routed).not.toHaveProperty("source_conversation_id");
  expect(unrouted).not.toHaveProperty("agent_launch_additions");
});
