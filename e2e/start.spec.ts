/*
 * Follows a first start: the page asks its opening questions, then an agent carries out one
 * command. The conversation is created through the client, but its message is sent from inside the
 * page over a socket. The frames collected there are the evidence that the command succeeded.
 */
import { ConversationClient } from "@velquin/agent-server-client";
import { expect } from "@playwright/test";
import { chooseRehearsingAgent, savePreferences } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("after the start the page answers, and an agent works on a first task", async ({
  page,
  stack,
}) => {
  // The stack is shared within a worker, so earlier answers are set back to null to make the page
  // ask again.
  await savePreferences(stack, { user_consents_to_analytics: null, language: null });
  await page.goto("/");
  await page.getByRole("button", { name: "Confirm preferences" }).click();
  await page.getByRole("button", { name: "Skip for now" }).click();
  await expect(page.getByRole("heading", { level: 1 })).toBeVisible();

  const agentProfileId = await chooseRehearsingAgent(stack);
  const conversations = new ConversationClient({
    host: stack.address,
    apiKey: stack.sessionApiKey,
  });
  // Nobody is there to approve a command, hence NeverConfirm. The task's folder lies in the
  // stack's home and is removed with it.
  const { id } = await conversations.createConversation({
    agent_profile_id: agentProfileId ?? "",
    // The agent may still name the model that an earlier journey has given it.
    agent_launch_additions: { selected_llm_profile_ref: "rehearsal" },
    workspace: { kind: "LocalWorkspace", working_dir: `${stack.home}/task` },
    client_tools: [],
    confirmation_policy: { kind: "NeverConfirm" },
    max_iterations: 10,
    stuck_detection: true,
    autotitle: true,
    worktree: false,
    tags: {},
  });

  // The page's own road: a socket on its origin, the key in the first frame.
  const frames = page.evaluate(
    ([conversationId, key]) =>
      new Promise<string[]>((resolve) => {
        // This function runs in the browser and cannot see the test's variables, so the id and the
        // key are passed in as arguments.
        const received: string[] = [];
        const socket = new WebSocket(`/sockets/session/${conversationId}?after_seq=-1`);
        socket.onopen = () => {
          socket.send(JSON.stringify({ type: "auth", session_api_key: key }));
          const content = [{ type: "text", text: "run: echo it works" }];
          socket.send(JSON.stringify({ role: "user", content, run: true }));
        };
        socket.onmessage = ({ data }: MessageEvent<string>) => {
          received.push(data);
          // The quotes are part of the pattern, so it needs "finished" or "error" as a whole JSON
          // string and not as a word within a sentence.
          if (/"(?:finished|error)"/.test(data)) resolve(received);
        };
        // An early close also resolves, so the check below fails with the frames at hand instead
        // of waiting for a timeout. After a first resolve this does nothing.
        socket.onclose = () => resolve(received);
      }),
    [id, stack.sessionApiKey] as const,
  );
  expect((await frames).join("\n")).toContain('"exit_code":0');
});
