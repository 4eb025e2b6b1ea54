// @vitest-environment jsdom
import { expect, test } from "vitest";
import {
  getStoredConversationMetadata,
  mergeStoredConversationMetadata,
} from "#/api/conversation-metadata-store.ts";
import { deleteConversation } from "./delete-conversation.ts";
import { forkConversation, getEventParentId } from "./fork-conversation.ts";
import { openTestConversation, readTurn } from "./open-test-conversation.ts";
import { createLocalPlanningConversation } from "./planning-conversations.ts";
import { batchGetAppConversations } from "./read-conversations.ts";

// Forks at the second event, deletes the fork, and checks that the source and its planner are
// still there.
test("a fork can be deleted without harm to its source", async () => {
  const { id } = await openTestConversation({ initialUserMsg: "Hello" });
  // The planner is what a careless copy of the metadata would hand to the fork, to be deleted
  // along with it.
  const planner = await createLocalPlanningConversation(id);
  mergeStoredConversationMetadata(id, { active_profile: "fast" });

  const [first, second] = await readTurn(id);
  expect(await getEventParentId(id, second?.id ?? "")).toBe(first?.id);
  // The first event has no parent, which must come out as undefined and not as an error.
  expect(await getEventParentId(id, first?.id ?? "")).toBeUndefined();
  const fork = await forkConversation(id, second?.id ?? "", "Another way");
  expect(fork).toMatchObject({ title: "Another way", leaf_event_id: second?.id });
  // The rest of the metadata does come along, here the active profile.
  expect(getStoredConversationMetadata(fork.id)).toMatchObject({ active_profile: "fast" });

  await deleteConversation(fork.id);
  expect(getStoredConversationMetadata(fork.id)).toBeNull();
  // The null in the middle also shows that the batch answers in the order asked.
  expect(await batchGetAppConversations([planner.id, fork.id, id])).toMatchObject([
    { id: planner.id },
    null,
    { id },
  ]);
});
