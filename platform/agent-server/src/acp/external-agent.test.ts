/*
 * Tries out conversations with an external agent against a test server, with a scripted agent in
 * place of a real one. The text of a message is the script: lines such as "run:", "write:" and
 * "play:" tell the agent what to do, and other text is echoed as "You said: ...". Most tests save
 * a profile with startAgent, which starts the conversation and follows its events, then compare
 * the recorded events, files and processes with what the script should have caused. Commands and
 * files use the folder "work" in the server's directory.
 */
import { cp, readFile } from "node:fs/promises";
import { join } from "node:path";
import {
  ACPClient,
  AgentProfilesClient,
  SettingsClient,
  type ConversationEvent,
  type StartConversationRequest,
} from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { messageText } from "../agent/message-text.ts";
import { eventually, openTestServer } from "../open-test-server.ts";

const program = join(import.meta.dirname, "rehearsal-agent.ts");
/**
 * The loader is resolved to a full address here, since the agent runs in another folder, from
 * which the bare name "tsx" might not be found.
 */
const rehearsal = [process.execPath, "--import", import.meta.resolve("tsx"), program];

type Server = Awaited<ReturnType<typeof openTestServer>>;

/** A conversation with an agent of that command line, and what happens in it. */
async function startAgent(
  server: Server,
  acp_command: string[],
  request: Partial<StartConversationRequest> = {},
  wishes: { acp_model?: string; acp_effort?: string } = {},
) {
  const profiles = new AgentProfilesClient({ host: server.host, apiKey: "the key" });
  // launchOf puts these behind the command, so that a test's own option comes first: `--needs-key
  // --memory <directory>/agent`.
  const acp_args = ["--memory", join(server.directory, "agent")];
  const draft = {
    agent_kind: "acp",
    acp_server: "custom",
    acp_command,
    acp_args,
    ...wishes,
  } as const;
  await profiles.saveAgentProfile("external", draft);
  // Saving goes by name, but a conversation is started with the profile's id, so it is read back.
  const { profile } = await profiles.getAgentProfile("external");
  const { id } = await server.start({ agent_profile_id: profile.id, ...request });
  return { id, ...(await follow(server, id)) };
}

async function follow(server: Server, id: string) {
  const watched = await server.watch(id);
  // A function rather than a list, so that each call sees the events that have come since.
  const events = () => watched.durable().map(({ event }) => event);
  // Counts the calls of `say` alone. After a message through `server.say`, or an answer or
  // interruption that brings another status, the count no longer fits and `say` would wait in
  // vain.
  let runs = 0;
  return {
    ...watched,
    events,
    /** Says something, and waits for the end of the run. Gives the status that it had then. */
    say: async (text: string): Promise<unknown> => {
      runs += 1;
      await server.say(id, text);
      return eventually(() => {
        const ends = events().flatMap((event) =>
          "value" in event && event.value !== "running" ? [event.value] : [],
        );
        // The second `say` needs exactly two statuses other than "running", so the end of the
        // first run can't be taken for that of the second.
        expect(ends).toHaveLength(runs);
        return ends.at(-1);
      });
    },
  };
}

/**
 * A call is recorded anew whenever its status changes, so one call can give several entries here.
 */
const calls = (events: ConversationEvent[]) =>
  events.flatMap((event) => (event.kind === "ACPToolCallEvent" ? [event] : []));
/**
 * Events of the agent without message text are dropped, so the list holds just what it said.
 */
const answers = (events: ConversationEvent[]) =>
  events
    .filter(({ source }) => source === "agent")
    .map(messageText)
    .filter(Boolean);
/**
 * Signal 0 does nothing to the process, but throws when there is none. The number may come
 * straight from a file, as `Number` ignores the line break at its end.
 */
const isAlive = (pid: string) => {
  try {
    return process.kill(Number(pid), 0);
  } catch {
    return false;
  }
};

test("an agent's words, calls and plan are told as they come, and its session goes on", async () => {
  const server = await openTestServer();
  const { id, say, events, frames } = await startAgent(server, rehearsal);
  expect(await say("Hello")).toBe("finished");
  const answer = events().find((event) => messageText(event) === "You said: Hello");
  expect(answer).toMatchObject({ llm_message: { reasoning_content: "They have said something." } });
  // The pieces carry the id of the event that is recorded in the end, which ties them to this one
  // answer.
  const streamed = frames.flatMap((frame) =>
    frame.type === "delta" && frame.item_id === answer?.id && frame.kind === "text"
      ? [frame.content]
      : [],
  );
  expect(streamed).toEqual(["You ", "said: ", "Hello"]);

  // Three orders in one message: write "new" to a.txt, show the file, and tell a plan.
  expect(await say("write: a.txt\nnew\nend\nrun: cat a.txt\nplay: plan")).toBe("finished");
  const diff = { type: "diff", path: join(server.directory, "work/a.txt"), new_text: "new" };
  expect(calls(events()).map(({ title, status }) => `${title} ${status}`)).toEqual([
    "Write a.txt pending",
    "Write a.txt in_progress",
    "Write a.txt completed",
    "cat a.txt pending",
    "cat a.txt in_progress",
    "cat a.txt completed",
  ]);
  // With three entries for each call, index 2 is the finished write and index 5 the finished
  // `cat`.
  expect(calls(events())[2]?.content).toEqual([diff]);
  expect(calls(events())[5]?.content).toMatchObject([{ content: { text: "new" } }]);
  // The run's closing status is the last event, so the plan stands just before it.
  expect(events().at(-2)).toMatchObject({
    observation: { task_list: [{ status: "done" }, { status: "done" }] },
  });
  // The cost is the sum of both turns so far.
  expect((await server.client.getConversation(id)).stats?.usage_to_metrics.agent).toMatchObject({
    accumulated_cost: 0.02,
    accumulated_token_usage: { per_turn_token: 2400 },
  });

  // A copy of the conversation has another session, which has to be told how it began.
  const answerId = answer?.id ?? "";
  // The copy ends with the answer to "Hello", before anything was written.
  const copy = await server.client.forkConversation(id, { from_event_id: answerId });
  const copied = await follow(server, copy.id);
  await server.say(copy.id, "play: recall");
  await eventually(() => {
    // The agent lists what its session has heard, parted by " / ". The earlier talk reaches the
    // new session as a retold beginning, and `[^]*` also passes over its line breaks.
    expect(answers(copied.events()).at(-1)).toMatch(
      /^I have heard: This conversation began earlier[^]*You said: Hello[^]* \/ play: recall$/,
    );
  });

  // What lies on the disk now is what a killed server would leave.
  const directory = `${server.directory}-copy`;
  await cp(server.directory, directory, { recursive: true });
  const next = await openTestServer({ directory });
  const later = await follow(next, id);
  // The reopened conversation has to show its old end before it is spoken to.
  await later.reaches("finished");
  await next.say(id, "play: recall");
  await eventually(() => {
    // Here "Hello" and the order to write are entries of their own, as the agent first heard them:
    // it is the old session that goes on.
    expect(answers(later.events()).at(-1)).toMatch(/Hello \/ write: a.txt[^]*\/ play: recall$/);
  });
});

test("in a conversation that asks, every call waits for the user", async () => {
  const server = await openTestServer();
  const { id, say, events } = await startAgent(server, rehearsal, {
    confirmation_policy: { kind: "AlwaysConfirm" },
  });
  const file = join(server.directory, "work/a.txt");
  // Waiting for the user is a status other than "running", so `say` returns although the turn
  // isn't over.
  expect(await say("write: a.txt\nnew\nend\nrun: echo more >> a.txt")).toBe(
    "waiting_for_confirmation",
  );
  expect(calls(events()).at(-1)).toMatchObject({
    status: "pending",
    content: [{ new_text: "new" }],
  });
  // The diff is already on show, but nothing has been written yet.
  await expect(readFile(file)).rejects.toThrow("ENOENT");
  await server.client.respondToConfirmation(id, { accept: true });
  await eventually(() => {
    expect(calls(events()).at(-1)).toMatchObject({
      title: "echo more >> a.txt",
      status: "pending",
    });
  });
  // The call may be seen as pending before the server can take an answer to it, so the answer is
  // tried until it is accepted.
  await eventually(() => server.client.respondToConfirmation(id, { accept: false }));
  await eventually(() => expect(events().at(-1)).toMatchObject({ value: "idle" }));
  // The first call was accepted and has written "new"; the rejected one has added nothing.
  expect(await readFile(file, "utf8")).toBe("new");
  expect(calls(events()).at(-1)).toMatchObject({
    status: "failed",
    raw_output: "The user has rejected the action.",
  });

  await server.say(id, "run: echo once more >> a.txt");
  await eventually(() =>
    expect(events().at(-1)).toMatchObject({ value: "waiting_for_confirmation" }),
  );
  // Interrupting while a question is open must not let its command run either.
  await server.client.interruptConversation(id);
  await eventually(() => expect(events().at(-1)).toMatchObject({ value: "paused" }));
  expect(await readFile(file, "utf8")).toBe("new");
});

test("an agent that the user wants to be asked by from now on asks, and has no key to answer", async () => {
  const server = await openTestServer();
  const { id, say, events } = await startAgent(server, rehearsal);
  const VELQUIN_AUTOMATION_API_KEY = { kind: "StaticSecret", value: "the-key" } as const;
  await server.client.updateSecrets(id, { secrets: { VELQUIN_AUTOMATION_API_KEY } });
  // The shell gives the length of the value, which tells whether it is there without printing it.
  const order = "run: echo ${#VELQUIN_AUTOMATION_API_KEY}";
  const output = () => JSON.stringify(calls(events()).at(-1)?.content);
  await say(order);
  // "the-key" has 7 characters. The doubled backslash is there because the content is compared as
  // JSON.
  expect(output()).toContain('"7\\n"');

  const settings = new SettingsClient({ host: server.host, apiKey: "the key" });
  await settings.updateSettings({ conversation_settings_diff: { confirmation_mode: true } });
  await server.client.interruptConversation(id);
  await server.say(id, order);
  const isAsked = () =>
    expect(events().at(-1)).toMatchObject({ value: "waiting_for_confirmation" });
  await eventually(isAsked);
  // The command is allowed to run, and the length of 0 shows that the variable is now empty or
  // unset.
  await server.client.respondToConfirmation(id, { accept: true });
  await eventually(() => expect(output()).toContain('"0\\n"'));
});

test("a stop ends the turn, also of an agent that doesn't listen, and the next one goes on", async () => {
  const server = await openTestServer();
  const { id, events } = await startAgent(server, rehearsal);
  // The file may not exist yet, or be empty still, so it is read until a whole line with a number
  // is there.
  const readPid = (name = "pid") =>
    eventually(async () => {
      const pid = await readFile(join(server.directory, "work", name), "utf8");
      expect(pid).toMatch(/^\d+\n$/);
      return pid;
    });
  // `$$` is the shell's own process; further down, `$PPID` is the one that started the shell.
  await server.say(id, "run: echo $$ > pid; sleep 60");
  const command = await readPid();
  await server.client.interruptConversation(id);
  // Checked without waiting: when the interruption returns, the pause is recorded and the command
  // is gone.
  expect(events().at(-1)).toMatchObject({ value: "paused" });
  expect(calls(events()).at(-1)).toMatchObject({ status: "failed" });
  expect(isAlive(command)).toBe(false);

  await server.say(id, "run: echo $PPID > pid\nplay: hang");
  // The file still holds the number from the first command. The last call was "failed" until now,
  // so "completed" means that the new number is written.
  await eventually(() => expect(calls(events()).at(-1)).toMatchObject({ status: "completed" }));
  const pids = [await readPid(), await readPid("hanging")];
  expect(pids.map(isAlive)).toEqual([true, true]);
  await server.client.interruptConversation(id);
  // The system may take a moment to clear away what has lost its parent.
  await eventually(() => expect(pids.map(isAlive)).toEqual([false, false]));

  // The agent was ended by the last stop. Its recall of both earlier orders shows that the new
  // process goes on with the old session.
  await server.say(id, "play: recall\nrun: echo $PPID > pid\nplay: wait");
  await eventually(() => expect(answers(events()).at(-1)).toMatch(/sleep 60[^]*play: hang/));
  await eventually(() => expect(calls(events()).at(-1)).toMatchObject({ status: "completed" }));
  const last = await readPid();
  expect(isAlive(last)).toBe(true);
  // Deleting also waits for the agent's end, so its process is gone at once.
  await server.client.deleteConversation(id);
  expect(isAlive(last)).toBe(false);
});

test("the budget of a run is for all of its turns", async () => {
  const server = await openTestServer();
  // Two turns cost 0.02 in the first test. At 0.01 for a turn, the first stays below 0.015 and the
  // second passes it.
  const { id, events, frames, reaches } = await startAgent(server, rehearsal, {
    max_budget_per_run: 0.015,
  });
  await server.say(id, "say slowly: One two three");
  // The second message must come while the first is being answered, so that both turns belong to
  // one run.
  await eventually(() => expect(frames.some(({ type }) => type === "delta")).toBe(true));
  await server.say(id, "And four");
  await reaches("error");
  expect(events()).toContainEqual(expect.objectContaining({ code: "MaxBudgetReached" }));
  // The turn that goes over the budget still keeps its answer.
  expect(answers(events())).toEqual(["One two three", "You said: And four"]);
});

test("an agent is asked aside, and judges how far a goal is reached", async () => {
  const server = await openTestServer();
  const { id, say, events } = await startAgent(server, rehearsal);
  await say("Hello");
  const { response } = await server.client.askAgent(id, "Where are we?");
  // The agent echoes what it was asked, which shows that the earlier talk is sent along with the
  // question.
  expect(response).toMatch(/You said: Hello[^]*The question: Where are we\?$/);
  await server.client.startGoal(id, { objective: "run: echo done" });
  await eventually(() => {
    expect(events().at(-2)).toMatchObject({ value: { status: "complete", iteration: 1 } });
  });
  // Neither the question aside nor the judgement has left a message in the conversation.
  expect(answers(events())).toEqual(["You said: Hello"]);
});

test("an agent gets the model, the effort and the MCP servers of its profile", async () => {
  const server = await openTestServer();
  const settings = new SettingsClient({ host: server.host, apiKey: "the key" });
  const tools = { transport: "stdio", command: "tools", env: { TOKEN: "a-token" } };
  await settings.updateSettings({ agent_settings_diff: { mcp_config: { tools } } });
  const { id, say, events } = await startAgent(
    server,
    rehearsal,
    {},
    {
      acp_model: "thorough",
      acp_effort: "high",
    },
  );
  await say("play: servers");
  // The agent gets the variables as a list of names and values, and an empty list where the
  // settings name no arguments.
  const given = { command: "tools", args: [], env: [{ name: "TOKEN", value: "a-token" }] };
  expect(JSON.parse(answers(events())[0] ?? "")).toEqual([{ name: "tools", ...given }]);
  const body = JSON.stringify({ mcp_servers: { more: tools } });
  // A server that is added in the middle of a conversation is there in the next turn, after the
  // one from the settings.
  await server.ask("POST", `/api/conversations/${id}/mcp`, { body });
  await say("play: servers");
  expect(JSON.parse(answers(events())[1] ?? "")).toEqual([
    { name: "tools", ...given },
    { name: "more", ...given },
  ]);
  expect(await server.client.getConversation(id)).toMatchObject({
    current_model_name: "Thorough",
    current_effort: "high",
  });
  // This model offers no efforts, so the "high" of the one before has nothing to apply to.
  await server.client.switchAcpModel(id, "quick");
  await say("Hello");
  expect(await server.client.getConversation(id)).toMatchObject({
    current_model_name: "Quick",
    available_efforts: [],
  });
});

test("an agent that connects to servers itself gets the user's tokens, and he hears of lost ones", async () => {
  const server = await openTestServer();
  const settings = new SettingsClient({ host: server.host, apiKey: "the key" });
  const signedIn = (state: object) => ({
    transport: "http" as const,
    url: "http://127.0.0.1:1/mcp",
    auth: { strategy: "oauth2" as const, state: { tokens: { access_token: "a-token" }, ...state } },
  });
  // Its token ran out long ago, and the issuer's address is one where no answer is to be expected,
  // so renewing it fails.
  const overdue = {
    id: "1",
    tokens: { access_token: "a-token", refresh_token: "another" },
    expiresAt: 0,
    client: { client_id: "1" },
    issuer: "http://127.0.0.1:1",
  };
  const mcp_config = { web: signedIn({}), lost: signedIn({ sign_in: JSON.stringify(overdue) }) };
  await settings.updateSettings({ agent_settings_diff: { mcp_config } });
  const { say, events } = await startAgent(server, rehearsal);
  await say("play: servers");
  // Just one entry: "lost" isn't handed to the agent. The token of "web" is hidden in the recorded
  // answer.
  expect(JSON.parse(answers(events())[0] ?? "")).toEqual([
    expect.objectContaining({
      name: "web",
      headers: [{ name: "Authorization", value: "[secret hidden]" }],
    }),
  ]);
  expect(events()).toContainEqual(
    expect.objectContaining({ error: expect.stringMatching(/"lost" can't be used.*renewed now/) }),
  );
});

test("an agent that never stops talking is stopped, and one that dies leaves nothing behind", async () => {
  const server = await openTestServer();
  const { say, events } = await startAgent(server, rehearsal);
  expect(await say("play: chatter")).toBe("error");
  expect(events().at(-2)).toMatchObject({ detail: expect.stringMatching(/more than an answer/) });
  expect(answers(events())).toEqual([]);

  // `setsid` takes the process out of the command's group, and `exec` lets `sleep` keep the number
  // that was written. Without the redirection it would hold the command's output open.
  const daemon = "(setsid sh -c 'echo $$ > daemon; exec sleep 600' > /dev/null 2>&1 &)";
  // The short sleep leaves time for the number to be written before the agent dies.
  expect(await say(`run: ${daemon}; sleep 0.3\nplay: die`)).toBe("error");
  const pid = await readFile(join(server.directory, "work/daemon"), "utf8");
  await eventually(() => expect(isAlive(pid)).toBe(false));
});

test("the user is told why an agent doesn't work, and the next message tries again", async () => {
  const server = await openTestServer();
  const missing = await startAgent(server, ["no-such-agent", "--acp"]);
  expect(await missing.say("Hello")).toBe("error");
  expect(missing.events().at(-2)).toMatchObject({
    code: "ACPSpawnError",
    detail: expect.stringContaining('There is no program "no-such-agent" here.'),
  });

  // This agent does start, but wants a key, so the failure has another code than that of a missing
  // program.
  const { id, say, events } = await startAgent(server, [...rehearsal, "--needs-key"]);
  expect(await say("Hello")).toBe("error");
  expect(events().at(-2)).toMatchObject({ code: "ACPAuthRequired" });
  const value = "a-very-secret-key";
  await server.client.updateSecrets(id, {
    secrets: { REHEARSAL_API_KEY: { kind: "StaticSecret", value } },
  });
  expect(await say("And now?")).toBe("finished");
  expect(answers(events())).toEqual([expect.stringContaining("You said: ")]);

  // The key goes to the error output on purpose: what the agent prints before its end becomes part
  // of the failure's detail.
  expect(await say("run: echo $REHEARSAL_API_KEY >&2; false\nplay: die")).toBe("error");
  expect(JSON.stringify(events())).not.toContain(value);
  expect(events().at(-2)).toMatchObject({
    code: "ACPPromptError",
    detail: expect.stringMatching(/ended with exit code 3.*Something broke in me\./),
  });
  expect(await say("Hello again")).toBe("finished");
});

test("an agent is asked for its models, and for how hard each can think", async () => {
  const server = await openTestServer();
  const acp = new ACPClient({ host: server.host, apiKey: "the key" });
  const discover = (acp_command: string[]) =>
    acp.discoverModels({
      agent_settings: { agent_kind: "acp", acp_server: "custom", acp_command },
    });
  // "custom" is no known agent, so the efforts are found without a named option. "quick" has none
  // and is missing from `efforts_by_model`.
  expect(await discover(rehearsal)).toEqual({
    available_models: [
      { model_id: "quick", name: "Quick" },
      { model_id: "thorough", name: "Thorough" },
    ],
    efforts_by_model: {
      thorough: [
        { value: "low", name: "Low" },
        { value: "high", name: "High" },
      ],
    },
    current_model_id: "quick",
    current_effort: null,
  });
  expect(await discover([...rehearsal, "--needs-key"])).toMatchObject({
    error: { code: "ACPAuthRequired" },
  });
});
