// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { openTestConversation, readTurn } from "./open-test-conversation.ts";
import {
  answerAskUser,
  condenseConversation,
  getRuntimeConversation,
  sendMessage,
} from "./running-conversation.ts";

/**
 * The command prints 42, a number that the message itself doesn't contain. Finding it in the
 * events thus proves that the command ran, and not merely that the message arrived.
 */
const message = {
  role: "user" as const,
  content: [{ type: "text" as const, text: "run: echo $((40 + 2))" }],
};

// Options are counted from zero, so index 1 picks "two". Sending doesn't wait for the agent's turn
// to end, which is why the events are read repeatedly, for up to ten seconds, before the
// conversation is condensed.
test("the user answers a question, and tells the agent more", async () => {
  const { id } = await openTestConversation({ initialUserMsg: "ask: Which? | one | two" });
  const question = (await readTurn(id)).find(({ kind }) => kind === "ActionEvent");
  const answer = await answerAskUser(id, question?.id ?? "", { optionIndex: 1 });
  expect(answer).toMatchObject({ kind: "AskUserAnswerEvent", option_label: "two" });

  expect(await sendMessage(id, message)).toBe(message);
  await vi.waitFor(async () => {
    expect(JSON.stringify(await readTurn(id))).toContain('"text":"42\\n"');
  }, 10_000);
  await condenseConversation(id);
  expect(await getRuntimeConversation(id)).toMatchObject({ id, status: "finished" });
});

test("nothing is sent to a sandbox that is still starting", async () => {
  const { planAnswer, getRequests } = await openTestCloud();
  const starting = { id: "a", conversation_url: null, session_api_key: null };
  await planAnswer("GET", "/api/v1/app-conversations", 200, [starting]);
  // An address without a session key, which isn't enough to reach a sandbox.
  const known = { conversationUrl: "http://127.0.0.1:1/api/conversations/a" };
  const stillStarting = "Conversation sandbox is still starting.";
  await expect(sendMessage("a", message, known)).rejects.toThrow(stillStarting);
  await expect(answerAskUser("a", "1", { text: "two" }, known)).rejects.toThrow(stillStarting);
  await expect(condenseConversation("a")).rejects.toThrow("requires a conversation URL");
  // The single request is the lookup made by sendMessage. The other two calls refuse on the
  // strength of their arguments, before they ask anyone.
  expect(await getRequests()).toHaveLength(1);
});
