/*
 * Follows a start through two stores: updates of the launch must show up as activity under the
 * launch's id and its target's.
 */
import { expect, test } from "vitest";
import { useConversationLaunchStore } from "./conversation-launch-store.ts";
import { sessionActivityKey, useSessionActivityStore } from "./session-activity-store.ts";

const { begin, update } = useConversationLaunchStore.getState();
const getLaunch = (id: string) => useConversationLaunchStore.getState().launches[id];
const getActivity = (id: string) =>
  useSessionActivityStore.getState().entries[sessionActivityKey("cloud", null, id)]?.at(-1);

const start = () => begin({ backendId: "cloud", orgId: null, message: "Hi", request: {} });

test("a start tells how it goes, under its own id and under that of what it becomes", () => {
  const id = start();
  update(id, { error: "No sandbox" });
  expect(getActivity(id)?.phase).toBe("failed");
  // An empty error still counts as news, since the key is there: it reports work again after the
  // failure.
  update(id, { error: "" });
  expect(getActivity(id)).toMatchObject({ phase: "pending", steps: ["ERROR", "WORKING"] });

  update(id, { targetId: "task-1" });
  expect(getActivity("task-1")?.phase).toBe("pending");

  // What the target has reported since stays.
  useSessionActivityStore.getState().observe(sessionActivityKey("cloud", null, "task-1"), "ERROR");
  const launch = getLaunch(id);
  // Naming the same target again must neither carry the old activity over the newer failure nor
  // replace the launch object.
  update(id, { targetId: "task-1" });
  expect(getLaunch(id)).toBe(launch);
  expect(getActivity("task-1")?.phase).toBe("failed");

  const direct = start();
  // This id isn't a start task's, so the target is reported ready at once.
  update(direct, { targetId: "the-conversation" });
  expect(getActivity("the-conversation")?.phase).toBe("connecting");
});
