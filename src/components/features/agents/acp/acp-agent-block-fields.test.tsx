// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { AcpAgentBlockFields } from "./acp-agent-block-fields.tsx";
import { type AcpAgentBlock, useAcpAgentBlock } from "./use-acp-agent-block.ts";

// Unmounts the form after each test, so a test id finds the field of the current test only.
afterEach(cleanup);

/**
 * Stands in for the telemetry that the provider requires; both calls do nothing.
 */
const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };
const DISCOVERY = "/api/acp/discover_models";

/**
 * Renders the real hook and fields against a test agent server, so a test can act as a user and
 * then look both at the form's state and at the requests that reached the server.
 */
async function openBlock(profile: Record<string, unknown>) {
  const { backend, setFaults, getRequests } = await openTestAgentServer();
  // The backend has to be registered before the form is rendered, since the hook sends its
  // requests from then on.
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection(null);
  const body = {
    available_models: [{ model_id: "swift", name: "Swift" }, { model_id: "deep" }],
    efforts_by_model: { swift: [{ value: "low" }], deep: [{ value: "high" }] },
    current_model_id: "swift",
  };
  // Awaited before rendering, so that even the first discovery gets this answer. The efforts
  // differ per model: swift has only low, deep has only high.
  await setFaults({ method: "POST", path: DISCOVERY, body });

  const override = { agent_kind: "acp", ...profile };
  const addSecrets = vi.fn<(names: string[]) => void>();
  // Written again on each render of Form, so getFields returns the latest fields and not those of
  // the first render.
  const shown: { block?: AcpAgentBlock } = {};
  function Form() {
    const block = useAcpAgentBlock({
      override,
      agentType: "acp",
      secretsMode: "custom",
      selectedSecrets: [],
      addSecrets,
    });
    shown.block = block;
    return <AcpAgentBlockFields block={block} isDisabled={false} />;
  }
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ActiveBackendProvider telemetry={telemetry}>
        <Form />
      </ActiveBackendProvider>
    </QueryClientProvider>,
  );
  return {
    user: userEvent.setup(),
    addSecrets,
    getFields: () => shown.block?.fields,
    // Gives the agent settings of each discovery so far, in the order in which the server lists
    // its requests. One entry stands for one start of the command.
    getStarted: async () =>
      (await getRequests())
        .filter(({ path }) => path === DISCOVERY)
        .map((request) => {
          const { body: question } = request as unknown as { body: { agent_settings: object } };
          return question.agent_settings;
        }),
  };
}

test("a command is started only once it is written to its end", async () => {
  const { user, getFields, getStarted } = await openBlock({
    acp_server: "custom",
    acp_command: "my-agent",
  });
  // The profile holds the command as a string, but the request carries it as a list of words.
  const loaded = { agent_kind: "acp", acp_server: "custom", acp_command: ["my-agent"] };
  await vi.waitFor(async () => expect(await getStarted()).toEqual([loaded]));

  await user.type(screen.getByTestId("agent-acp-command"), " --some");
  // Gives a request caused by the typing time to arrive; without the pause the next check could
  // pass too early.
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(await getStarted()).toEqual([loaded]);
  // Leaving the field is what finishes the command, so the second discovery comes only now.
  await user.tab();
  const edited = { ...loaded, acp_command: ["my-agent", "--some"] };
  await vi.waitFor(async () => expect(await getStarted()).toEqual([loaded, edited]));
  expect(getFields()).toMatchObject({
    selectedPreset: "custom",
    isDefaultProviderCommand: false,
    commandTokens: edited.acp_command,
  });
});

test("an effort that another model doesn't offer is dropped, and a typed model stays a typed one", async () => {
  const { user, addSecrets, getFields } = await openBlock({
    acp_server: "codex",
    acp_model: "swift",
    acp_effort: "low",
  });
  const choose = async (testId: string, name: string) => {
    await user.click(screen.getByTestId(testId));
    await user.click(await screen.findByRole("option", { name }));
  };
  // The effort field appears only when efforts are known, so finding it shows that the discovery
  // has been answered.
  await screen.findByTestId("agent-acp-effort");
  expect(getFields()).toMatchObject({ selectedPreset: "codex", acpEffort: "low" });
  // The effort low isn't offered by deep, so it becomes empty, while loadedAcpEffort still tells
  // what the profile held.
  await choose("agent-acp-model", "deep");
  expect(getFields()).toMatchObject({ acpModel: "deep", acpEffort: "", loadedAcpEffort: "low" });

  // A new preset brings its own preferred model and asks for the secrets that it needs.
  await choose("agent-acp-preset", "Gemini CLI");
  expect(addSecrets.mock.lastCall?.[0]).toContain("GEMINI_API_KEY");
  expect(getFields()).toMatchObject({ acpModel: "gemini-2.5-pro" });
  await choose("agent-acp-preset", "SETTINGS$AGENT_PRESET_CUSTOM");
  // The text is typed letter by letter. If the model stopped counting as typed after the first
  // letter, the field would vanish and the rest would be lost.
  await user.type(screen.getByTestId("agent-acp-custom-model"), "mine");
  expect(getFields()).toMatchObject({ acpModel: "mine", commandTokens: [] });
});
