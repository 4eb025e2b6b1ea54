// @vitest-environment jsdom
import { act, renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { useEventStore } from "#/stores/event-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { useAgentBrowser } from "./use-agent-browser.ts";

/**
 * The id is also the last digit of the seconds, so it has to be a single digit, and a higher id
 * means a later event.
 */
const event = (id: string, fields: object) =>
  ({ id, timestamp: `2030-01-01T00:00:0${id}Z`, source: "agent", ...fields }) as ConversationEvent;
/**
 * A navigation tells an address but no picture.
 */
const go = (id: string, url: string) =>
  event(id, {
    kind: "ActionEvent",
    tool_name: "browser_navigate",
    tool_call_id: id,
    action: { kind: "BrowserNavigateAction", url },
  });
/**
 * What the browser answers; the fields decide whether it tells an address, a picture, both or
 * neither.
 */
const see = (id: string, fields: object) =>
  event(id, {
    kind: "ObservationEvent",
    source: "environment",
    action_id: "1",
    observation: { kind: "BrowserObservation", ...fields },
  });

test("address and picture are the newest of the loaded events, which need not tell both", () => {
  const { addEvent, addEvents, clearEventsForConversation } = useEventStore.getState();
  addEvents([go("1", "https://a.example/"), see("2", { screenshot_data: "iVBO" })]);
  const { result } = renderHook(useAgentBrowser);
  const picture = "data:image/png;base64,iVBO";
  expect(result.current).toEqual({ url: "https://a.example/", screenshotSrc: picture });

  // A click has led on.
  act(() => addEvent(see("3", { url: "https://a.example/cart", screenshot_data: "data:x" })));
  // Tells neither, so the values of event 3 remain although this one is newer. That picture
  // already began with "data:" and is passed on unchanged, whereas the bare "iVBO" above was given
  // the prefix.
  act(() => addEvent(see("4", { output: "Only a text" })));
  expect(result.current).toEqual({ url: "https://a.example/cart", screenshotSrc: "data:x" });

  // Without events both values fall back to empty strings.
  act(() => clearEventsForConversation("other"));
  expect(result.current).toEqual({ url: "", screenshotSrc: "" });
});
