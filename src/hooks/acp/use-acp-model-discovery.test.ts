// @vitest-environment jsdom
import { SettingsClient } from "@velquin/agent-server-client";
import { expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { buildAcpModelsScopeKey } from "./remembered-acp-models.ts";
import { useAcpModelDiscovery } from "./use-acp-model-discovery.ts";

const ROUTE = { method: "POST", path: "/api/acp/discover_models" };

/**
 * The names are uneven on purpose of the checks below: one has spaces around it and two are empty,
 * so labels must be trimmed or derived from the id or value.
 */
const ANSWER = {
  available_models: [
    { model_id: "swift", name: " Swift " },
    { model_id: "deep", name: "" },
  ],
  efforts_by_model: { swift: [{ value: "high", name: "" }] },
  current_model_id: "swift",
  current_effort: "high",
};

async function openServer(...faults: object[]) {
  const server = await openTestAgentServer();
  setRegisteredBackends(() => [server.backend]);
  setActiveBackendSelection(null);
  // Each fault is spread over ROUTE, so a test gives only what differs, such as the status or
  // body.
  await server.setFaults(...faults.map((fault) => ({ ...ROUTE, ...fault })));
  return {
    ...server,
    // Keeps the bodies sent to the discovery path alone, so other requests, such as those for
    // secrets, don't disturb the count.
    getQuestions: async () =>
      (await server.getRequests())
        .filter(({ path }) => path === ROUTE.path)
        .map((request) => (request as { body?: unknown }).body),
  };
}

test("an agent is asked with the secrets that it may use, and its models are kept for when it fails", async () => {
  // The first question gets ANSWER, once; those after it get status 500.
  const { backend, getQuestions } = await openServer({ body: ANSWER, times: 1 }, { status: 500 });
  const settings = new SettingsClient(backend);
  await settings.upsertSecret({ name: "MINE", value: "hush" });
  // Lies outside secretRefs, so the hook filters its name out before asking.
  await settings.upsertSecret({ name: "OTHER", value: "hush" });

  const command = ["my agent"];
  const ask = () =>
    renderTestHook(() => useAcpModelDiscovery("custom", { command, secretRefs: ["MINE"] }));
  const { result, unmount } = ask();
  await vi.waitFor(() => expect(result.current.source).toBe("live"));
  const models = [
    { id: "swift", label: "Swift" },
    { id: "deep", label: "deep" },
  ];
  expect(result.current).toMatchObject({ models, defaultModelId: "swift", defaultEffort: "high" });
  // Null falls back to the current model, "swift". Its one effort has an empty name, so the label
  // "High" is made from the value.
  expect(result.current.effortsFor(null)).toEqual([{ value: "high", label: "High" }]);
  // The answer has no efforts entry for "deep", which gives an empty list rather than undefined.
  expect(result.current.effortsFor("deep")).toEqual([]);
  expect(await getQuestions()).toMatchObject([
    {
      agent_settings: { agent_kind: "acp", acp_server: "custom", acp_command: command },
      secrets: { MINE: { kind: "LookupSecret" } },
    },
  ]);
  unmount();

  const later = ask().result;
  // The request is awaited before isDiscovering, since the hook could also be idle for a moment
  // before it asks.
  await vi.waitFor(async () => expect(await getQuestions()).toHaveLength(2));
  await vi.waitFor(() => expect(later.current.isDiscovering).toBe(false));
  // The failed question became null, so discovery is empty and the models come from storage, found
  // under the same secrets and command.
  expect(later.current).toMatchObject({ models, source: "remembered", discovery: null });
  // Another account may have others.
  const other = renderTestHook(() => useAcpModelDiscovery("custom", { command })).result;
  // Without secretRefs the scope key begins with "*" instead of ["MINE"], so the models remembered
  // above aren't found.
  expect(other.current.models).toEqual([]);
});

test("without a command there is nothing to start", async () => {
  const { getRequests } = await openServer();
  const { result } = renderTestHook(() => useAcpModelDiscovery("custom"));
  expect(result.current).toMatchObject({ isDiscovering: false, source: "none" });
  // Leaves a stray request time to reach the server before the check that there was none.
  await new Promise((resolve) => setTimeout(resolve, 50));
  // Not even the secrets are fetched, since their query is enabled only when the agent can be
  // asked.
  expect(await getRequests()).toEqual([]);
});

test("models are kept by secrets and command", () => {
  expect(buildAcpModelsScopeKey(null, ["abc"])).toBe("*@e2e76b89");
  // Repeats and order vanish from the names, and an empty command adds no "@" part.
  expect(buildAcpModelsScopeKey(["B", "A", "B"], [])).toBe('["A","B"]');
  // An agent allowed no secrets has a scope of its own, apart from the "*" of one allowed all.
  expect(buildAcpModelsScopeKey([])).toBe("[]");
});
