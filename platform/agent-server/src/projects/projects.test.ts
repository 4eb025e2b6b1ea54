/*
 * Runs test servers and talks to them through HTTP clients, to check what projects do with
 * conversations, artifacts, memory and the user's limits. Each test opens a server of its own and
 * makes a project on it; agents then work in the background, so their results are polled with
 * `eventually` or awaited through `watch`. What the model says comes either from a script chosen
 * by the last user message, or from the message itself, which spells out tool calls with `call:`
 * and commands with `run:`. Two tests copy a server's directory and open a second server on the
 * copy, to see what outlasts a crash.
 */
import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { cp, mkdir, readdir, readFile, rm, symlink, writeFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { ProjectsClient, SettingsClient } from "@velquin/agent-server-client";
import { expect, onTestFinished, test } from "vitest";
import {
  openTestEndpoint,
  refused,
  streamed,
  type TestReply,
  toolCall,
} from "../models/open-test-endpoint.ts";
import { messageText } from "../agent/message-text.ts";
import { eventually, openTestServer } from "../open-test-server.ts";

const rules = { confirmation_policy: { kind: "NeverConfirm" }, max_iterations: 20 } as const;
const coordinator = { working_dir: "work", title: "Release", ...rules };

/**
 * Without options the server begins afresh; with `directory` it takes up the state that lies
 * there, which is how the crash tests start a second server beside the first.
 */
async function open(options: Parameters<typeof openTestServer>[0] = {}) {
  const server = await openTestServer(options);
  const client = { host: server.host, apiKey: "the key" };
  return { ...server, projects: new ProjectsClient(client), settings: new SettingsClient(client) };
}

/**
 * Three tool calls for one and the same reply, told apart by `index`. The task text, such as
 * "Task: Write", is also the key under which SCRIPT holds that worker's answers, so the two must
 * be changed together.
 */
const startAll = ["Ask", "Fail", "Write"].map((title, index) => ({
  index,
  id: title,
  function: {
    name: "start_conversation",
    arguments: JSON.stringify({ title, task: `Task: ${title}` }),
  },
}));

/** What the model says to each message of a conversation: one answer after the other. */
const SCRIPT: Record<string, TestReply[]> = {
  "Release it": [streamed([{ tool_calls: startAll }]), streamed([{ content: "They work on it." }])],
  "Task: Ask": [
    streamed([toolCall("ask_user", { question: "Which day?", options: [] })]),
    streamed([{ content: "I wait." }]),
  ],
  "[Answer to your question": [streamed([{ content: "Friday it is." }])],
  "Task: Fail": [refused(400, "This model is broken.")],
  "Task: Write": [
    streamed([toolCall("terminal", { command: "echo new > notes.md" })]),
    streamed([toolCall("save_project_file", { path: "notes.md" })]),
    streamed([toolCall("save_project_file", { path: "../.velquin/settings.json" })]),
    // Over a file that is there.
    streamed([toolCall("terminal", { command: "echo old > copy.md" })]),
    streamed([toolCall("copy_project_file", { name: "notes.md", path: "copy.md" })]),
    streamed([
      toolCall("project_memory", { command: "add", name: "MEMORY.md", text: "Be brief." }),
    ]),
    streamed([toolCall("report_pull_request", { url: "https://github.com/acme/app/pull/7" })]),
    streamed([{ content: "The notes are written." }]),
  ],
};

/** A model that answers each of several conversations according to the script, for all agents. */
async function openScriptedModel(server: Awaited<ReturnType<typeof open>>, script = SCRIPT) {
  // Works out its answer from the request alone, because several agents ask at the same time and
  // their order isn't fixed. `endpoint` is assigned further down, which is fine since this runs
  // only once a request has come in.
  const reply: TestReply = (response) => {
    const messages = endpoint.requests.at(-1)?.messages ?? [];
    const asked = messages.findLastIndex(({ role }) => role === "user");
    const text = String(messages[asked]?.content);
    // Counts the assistant's messages since the last user message. With two of them after "Task:
    // Write", `step` is 2 and the third answer follows, the attempt to save
    // "../.velquin/settings.json". A new user message starts again at 0.
    const step = messages.slice(asked).filter(({ role }) => role === "assistant").length;
    // The first key found anywhere in the text wins, so a message that holds two keys gets the
    // answers of the one that the script lists first.
    const [, answers] = Object.entries(script).find(([start]) => text.includes(start)) ?? [];
    // An unknown message, or a step past the end of its list, gets plain words without a tool
    // call, so that the agent has nothing more to carry out.
    (answers?.[step] ?? streamed([{ content: "Noted." }]))(response);
  };
  const endpoint = await openTestEndpoint(...Array.from({ length: 200 }, () => reply));
  onTestFinished(endpoint.close);
  await server.profiles.saveProfile("scripted", {
    llm: { model: "test", base_url: endpoint.access.baseUrl, stream: true },
    include_secrets: true,
  });
  await server.profiles.activateProfile("scripted");
  return endpoint;
}

test("a coordinator has others work, and the board tells who needs the user, also after a crash", async () => {
  const server = await open();
  const model = await openScriptedModel(server);
  const project = await server.projects.createProject({ name: "0.2", coordinator });
  const lead = project.coordinator_conversation_id ?? "";
  await server.say(lead, "Release it");

  // Keyed by title, so titles must differ within the project. `updated_at` is blanked because this
  // result is later compared between two servers, and the time of a change isn't what that
  // comparison is about.
  const board = async ({ projects } = server) => {
    const { conversations } = await projects.listConversations(project.id);
    return Object.fromEntries(
      conversations.map(({ title, ...member }) => [title, { ...member, updated_at: "" }]),
    );
  };
  // The three workers end in three different ways: one waits for an answer, one has its model
  // refuse with a 400, and one finishes. The pull request's owner, repo and number are taken from
  // the reported URL, here "acme", "app" and 7.
  await eventually(async () => {
    expect(await board()).toMatchObject({
      Ask: { attention: "asking", ask: "Which day?", turn: "asking", parent_conversation_id: lead },
      Fail: { attention: "needs_you", execution_status: "error" },
      Write: { attention: "idle", pull_requests: [{ owner: "acme", repo: "app", number: 7 }] },
    });
  });
  // What lies on the disk now is what a killed server would leave.
  const directory = `${server.directory}-copy`;
  // The first server keeps running and isn't closed before the copy, since an orderly shutdown
  // might write things that a killed process could not.
  await cp(server.directory, directory, { recursive: true, preserveTimestamps: true });
  const second = await open({ directory });
  expect(await board(second)).toEqual(await board());
  // Of the two saves only notes.md has become an artifact; the path that leads out of the working
  // directory has left none. The size 4 is "new" and its line break.
  const [file, ...others] = await second.projects.listArtifacts(project.id);
  expect(file).toMatchObject({ name: "notes.md", size: 4, source: "agent" });
  expect(others).toEqual([]);
  expect(await second.projects.readArtifactText(project.id, "notes.md")).toBe("new\n");
  expect(await second.projects.readMemory(project.id, "MEMORY.md")).toMatchObject({
    content: "Be brief.",
  });

  const { Ask, Write } = await board();
  const { workspace } = await server.client.getConversation(Write?.conversation_id ?? "");
  // The worker had written "old" to copy.md itself, so "new" shows that copying an artifact into
  // the workspace replaces a file that is already there.
  expect(await readFile(join(workspace.working_dir, "copy.md"), "utf8")).toBe("new\n");

  const asking = Ask?.conversation_id ?? "";
  const { durable } = await server.watch(asking);
  // Watching delivers the events with some delay, so the question is looked up only after some
  // have arrived. Its event id is needed to say which question the answer belongs to.
  await eventually(() => expect(durable().length).toBeGreaterThan(0));
  const question = durable().find(({ event }) => "action" in event && "question" in event.action);
  await server.client.answerAskUser(asking, question?.event.id ?? "", { text: "Friday" });
  await eventually(async () => {
    expect((await board()).Ask).toMatchObject({ attention: "idle", ask: null });
    // Takes the last message of each request so far, not just of the newest, because the workers
    // report at different times. Words that one worker's model spoke, or the error it ran into,
    // can stand there only if they were passed on to another conversation.
    const told = JSON.stringify(model.requests.map(({ messages }) => messages.at(-1)?.content));
    for (const words of ["Friday it is.", "This model is broken.", "The notes are written."]) {
      expect(told).toContain(words);
    }
  });
});

test("what is settled comes back with the next message, and a deleted project leaves its conversations", async () => {
  const { projects, settings, client, say, directory, ...server } = await open();
  const project = await projects.createProject({ name: "0.2", coordinator });
  const lead = project.coordinator_conversation_id ?? "";
  // No scripted model is set here: the line names the tool and its arguments, and the
  // coordinator's agent carries it out.
  await say(lead, 'call: start_conversation {"title":"One","task":"Hello"}');
  const member = async () => (await projects.listConversations(project.id)).conversations[0];
  await eventually(async () => expect(await member()).toMatchObject({ turn: "finished" }));
  const { conversation_id: id = "", updated_at } = (await member()) ?? {};

  // A younger conversation is needed for the check of the search below. It comes first there only
  // as long as settling the older one doesn't count as a change to it, which is also why
  // `updated_at` must stay the same.
  await server.start({ autotitle: false });
  await projects.setConversationResolved(project.id, id, true);
  expect(await member()).toMatchObject({ attention: "resolved", resolved: "user", updated_at });
  expect((await client.searchConversations({ limit: 1 })).items[0]).not.toMatchObject({ id });
  await projects.setConversationResolved(project.id, id, false);
  expect(await member()).toMatchObject({ attention: "idle", resolved: null, updated_at });
  await projects.setConversationResolved(project.id, id, true);
  // A message takes back the user's "resolved" without a further call. The long sleep keeps the
  // agent at work until the end of the test, where the project is deleted under it.
  await say(id, "run: sleep 60");
  await eventually(async () => expect(await member()).toMatchObject({ attention: "working" }));
  // The coordinator belongs to the project but isn't one of the conversations that can be settled,
  // so its id is answered like a stranger's.
  await expect(projects.setConversationResolved(project.id, lead, true)).rejects.toMatchObject({
    status: 404,
    response: { detail: "Conversation not in project" },
  });

  // Turning the feature off hides projects without deleting them: after it is on again, the same
  // project takes an upload.
  await settings.updateExperimentalFeature("projects", false);
  const off = { status: 404, response: { detail: "Projects are turned off" } };
  await expect(projects.listProjects()).rejects.toMatchObject(off);
  await settings.updateExperimentalFeature("projects", true);

  // Gives the project a file on the disk, so that the listing after the deletion proves that its
  // folder went too and only the common projects.json is left.
  await projects.uploadArtifact(project.id, new File(["one"], "one.txt"));
  await projects.deleteProject(project.id);
  const gone = { status: 404, response: { detail: "Project not found" } };
  await expect(projects.getProject(project.id)).rejects.toMatchObject(gone);
  expect(await readdir(join(directory, ".velquin", "agent_projects"))).toEqual(["projects.json"]);
  expect((await client.getConversation(id)).tags).not.toHaveProperty("project");
  // Its agent, which is still at work, can no longer do anything for the project.
  await client.interruptConversation(id);
  // The interrupt comes first so that the agent is free to take the next message. The call must
  // then fail for want of the tool itself, not because of its arguments, which would be fine in a
  // project.
  const { durable } = await server.watch(id);
  await say(id, 'call: project_memory {"command":"write","name":"a.md","text":"a"}');
  await eventually(() => {
    const error = 'There is no tool "project_memory".';
    expect(durable().map(({ event }) => event)).toContainEqual(expect.objectContaining({ error }));
  });
});

test("no secret of the user's gets into the names that a project keeps", async () => {
  const { projects, settings, say } = await open();
  await settings.upsertSecret({ name: "TOKEN", value: "hunter2-hunter2" });
  const project = await projects.createProject({ name: "0.2", coordinator });
  // The secret's value is the file name, not the content. It has to be replaced before the name is
  // kept, because names are shown in lists: "hunter2-hunter2.md" becomes "[secret hidden].md".
  await say(
    project.coordinator_conversation_id ?? "",
    `call: project_memory ${JSON.stringify({ command: "write", name: "hunter2-hunter2.md", text: "a" })}`,
  );
  await eventually(async () =>
    expect(await projects.listMemory(project.id)).toMatchObject([{ name: "[secret hidden].md" }]),
  );
});

test("nobody in a project may do more than its coordinator, or wakes whom the user has stopped", async () => {
  const { projects, say, client, ...server } = await open();
  const { id, coordinator_conversation_id: lead } = await projects.createProject({
    name: "0.2",
    coordinator: { ...coordinator, confirmation_policy: { kind: "AlwaysConfirm" } },
  });
  const { durable, reaches } = await server.watch(lead ?? "");
  await mkdir(join(server.directory, "work"), { recursive: true });
  // Looks like a folder inside the working directory but leads to the root of the disk. A check of
  // the path's text alone would let it pass.
  await symlink("/", join(server.directory, "work", "link"));
  const start = (path: string) =>
    `call: start_conversation ${JSON.stringify({ title: "One", task: "run: echo", path })}`;
  await say(lead ?? "", [start("link"), start("part")].join("\n"));
  // Both calls come in one message, and the policy asks before each. The events add up, so waiting
  // for a count of 2 makes sure that the second confirmation answers the second question and not
  // the first one again.
  for (const count of [1, 2]) {
    await eventually(() => {
      const states = durable().filter(
        ({ event }) => "value" in event && event.value === "waiting_for_confirmation",
      );
      expect(states).toHaveLength(count);
    });
    await client.respondToConfirmation(lead ?? "", { accept: true });
  }
  await reaches("finished");
  const board = () => projects.listConversations(id);
  const asking = { attention: "needs_you", execution_status: "waiting_for_confirmation" };
  // The list must have exactly one entry: the start in "link" was confirmed but came to nothing,
  // and the one in "part" waits for the user before a mere `echo`, so it has taken over the
  // coordinator's strict policy.
  await eventually(async () => expect((await board()).conversations).toMatchObject([asking]));

  // Stops the coordinator before its worker is allowed to finish. The worker's update is still
  // written into the coordinator's conversation, but `relay` sends it with `run` false to a paused
  // one, so the status at the end must still be "paused".
  await client.interruptConversation(lead ?? "");
  const [member] = (await board()).conversations;
  await client.respondToConfirmation(member?.conversation_id ?? "", { accept: true });
  await eventually(() => {
    expect(messageText(durable().at(-1)?.event)).toMatch(/^\[Update from \[One\]\(conversation:/);
  });
  expect((await board()).coordinator).toMatchObject({ execution_status: "paused" });
});

test("who is stopped while it has a worktree made for another one starts nobody", async () => {
  const { projects, say, client, directory } = await open();
  const { id, coordinator_conversation_id: lead } = await projects.createProject({
    name: "0.2",
    coordinator,
  });
  // Name and email are passed along with each command, so that the commit works on a machine where
  // git has not been set up.
  const git = (...args: string[]) =>
    execFileSync("git", ["-c", "user.name=Test", "-c", "user.email=test@example.com", ...args], {
      cwd: join(directory, "work"),
    });
  git("init", "--quiet");
  // A worktree needs a commit to start from, and an empty one is enough.
  git("commit", "--quiet", "--allow-empty", "-m", "First");
  // It is asked for the news first, and takes its time.
  const remote = createServer((_, response) => {
    // The half second before the 404 holds the tool up in the middle of its work, which leaves
    // time for the interrupt to arrive while the worktree is still being made.
    setTimeout(() => response.writeHead(404).end(), 500);
  }).listen(0, "127.0.0.1");
  onTestFinished(() => void remote.close());
  await once(remote, "listening");
  const { port } = remote.address() as AddressInfo;
  git("remote", "add", "origin", `http://127.0.0.1:${port}/`);

  // Listens before the message is sent, as `once` would miss a request that came earlier. When it
  // resolves, the tool call is known to be under way.
  const isAsked = once(remote, "request");
  await say(
    lead ?? "",
    'call: start_conversation {"title":"One","task":"run: echo","worktree":true}',
  );
  await isAsked;
  await client.interruptConversation(lead ?? "");
  expect((await projects.listConversations(id)).conversations).toEqual([]);
});

test("no agent lets another one go on that has used up the user's budget", async () => {
  const server = await open();
  const { projects, settings, say } = server;
  // Set before the project is made, so that the conversations start with this limit. The worker's
  // nine thoughts are there to use it up; its run ends with an error and not with closing words.
  await settings.updateSettings({ conversation_settings_diff: { max_budget_per_run: 0.05 } });
  const model = await openScriptedModel(server, {
    "Release it": [
      streamed([toolCall("start_conversation", { title: "Think", task: "Task: Think" })]),
    ],
    "Task: Think": Array.from({ length: 9 }, (_, index) =>
      streamed([toolCall("think", { thought: `Thought ${index}` })]),
    ),
    "[Update from": [
      (response) => {
        // Finds the worker's id in the link that `relay` puts in the first line of an update, such
        // as "[Update from [Think](conversation:…)]". The script can't hold the id because it is
        // made only during the test. `heard` is defined further down but first called when a
        // request arrives.
        const [, worker] = /conversation:(\w+)/.exec(heard()) ?? [];
        const order = { conversation_id: worker, text: "Go on." };
        streamed([toolCall("message_conversation", order)])(response);
      },
    ],
  });
  const { id, coordinator_conversation_id: lead } = await projects.createProject({
    name: "0.2",
    coordinator,
  });
  const heard = () => JSON.stringify(model.requests.at(-1)?.messages.at(-1));
  await say(lead ?? "", "Release it");
  // The last message of the newest request is by then the result of the coordinator's order. The
  // refusal must reach the coordinator's model, and the worker must remain in its error state
  // instead of running on.
  await eventually(() => expect(heard()).toContain("once the user lets it go on"));
  const [member] = (await projects.listConversations(id)).conversations;
  expect(member).toMatchObject({ execution_status: "error" });
});

test("a new file stays when the one that it replaces can't be deleted", async () => {
  const { projects, directory } = await open();
  const { id } = await projects.createProject({ name: "0.2" });
  const upload = (text: string) => projects.uploadArtifact(id, new File([text], "a.txt"));
  await upload("old");
  const folder = join(directory, ".velquin", "agent_projects", id);
  // The folder holds a single entry at this point, the stored form of the first upload, whatever
  // name it has on the disk.
  const [old = ""] = await readdir(folder);
  await rm(join(folder, old));
  // A folder in the place of the old file makes deleting it as a file fail. The upload must
  // succeed all the same, and reading by name must give the new content, so the new file can't
  // depend on the old one's place being free.
  await mkdir(join(folder, old));
  await upload("new");
  expect(await projects.readArtifactText(id, "a.txt")).toBe("new");
});

test("names lead nowhere but into the project", async () => {
  const { projects, say, ask, directory, ...server } = await open();
  const { id, coordinator_conversation_id: lead } = await projects.createProject({
    name: "0.2",
    coordinator,
  });
  const upload = (name: string) => projects.uploadArtifact(id, new File(["new"], name));
  // These leave no usable name: a step upwards, nothing at all, and a control character. They are
  // refused, while the names below are accepted in some form.
  for (const name of ["..", "", "a\u0007"]) {
    await expect(upload(name)).rejects.toMatchObject({ status: 400 });
  }
  // Only the last part of the path counts, so this becomes the artifact "settings.json" inside the
  // project. The next name holds characters that some file systems don't allow, yet it must come
  // back unchanged; uploaded twice, it is listed once.
  await upload("../../settings.json");
  await upload("CON: größer?.md");
  await upload("CON: größer?.md");
  const files = await projects.listArtifacts(id);
  expect(files.map(({ name }) => name)).toEqual(["settings.json", "CON: größer?.md"]);
  expect(await projects.readArtifactText(id, "CON: größer?.md")).toBe("new");
  // Sent as raw paths, because the slashes have to arrive encoded: as %2F they stay within one
  // segment of the route and become "../../settings.json" only when decoded.
  for (const path of ["artifacts/..%2F..%2Fsettings.json", "memory/..%2F..%2Fsettings.json"]) {
    expect((await ask("GET", `/api/projects/${id}/${path}`)).status).toBe(404);
  }

  const { reaches } = await server.watch(lead ?? "");
  // Three of the four names lead outside, the third although it begins with a folder: "a/../../b"
  // ends one level above the start. Folders as such are allowed, as "kept/a.md" shows.
  const notes = ["../../settings.json", "/etc/hosts", "a/../../b", "kept/a.md"].map(
    (name) => `call: project_memory ${JSON.stringify({ command: "write", name, text: "new" })}`,
  );
  await say(lead ?? "", notes.join("\n"));
  await reaches("finished");
  const memory = await projects.listMemory(id);
  expect(memory.map(({ name }) => name)).toEqual(["kept/a.md"]);
  expect(await projects.readMemory(id, "kept/a.md")).toMatchObject({ content: "new", size: 3 });
  // Looks at the disk itself, since a file left over from the replaced upload wouldn't show up in
  // either list.
  expect(await readdir(join(directory, ".velquin", "agent_projects", id))).toHaveLength(3);
});

test("who had just begun when the server was killed has its task, and the coordinator can have it go on", async () => {
  const { projects, say, directory } = await open();
  const project = await projects.createProject({ name: "0.2", coordinator });
  const lead = project.coordinator_conversation_id ?? "";
  await say(lead, 'call: start_conversation {"title":"One","task":"run: echo done"}');
  const member = async (client = projects) =>
    (await client.listConversations(project.id)).conversations[0];
  await eventually(async () => expect(await member()).toMatchObject({ turn: "finished" }));
  const id = (await member())?.conversation_id ?? "";

  // Back to the moment in which it was made.
  const copy = `${directory}-copy`;
  await cp(directory, copy, { recursive: true, preserveTimestamps: true });
  const folder = join(copy, ".velquin", "conversations", id);
  const record = JSON.parse(await readFile(join(folder, "conversation.json"), "utf8"));
  const events = (await readFile(join(folder, "events.jsonl"), "utf8")).split("\n");
  // The first message event is the worker's task. It moves into the record while the event log is
  // emptied below, which gives the state of a conversation that was written down before its first
  // event was.
  record.firstMessage = JSON.parse(events.find((line) => line.includes('"MessageEvent"')) ?? "");
  record.info.execution_status = "idle";
  await writeFile(join(folder, "conversation.json"), JSON.stringify(record));
  await writeFile(join(folder, "events.jsonl"), "");

  const second = await open({ directory: copy });
  // The second server doesn't run the task on its own: the worker shows as paused, though its task
  // is back among its events. It goes on when the coordinator sends it an order.
  expect(await member(second.projects)).toMatchObject({ execution_status: "paused" });
  const { durable } = await second.watch(id);
  const words = () => durable().map(({ event }) => messageText(event));
  await eventually(() => expect(words().join()).toContain("run: echo done"));
  const order = { conversation_id: id, text: "run: echo again" };
  await second.say(lead, `call: message_conversation ${JSON.stringify(order)}`);
  await eventually(async () => {
    expect(await member(second.projects)).toMatchObject({ turn: "finished" });
  });
});

test("a coordinator reads nothing that the user hasn't named, and no circle of agents goes on for ever", async () => {
  const server = await open();
  const { projects, say, client } = server;
  // Both ids are known only after the conversations exist. That is why the script's answers that
  // use them are functions, which read the variables at the time of the reply and not when the
  // script is built.
  let secret = "";
  let echo = "";
  // Puts `count` orders into a single reply. The 98 used below fall short of 100 by themselves, so
  // the limit is met only if orders add up over several replies.
  const tell = (count: number) => {
    const tool_calls = Array.from({ length: count }, (_, index) => {
      const order = JSON.stringify({ conversation_id: echo, text: `Round ${index}` });
      return {
        index,
        id: `${index}`,
        function: { name: "message_conversation", arguments: order },
      };
    });
    return streamed([{ tool_calls }]);
  };
  const model = await openScriptedModel(server, {
    "Look around": [
      (response) =>
        streamed([toolCall("read_conversation", { conversation_id: secret })])(response),
      streamed([toolCall("start_conversation", { title: "Echo", task: "Say hello" })]),
    ],
    // The two may arrive together, and then only the last one is answered.
    "Go round": [(response) => tell(98)(response)],
    "[Update from": [(response) => tell(98)(response)],
  });
  const { id, coordinator_conversation_id: lead } = await projects.createProject({
    name: "0.2",
    // The other one may answer each order by itself, all in one run.
    coordinator: { ...coordinator, max_iterations: 200 },
  });
  // Started without a parent, so it is outside the project. Its words are searched for at the end
  // in all that the model was sent, which is why the message must not set off a run of its own.
  secret = (await server.start({ autotitle: false })).id;
  const content = [{ type: "text" as const, text: "My private words" }];
  await client.sendEvent(secret, { role: "user", content });
  const heard = () => JSON.stringify(model.requests.map(({ messages }) => messages));
  await say(lead ?? "", "Look around");
  await eventually(async () => {
    const [member] = (await projects.listConversations(id)).conversations;
    expect(member).toMatchObject({ title: "Echo", turn: "finished" });
    // Has to be set before "Go round" is sent, as the orders are addressed to this id.
    echo = member?.conversation_id ?? "";
  });
  expect(heard()).toContain("nor has the user named it");

  await say(lead ?? "", "Go round");
  await eventually(() => expect(heard()).toContain("You have given others 100 orders"));
  // Reaching the limit must bring both conversations to rest, and the list of two shows that the
  // orders have made no further worker.
  await eventually(async () => {
    const { coordinator: leader, conversations } = await projects.listConversations(id);
    expect([leader, ...conversations]).toMatchObject([{ turn: "finished" }, { turn: "finished" }]);
  });
  expect(heard()).not.toContain("My private words");

  // A conversation started under a member joins the member's project by itself. Forking a member
  // is refused as a conflict.
  const { tags } = await server.start({ parent_conversation_id: echo });
  expect(tags).toMatchObject({ project: id });
  await expect(client.forkConversation(echo, { from_event_id: "" })).rejects.toMatchObject({
    status: 409,
  });
});
