// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { mergeStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import {
  openTestConversation,
  readTurn,
} from "#/api/conversation-service/open-test-conversation.ts";
import { batchGetAppConversations } from "#/api/conversation-service/read-conversations.ts";
import { getCloudStartKey } from "./child-conversation-params.ts";
import { dispatchClientToolCall } from "./dispatch-client-tool-call.ts";
import { launchCloudChildConversation } from "./launch-cloud-child-conversation.ts";
import { createIsolated } from "./launch-local-child-conversation.ts";

// The conversation's first message carries the tool call, and the launch runs from dispatch to the
// message that reports back to the parent.
test("a child starts beside its parent, once, and the parent's agent hears of it", async () => {
  const action = { target: "local", task: "Count the files", title: "Counting" };
  const { id: parentId, received } = await openTestConversation({
    agentProfileKind: "velquin",
    initialUserMsg: `call: launch_child_conversation ${JSON.stringify(action)}`,
  });
  const context = { conversationId: parentId, queryClient: new QueryClient() };
  for (const event of await readTurn(parentId)) {
    // Dispatching one event twice stands for two windows that show it, or a reload that brings it
    // again. The single report expected below shows that the second dispatch is dropped.
    dispatchClientToolCall(event, context);
    dispatchClientToolCall(event, context);
  }

  const getReports = () => received.filter(({ line }) => line.endsWith(`${parentId}/events`));
  // Dispatching returns before the launch has finished, so the report has to be waited for.
  await vi.waitFor(() => expect(getReports()).not.toEqual([]));
  const reports = getReports();
  expect(reports).toHaveLength(1);
  // The text is a prefix, one space and JSON. The first group takes everything up to and including
  // that space, the second the rest, which must parse.
  const [, prefix, json] =
    /^(\S+ )(.*)$/.exec(JSON.parse(reports[0]?.body ?? "").content[0].text) ?? [];
  expect(prefix).toBe("[child-conversation] ");
  const result = JSON.parse(json ?? "");
  // The call asks for no isolation, yet the note about a scratch directory comes back: the parent
  // has no stored repository, so a worktree isn't even tried.
  expect(result).toMatchObject({
    status: "launched",
    target: "local",
    url: `${window.location.origin}/conversations/${result.conversation_id}`,
    isolation: "shared",
    isolation_note: expect.stringContaining("scratch directory"),
    parent_link: true,
  });
  const [parent, child] = await batchGetAppConversations([parentId, result.conversation_id]);
  expect(child).toMatchObject({ title: "Counting", workspace: parent?.workspace });
  expect(parent?.sub_conversation_ids).toEqual([child?.id]);
});

test("without a worktree a child shares the parent's directory", async () => {
  // The status marks an answer from the server, which is what lets createIsolated try again with
  // the shared directory.
  const refusal = Object.assign(new Error("no commits"), { status: 500 });
  const create = async (isolation: string) => {
    if (isolation === "worktree") throw refusal;
    return isolation;
  };
  expect(await createIsolated(create, "worktree", true)).toEqual({
    child: "shared",
    isolation: "shared",
    isolationNote: expect.stringContaining("failed (no commits)."),
  });
  // The worktree is refused first and the shared directory after it. The caller gets the first
  // error, "no commits", and not "full".
  const refuse = vi
    .fn<() => Promise<string>>()
    .mockRejectedValueOnce(refusal)
    .mockRejectedValue(new Error("full"));
  await expect(createIsolated(refuse, "worktree", true)).rejects.toThrow("no commits");
  // An error without a status leaves open whether a child was started, so a second attempt could
  // start another.
  const lose = vi.fn<() => Promise<string>>().mockRejectedValue(new TypeError("Failed to fetch"));
  await expect(createIsolated(lose, "worktree", true)).rejects.toThrow("fetch");
  expect(lose).toHaveBeenCalledOnce();
});

test("a child in the cloud takes the parent's repository unless it names one", async () => {
  const cloud = await openTestCloud();
  await cloud.setStartPlan({ outcome: "READY", step_ms: 5 });
  mergeStoredConversationMetadata("parent", { selected_repository: "a/b", git_provider: "github" });
  const params = {
    target: "cloud",
    task: "Count",
    title: null,
    repository: null,
    branch: null,
    isolation: "worktree",
  } as const;
  const call = { parentId: "parent", toolCallId: "1" };
  // The last argument polls every 5 ms in place of the usual 3000.
  const launched = await launchCloudChildConversation(params, call, 5);
  expect(launched).toMatchObject({ status: "launched", backend: "Cloud", parent_link: false });
  // An error result has no conversation_id, so the check narrows the union before the id is read.
  expect(launched).toHaveProperty(
    "url",
    `${cloud.backend.host}/tavrel/conversations/${"conversation_id" in launched && launched.conversation_id}`,
  );

  // As after a reload in the middle.
  expect(await launchCloudChildConversation(params, call, 5)).toEqual(launched);
  // The key is there but holds no task id, as when a page was closed between sending the start and
  // hearing its answer.
  const unanswered = { ...call, toolCallId: "unanswered" };
  localStorage.setItem(getCloudStartKey(unanswered), "");
  expect(await launchCloudChildConversation(params, unanswered, 5)).toMatchObject({
    status: "error",
    guidance: expect.stringContaining("It may be running all the same."),
  });

  await cloud.setStartPlan({ outcome: "ERROR", step_ms: 5, detail: "no room" });
  expect(
    await launchCloudChildConversation(
      { ...params, repository: "c/d" },
      { ...call, toolCallId: "2" },
      5,
    ),
  ).toMatchObject({ status: "error", error: "no room" });
  // Four launches lead to two POSTs: the repeated call resumes its task, and the unanswered one
  // isn't sent again. The child that names "c/d" also loses the parent's "github".
  const starts = (await cloud.getRequests()).filter(({ method }) => method === "POST");
  expect(starts.map(({ body }) => body)).toMatchObject([
    { selected_repository: "a/b", git_provider: "github" },
    { selected_repository: "c/d", git_provider: null },
  ]);
});
