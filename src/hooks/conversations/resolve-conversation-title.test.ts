/*
 * Checks which name a conversation or its start is shown under, and when that has to be worked out
 * again. Small records of conversations, tasks and launches are combined into cases, each resolved
 * at the same fixed moment, so that deadlines lie just before or after it. The last tests cover
 * the choice between copies of one conversation and the search for the next deadline.
 */
import { expect, test } from "vitest";
import type { ConversationLaunch } from "#/stores/conversation-launch-store.ts";
import {
  createTitleResolver,
  findNextTitleDeadline,
  type KnownTitles,
  readKnownTitle,
} from "./resolve-conversation-title.ts";

const NOW = Date.parse("2030-01-01T00:00:10Z");
/**
 * Without a zone the time has to be read as UTC, which puts the deadline 5 seconds after NOW.
 */
const soon = { status: "pending", deadline_at: "2030-01-01T00:00:15" };
const late = { status: "pending", deadline_at: "2030-01-01T00:00:05Z" };
/**
 * The blanks around the title have to be trimmed away, and the deadline, though past, has no say
 * once the status is done.
 */
const done = { ...late, status: "done", title: " Made up " };
const saved = { title: "Saved", generation: null };
const unnamed = { title: null, generation: null };
const task = {
  title: null,
  message: "From\n the task",
  generation: null,
  conversationId: "c",
};
const start = { backendId: "cloud", orgId: "o", message: " Please \n help " };

type Case = {
  id?: string;
  fallback?: string;
  conversation?: KnownTitles["conversations"][string];
  task?: KnownTitles["tasks"][string];
  launch?: Partial<ConversationLaunch>;
  title: string;
  pending?: boolean;
};

// A finished or awaited generation goes before a saved title, and a saved title before the message
// of the start. A launch is silent for 8000 ms: started 7999 ms ago it is pending for 1 ms more,
// at 8000 its message shows. A launch for another organisation hides the task it points to, so
// only "New" is left.
test.each<Case>([
  { conversation: saved, title: "Saved" },
  { conversation: { ...saved, generation: done }, title: "Made up" },
  { conversation: { ...saved, generation: soon }, title: "New", pending: true },
  { conversation: { ...saved, generation: late }, title: "Saved" },
  // The id's beginning must not show while a name is being made up.
  { conversation: { ...unnamed, generation: soon }, title: "New", pending: true },
  {
    conversation: { ...saved, generation: soon },
    task: { ...task, generation: done },
    id: "task-t",
    title: "Made up",
  },
  { fallback: "Conversation c", conversation: unnamed, title: "Conversation c" },
  { fallback: "Given", title: "Given" },
  { title: "New" },
  { id: "task-t", task, title: "From the task" },
  { id: "task-t", task, launch: { targetId: "task-t" }, title: "Please help" },
  { id: "task-t", task, conversation: saved, title: "Saved" },
  { id: "task-t", task, launch: { targetId: "task-t", orgId: "other" }, title: "New" },
  { id: "launch-l", launch: { startedAt: NOW - 7999 }, title: "New", pending: true },
  { id: "launch-l", launch: { startedAt: NOW - 7999, error: "No" }, title: "Please help" },
  { id: "launch-l", launch: { startedAt: NOW - 8000 }, title: "Please help" },
])("$id of $conversation, $task and $launch is called $title", (one) => {
  const { id = "c", fallback, conversation, launch, title, pending = false } = one;
  // Starting at 0 puts the grace period long past, unless a case sets its own time.
  const launches = launch ? [{ ...start, id: "launch-l", startedAt: 0, ...launch }] : [];
  const resolve = createTitleResolver(
    { conversations: { c: conversation }, tasks: { t: one.task } },
    launches as ConversationLaunch[],
    { backend: { id: "cloud", name: "", host: "", apiKey: "", kind: "cloud" }, orgId: "o" },
    NOW,
    "New",
  );
  expect(resolve(id, fallback)).toEqual({ title, pending });
});

test("of two copies the newer one names the conversation, unless it has no name", () => {
  const copy = (title: string) => ({ id: "abcdefgh", title, title_generation: null }) as never;
  expect(readKnownTitle([copy("New"), copy("Old")]).title).toBe("New");
  // The first five characters of the id make a default title, which says no more than the id, so
  // the older copy's name is taken.
  expect(readKnownTitle([copy("Conversation abcde"), copy("Old")]).title).toBe("Old");
});

test("titles are looked at again when the next one has been waited for long enough", () => {
  const conversations = { a: { ...saved, generation: soon }, b: { ...saved, generation: late } };
  const launch = { startedAt: NOW - 6000 } as ConversationLaunch;
  expect(findNextTitleDeadline({ conversations, tasks: {} }, [], NOW)).toBe(NOW + 5000);
  // The launch is silent until NOW - 6000 + 8000 = NOW + 2000, which comes before the generation's
  // NOW + 5000.
  expect(findNextTitleDeadline({ conversations, tasks: {} }, [launch], NOW)).toBe(NOW + 2000);
  // A deadline equal to now is over, as it is for the resolver; otherwise the same moment would be
  // returned again and again.
  expect(findNextTitleDeadline({ conversations, tasks: {} }, [], NOW + 5000)).toBe(null);
});
