/*
 * Feeds hand-written server answers to the two readers of conversations, without any server. The
 * first test covers a search page, where unreadable entries are dropped and broken ones are merged
 * in; the second covers a single conversation, where odd fields are replaced by defaults.
 */
import { expect, test } from "vitest";
import { requireDirectConversationInfo } from "./direct-conversation-info.ts";
import { readConversationSearchPage } from "./read-conversations.ts";

const connection = { host: "http://a" };

// Of the items, "1" and "4" remain: a blank id, a number as id and null can't be read, and "3" is
// a planner. Of the broken ones just the first "5" is added, since "1" is listed already, "6" has
// an unknown reason and "7" is a planner.
test("an entry that can't be read doesn't hide the others", () => {
  const planner = { plannerparent: "1" };
  const page = readConversationSearchPage(
    {
      items: [
        { id: "1", updated_at: "2026-01-03T00:00:00Z" },
        { id: " " },
        { id: 2 },
        null,
        { id: "3", tags: planner },
        { id: "4", updatedAt: "2026-01-01T00:00:00Z" },
      ],
      broken_items: [
        { id: "5", reason: "state", updated_at: "2026-01-02T00:00:00Z" },
        { id: "5", reason: "metadata" },
        { id: "1", reason: "state" },
        { id: "6", reason: "other" },
        { id: "7", reason: "state", tags: planner },
      ],
      next_page_id: 8,
    },
    connection,
  );
  // Sorted by the time of the update: January 3, 2 and 1.
  expect(page.items.map(({ id }) => id)).toEqual(["1", "5", "4"]);
  expect(page.items[1]).toMatchObject({
    broken_reason: "state",
    conversation_url: null,
    session_api_key: null,
    execution_status: null,
    llm_model: null,
  });
  // The page id was the number 8, and anything but a string counts as no further page.
  expect(page.next_page_id).toBeNull();
  // A bare array is accepted as a page, too.
  expect(readConversationSearchPage([{ id: "1" }], connection).items).toMatchObject([{ id: "1" }]);
  for (const answer of [null, {}, { items: {} }]) {
    expect(() => readConversationSearchPage(answer, connection)).toThrow(
      "this UI does not understand",
    );
  }
});

// The id is trimmed, and the empty created_at becomes the epoch although createdAt holds a date.
// The text "true" isn't the boolean, so can_resume is false. A tag that isn't a string and a model
// without an id are dropped.
test("of a conversation only the id is needed", () => {
  const launched_agent_profile = { agent_profile_id: "a", revision: 1 };
  const title_generation = { status: "pending", deadline_at: "2026-01-01T00:00:00Z" };
  expect(
    requireDirectConversationInfo({
      id: " 1 ",
      created_at: "",
      createdAt: "2026-01-01T00:00:00Z",
      title_generation,
      runtime_info: { runtime_status: "missing", can_resume: "true" },
      metrics: { accumulated_token_usage: { prompt_tokens: 5 } },
      tags: { a: "1", b: 2 },
      launched_agent_profile,
      available_models: [{ model_id: "m" }, { name: "nameless" }],
    }),
  ).toMatchObject({
    id: "1",
    created_at: "1970-01-01T00:00:00.000Z",
    title_generation,
    runtime_info: { can_resume: false },
    metrics: { accumulated_cost: null, accumulated_token_usage: { prompt_tokens: 5 } },
    tags: { a: "1" },
    launched_agent_profile: { ...launched_agent_profile, secret_refs: null },
    available_models: [{ model_id: "m", name: null }],
  });
});
