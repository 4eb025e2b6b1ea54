// @vitest-environment jsdom
import { screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { ModelSelector } from "./model-selector.tsx";

const field = (name: string) => screen.getByTestId<HTMLInputElement>(`llm-${name}-input`);
/**
 * The provider's field holds its label, not its id: "OpenAI" for "openai".
 */
const shown = () => [field("provider").value, field("model").value];

/**
 * The option is awaited, since the list may still be loading when the field is clicked.
 */
async function pick(name: string, label: RegExp) {
  await userEvent.click(field(name));
  await userEvent.click(await screen.findByRole("option", { name: label }));
}

// The id "openai/own/x" is split at its first slash only, so the model keeps its own slash.
// Picking a provider reports a null model at once, and the model pick then reports the full pair.
test("a model is chosen by its provider, also without a key", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const picks: (string | null)[][] = [];
  const props = { onChange: (...pair: (string | null)[]) => picks.push(pair) };
  const { rerender } = renderTestElement(<ModelSelector {...props} currentModel="openai/own/x" />);
  expect(shown()).toEqual(["OpenAI", "own/x"]);

  await pick("provider", /^Rehearsal/);
  expect(shown()).toEqual(["Rehearsal", ""]);
  await pick("model", /^rehearsal/);
  expect(picks).toEqual([
    ["rehearsal", null],
    ["rehearsal", "rehearsal"],
  ]);

  // The form takes the pick over, and is filled anew with a model that names no provider.
  rerender(<ModelSelector {...props} currentModel="rehearsal/rehearsal" />);
  // Without a slash there is no provider, so the field still shows "local" but is disabled: there
  // is no provider whose models it could list.
  rerender(<ModelSelector {...props} currentModel="local" />);
  await vi.waitFor(() => expect(shown()).toEqual(["", "local"]));
  expect(field("model").disabled).toBe(true);
});
