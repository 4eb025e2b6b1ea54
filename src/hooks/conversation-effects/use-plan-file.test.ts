// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import {
  openTestConversation,
  readTurn,
} from "#/api/conversation-service/open-test-conversation.ts";
import { batchGetAppConversations } from "#/api/conversation-service/read-conversations.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { usePlanFile } from "./use-plan-file.ts";

const getPlan = () => useConversationStore.getState().planContent;

// Uses a real test conversation whose agent writes the plan, so that reads can be counted as
// requests the server received.
test("while old notes of the plan come in, only the last one is read", async () => {
  const { id, received } = await openTestConversation({
    initialUserMsg: "write: .agents_tmp/PLAN.md\n1. Think\nend",
  });
  await readTurn(id);
  const [conversation] = await batchGetAppConversations([id]);
  const path = `${conversation?.workspace.working_dir}/.agents_tmp/PLAN.md`;

  const queryClient = new QueryClient();
  // The hook's callback reads this variable anew, so a changed option takes effect at the next
  // rerender.
  let options = {
    conversationId: "c1",
    scope: "s",
    subConversationIds: [id],
    isLoadingHistory: true,
  };
  const { result, rerender } = renderTestHook(() => usePlanFile(options), queryClient);
  const getReads = () => received.filter(({ line }) => line.includes("PLAN.md"));
  // Both calls come while history loads. The second replaces the first, so only its path is read
  // once loading ends.
  result.current.readPlan(`${path}.old/PLAN.md`, id);
  result.current.readPlan(path, id);
  expect(getReads()).toHaveLength(0);
  options = { ...options, isLoadingHistory: false };
  rerender();
  await vi.waitFor(() => expect(getPlan()).toContain("1. Think"));
  expect(getReads()).toHaveLength(1);

  // What was asked for in one conversation must not show in the next.
  result.current.readPlan(path, id);
  // The read above is already under way when the conversation changes, so its result must be
  // dropped.
  options = { ...options, conversationId: "c2", subConversationIds: [] };
  rerender();
  // Waits until the read is over; otherwise the empty plan below could merely mean that the answer
  // is still to come.
  await vi.waitFor(() => expect(queryClient.isMutating()).toBe(0));
  expect(getReads()).toHaveLength(2);
  expect(getPlan()).toBeNull();
});
