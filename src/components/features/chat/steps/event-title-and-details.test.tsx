// @vitest-environment jsdom
import type { ActionEvent, ObservationEvent } from "@velquin/agent-server-client";
import { cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, expect, test } from "vitest";
import { getEventTitleAndDetails } from "./event-title-and-details.tsx";
import { PathComponent, PathLinksEnabledContext } from "./event-title.tsx";
import { ExpansionScopeContext, useExpansionStore } from "./expansion.ts";

// Unmounts what a test has rendered, so that the queries of the next one don't find it.
afterEach(cleanup);

/**
 * Makes an action and the observation that answers it, with the same fields in both. The action_id
 * of the observation is the id "a" of the action.
 */
function createStep(kind: string, fields: object) {
  const base = { id: "a", timestamp: "", tool_name: kind, tool_call_id: "c" };
  const action = {
    ...base,
    source: "agent",
    action: { kind: `${kind}Action`, ...fields },
  } as unknown as ActionEvent;
  const observation = {
    ...base,
    source: "environment",
    action_id: "a",
    observation: { kind: `${kind}Observation`, ...fields },
  } as unknown as ObservationEvent;
  return { action, observation };
}

test("an opened output stays open when its row leaves the view, until the row is gone", async () => {
  const output = "x".repeat(5000);
  const content = [{ type: "text", text: output }];
  const { observation } = createStep("Terminal", { content, exit_code: 1 });
  // Draws the details anew inside the scope "row", the way a row of the list would.
  const show = () =>
    render(
      <ExpansionScopeContext value="row">
        {getEventTitleAndDetails(observation).details}
      </ExpansionScopeContext>,
    );
  show();
  // The closed output shows its first 1000 characters and an ellipsis.
  expect(screen.getByText(`${"x".repeat(1000)}…`)).toBeTruthy();
  expect(screen.getByText("OBSERVATION$EXIT_CODE")).toBeTruthy();
  await userEvent.click(screen.getByText("BUTTON$EXPAND"));
  // Unmounting throws away the state held by the components, so the output can only be open again
  // below because the store has kept it.
  cleanup();
  show();
  expect(screen.getByText(output)).toBeTruthy();

  const { prune } = useExpansionStore.getState();
  prune(new Set(["row"]));
  // The key is the scope, "::" and a name. The scope "row" is in the first set, so the entry
  // stays; the second set lacks it, and the entry goes.
  expect(useExpansionStore.getState().expanded).toEqual({ "row::bash-output": true });
  prune(new Set(["other"]));
  expect(useExpansionStore.getState().expanded).toEqual({});
});

test("a new Markdown file shows as it will look, before and after it is written", () => {
  const { action, observation } = createStep("FileEditor", {
    command: "create",
    path: "docs/notes.md",
    file_text: "# Notes",
    new_content: "# Notes",
  });
  // The action is passed in both rounds, but the details of an action event don't look at it; it
  // matters for the observation.
  for (const event of [action, observation]) {
    render(getEventTitleAndDetails(event, action).details);
    expect(screen.getByRole("heading").textContent).toBe("Notes");
    expect(screen.getByTitle("docs/notes.md").textContent).toBe("notes.md");
    // Without this the second round would find two headings, and getByRole throws on more than one
    // match.
    cleanup();
  }
});

// A directory keeps its closing slash, a Windows path is split at backslashes, and characters that
// mean something in markup come through unchanged. The root has no last name, so the whole path
// stands in.
test.each([
  ["/workspace/src/", "src/"],
  ["C:\\work\\a&b <1>.ts", "a&b <1>.ts"],
  ["/", "/"],
])("the path %s is called %s", (path, name) => {
  render(
    <PathLinksEnabledContext value>
      <PathComponent>{path}</PathComponent>
    </PathLinksEnabledContext>,
  );
  // Paths are buttons only because the context is switched on above. The short name is the label,
  // and the full path stays in the title.
  const link = screen.getByRole("button", { name });
  expect(link.title).toBe(path);
});
