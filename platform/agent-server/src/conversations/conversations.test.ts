/*
 * Plays whole conversations through on real test servers and checks what a client gets to see of
 * them. A test opens a server, starts a conversation and follows it with `watch`: `frames` holds
 * what was sent, `durable()` the stored events, and `reaches` waits for a state. The texts that
 * are sent, such as "run: ..." or "say slowly: ...", decide what the agent does. Several tests
 * also look behind the API, at the work folder, the conversation's files or the processes. To play
 * a restart, they copy the server's folder and open a second server on the copy.
 */
import { cp, mkdtemp, readdir, readFile, rename, stat, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { StartConversationRequest } from "@velquin/agent-server-client";
import { unzipSync } from "fflate";
import { expect, test } from "vitest";
import { messageText } from "../agent/message-text.ts";
import { seedConversations } from "../control/seed-conversations.ts";
import { eventually, openTestServer } from "../open-test-server.ts";

test("does one run at a time, and leaves no message unanswered", async () => {
  const server = await openTestServer();
  const { id } = await server.start();
  const { durable, reaches } = await server.watch(id);
  // The command sleeps so that the next message comes in while the run is still going. The title
  // expected below ends before the blank line, so the note about added files must not get into it.
  await server.say(id, "run: sleep 0.3\n\nNEW FILES ADDED: notes.txt");
  await server.say(id, "Are you there?");
  await reaches("finished");
  // A second run would add another "running" here. With one run for both messages the list is
  // exactly "running", "finished".
  const states = durable().flatMap(({ event }) => ("value" in event ? [event.value] : []));
  expect(states).toEqual(["running", "finished"]);
  const words = durable().map(({ event }) => messageText(event));
  expect(words).toContainEqual(expect.stringContaining("You said: Are you there?"));
  // The title may come later than the end of the run, so it is polled for.
  await eventually(async () => {
    expect((await server.client.getConversation(id)).title).toBe("run: sleep 0.3");
  });
});

test("an interrupted run leaves no process behind", async () => {
  const server = await openTestServer();
  const { id } = await server.start();
  const { reaches } = await server.watch(id);
  // The shell writes down its own process id before it sleeps, so the test knows which process has
  // to be gone after the interrupt.
  await server.say(id, "run: echo $$ > pid; sleep 60");
  const file = join(server.directory, "work", "pid");
  // The line break in the pattern makes sure that the number has been written to its end.
  await eventually(async () => expect(await readFile(file, "utf8")).toMatch(/\d\n/));
  await server.client.interruptConversation(id);
  await reaches("paused");
  const pid = Number(await readFile(file, "utf8"));
  // Signal 0 does nothing to a process but check that it exists. ESRCH means that there is none
  // with this id.
  expect(() => process.kill(pid, 0)).toThrow("ESRCH");
});

test("of a stopped answer stays what could be read of it, and resuming gives the whole", async () => {
  const server = await openTestServer();
  const { id } = await server.start();
  const { durable, frames, reaches } = await server.watch(id);
  await server.say(id, "say slowly: one two three four five six seven eight");
  // Two pieces have been shown by now, so the interrupt hits an answer that is partly written.
  await eventually(() => expect(frames.filter(({ type }) => type === "delta")).toHaveLength(2));
  await server.client.interruptConversation(id);
  await reaches("paused");
  const answers = () =>
    durable()
      .filter(({ event }) => event.kind === "MessageEvent" && event.source === "agent")
      .map(({ event }) => messageText(event));
  // A third piece may still slip out before the interrupt takes hold, so both "one two " and "one
  // two three " are right. The rest of the sentence must not be stored.
  expect(answers()).toEqual([expect.stringMatching(/^one two( three)? $/)]);

  await server.client.runConversation(id);
  await reaches("finished");
  // The fragment stays in the history as the first answer. Resuming doesn't append to it but
  // writes a new message from the beginning, hence `slice(1)`.
  expect(answers().slice(1)).toEqual(["one two three four five six seven eight"]);
});

test("an agent that has done its work can be stopped, and has no more to do afterwards", async () => {
  const server = await openTestServer();
  const { id } = await server.start();
  const { durable, reaches } = await server.watch(id);
  await server.say(id, "Hello");
  await reaches("finished");
  await server.client.interruptConversation(id);
  await reaches("paused");
  // Marks the end of the history so far; what resuming adds is looked at from here on.
  const count = durable().length;
  await server.client.runConversation(id);
  // The history already holds a "finished" from the first run. It has to be the last event again,
  // after the "paused".
  await eventually(() => expect(durable().at(-1)?.event).toMatchObject({ value: "finished" }));
  const kinds = new Set(
    durable()
      .slice(count)
      .map(({ event }) => event.kind),
  );
  // Only changes of the state may have been added. A message or an action here would mean that the
  // agent had been set to work again without anything to answer.
  expect([...kinds]).toEqual(["ConversationStateUpdateEvent"]);
});

test("a conversation that its server has left in the middle can go on", async () => {
  const first = await openTestServer();
  const { id } = await first.start();
  const before = await first.watch(id);
  await first.say(id, "run: sleep 60");
  // With the action as the last event, the command has begun and has no result yet. That is the
  // state in which the folder is copied.
  await eventually(() => expect(before.durable().at(-1)?.event.kind).toBe("ActionEvent"));
  // What lies on the disk now is what a killed server would leave.
  const directory = `${first.directory}-copy`;
  await cp(first.directory, directory, { recursive: true });
  // Its history can be read all the same.
  const settings = join(directory, ".velquin", "settings.json");
  // Settings that can't be parsed must not keep anybody from reading the conversation. They are
  // mended further down, before the agent has to work again.
  await writeFile(settings, '{"half');

  const second = await openTestServer({ directory });
  // The second server has no run of this conversation, so it must not report it as running.
  expect(await second.client.getConversation(id)).toMatchObject({ execution_status: "paused" });
  const { durable, reaches } = await second.watch(id);
  await reaches("paused");
  // What was stored before must come back unchanged and in the same order; anything that the
  // second server adds goes behind it.
  expect(durable().slice(0, before.durable().length)).toEqual(before.durable());
  // The copied history ended with an action. It has been given an observation although nobody has
  // told the second server to go on, so no action is left without a result.
  expect(durable().some(({ event }) => event.kind === "ObservationEvent")).toBe(true);
  await cp(join(first.directory, ".velquin", "settings.json"), settings);
  await second.say(id, "Go on");
  await reaches("finished");
});

test("a start that is sent again begins no second conversation, and has an interrupted one go on", async () => {
  const first = await openTestServer();
  // The fixed id is what lets the server recognise the start when it comes again. The message
  // holds two commands, and the pause in the first leaves time to copy the folder between them.
  const request: Partial<StartConversationRequest> = {
    conversation_id: "5f0f3a58-5d35-4f5c-9d6e-0c4f2b1a7e11",
    initial_message: {
      role: "user",
      content: [{ type: "text", text: "run: echo once >> log; sleep 1\nrun: echo then >> log" }],
      run: true,
    },
  };
  // Both starts are under way at once, so the second can't rely on the first being done. Two
  // conversations, or a message taken twice, would put more than one "once" into the log.
  const [{ id }] = await Promise.all([first.start(request), first.start(request)]);
  expect(id).toBe(request.conversation_id);
  const log = (directory: string) => readFile(join(directory, "work", "log"), "utf8");
  await eventually(async () => expect(await log(first.directory)).toBe("once\n"));
  const directory = `${first.directory}-copy`;
  await cp(first.directory, directory, { recursive: true });

  const second = await openTestServer({ directory });
  const { reaches } = await second.watch(id);
  await reaches("paused");
  // The same request finds a paused conversation this time and has it go on, without running the
  // interrupted command again.
  await second.start(request);
  await reaches("finished");
  // For a finished conversation the request changes nothing. The log checked below gets "once"
  // from the first server, and one "then" from each of the two: the first was never stopped, and
  // the copied conversation still works in the first server's folder. A third "then" would come
  // from this start.
  await second.start(request);
  expect(await second.client.getConversation(id)).toMatchObject({ execution_status: "finished" });
  // It works where it has worked before.
  await eventually(async () => expect(await log(first.directory)).toMatch(/^once\n(then\n){2}$/));
});

test("the agent of an automation tells how it has ended", async () => {
  const server = await openTestServer();
  // This tag is what makes it the conversation of an automation, which shows in the prompt checked
  // below.
  const { id } = await server.start({ tags: { automationid: "1" } });
  const { durable, reaches } = await server.watch(id);
  await server.say(id, 'call: finish {"status":"failed","message":"The tests are red."}');
  await reaches("finished");
  // The first stored event carries the prompt, which has to tell the agent that no user is
  // watching.
  const [prompt] = durable();
  expect(JSON.stringify(prompt)).toContain("nobody follows it");
  expect(durable()).toContainEqual(
    expect.objectContaining({
      event: expect.objectContaining({
        action: { kind: "FinishAction", status: "failed", message: "The tests are red." },
      }),
    }),
  );
});

test("waits for the user's decision, and for answers to questions", async () => {
  const server = await openTestServer();
  const { id } = await server.start();
  const { durable, reaches } = await server.watch(id);
  // Nothing waits for a decision yet, so there is nothing to accept, and the server answers with a
  // conflict.
  const early = server.client.respondToConfirmation(id, { accept: true });
  await expect(early).rejects.toMatchObject({ status: 409 });
  await server.say(id, "play: confirm");
  await reaches("waiting_for_confirmation");
  await server.client.respondToConfirmation(id, { accept: false });
  // After a refusal the conversation comes to rest as "idle" and not as "finished"; the refusal
  // itself is kept as an event.
  await eventually(() => {
    expect(durable().at(-1)?.event).toMatchObject({ key: "execution_status", value: "idle" });
  });
  expect(durable().some(({ event }) => event.kind === "UserRejectObservation")).toBe(true);

  await server.say(id, "play: ask");
  await reaches("finished");
  // The id of the event that asks is also the id under which the question is answered.
  const question = durable().find(({ event }) => "action" in event && "question" in event.action);
  const askId = question?.event.id ?? "";
  const answer = await server.client.answerAskUser(id, askId, { optionIndex: 1 });
  expect(answer).toMatchObject({ ask_id: askId, option_label: "Red", text: null });
  // A question takes one answer. A second one is refused even if it comes as free text instead of
  // an option.
  const again = server.client.answerAskUser(id, askId, { text: "Green" });
  await expect(again).rejects.toMatchObject({ status: 409 });
  // The answer also reaches the agent, as a message that names the question. The `s` flag lets the
  // dot match line breaks between the two.
  await eventually(() => {
    const words = durable().map(({ event }) => messageText(event));
    expect(words).toContainEqual(expect.stringMatching(/^\[Answer to your question .*Red$/s));
  });
});

test("a full disk ends the run, and no more than that", async () => {
  const server = await openTestServer();
  const { id } = await server.start({ autotitle: false });
  const { frames, durable, reaches } = await server.watch(id);
  await server.say(id, "run: sleep 0.5");
  // The file has to be swapped while the command sleeps, so that the next event to be stored is
  // the one that fails.
  await eventually(() => expect(durable().at(-1)?.event.kind).toBe("ActionEvent"));
  const file = join(server.directory, ".velquin", "conversations", id, "events.jsonl");
  // On Linux, every write to /dev/full fails for want of space. The link puts it in the place of
  // the log, while the real history waits under another name.
  await rename(file, `${file}.kept`);
  await symlink("/dev/full", file);

  await eventually(() => {
    expect(frames).toContainEqual(
      expect.objectContaining({
        type: "error",
        detail: expect.stringMatching(/^The disk is full/),
      }),
    );
  });
  // The state "error" can't be stored either, so it is sent as a transient frame, after the error
  // that explains it.
  expect(frames.at(-1)).toMatchObject({ type: "transient", event: { value: "error" } });
  expect((await server.client.getConversation(id)).execution_status).toBe("error");
  // Stopping has to work without any room on the disk. A new message is refused with 507 instead
  // of being accepted and lost.
  await server.client.interruptConversation(id);
  await expect(server.say(id, "Hello?")).rejects.toMatchObject({ status: 507 });

  // Renaming replaces the link itself, not what it points to, so the log is back with all that it
  // held before.
  await rename(`${file}.kept`, file);
  await server.say(id, "Go on");
  await reaches("finished");
  const lines = (await readFile(file, "utf8")).trim().split("\n");
  // The file and the watcher must agree event for event: nothing that failed to be stored was
  // shown as durable, and the failed writes left no broken line.
  expect(lines.map((line) => JSON.parse(line))).toEqual(durable().map(({ event }) => event));
});

test("a deleted conversation takes along what earlier runs have left in the background", async () => {
  const server = await openTestServer();
  const { id } = await server.start();
  const { durable, reaches } = await server.watch(id);
  // `&` lets the command end at once while the sleep goes on, and `$!` is the process id of that
  // sleep.
  await server.say(id, "run: sleep 60 & echo $!");
  await reaches("finished");
  const result = durable().find(({ event }) => event.kind === "ObservationEvent")?.event;
  // If the result holds no number, `pid` is undefined and `isThere` throws, so the check before
  // the deletion fails rather than passing by accident.
  const [, pid] = /"text":"(\d+)/.exec(JSON.stringify(result)) ?? [];
  const isThere = () => process.kill(Number(pid), 0);
  // Another run, or a stop of it, is no reason to end it.
  await server.say(id, "Thanks");
  await server.client.interruptConversation(id);
  expect(isThere()).toBe(true);
  await server.client.deleteConversation(id);
  await eventually(() => expect(isThere).toThrow("ESRCH"));
});

test("what happens in a conversation brings it to the top, and no other change does", async () => {
  const server = await openTestServer();
  const { client } = server;
  const first = await server.start({ tags: { origin: "test" } });
  const second = await server.start();
  await client.updateConversation(first.id, { title: "Renamed" });
  // The new tags take the place of the old ones as a whole: "origin" is gone afterwards.
  await client.updateConversation(first.id, { tags: { pinned: "true" } });
  expect(await client.getConversation(first.id)).toMatchObject({
    title: "Renamed",
    tags: { pinned: "true" },
  });
  const refused = client.updateConversation(first.id, { tags: { "not-a-key": "" } });
  await expect(refused).rejects.toMatchObject({ status: 422 });

  const search = () => client.searchConversations({ limit: 1 });
  const { updated_at } = first;
  // Neither the new title nor the new tags have moved the time since the start.
  expect(await client.getConversation(first.id)).toMatchObject({ updated_at });
  // With one conversation to a page, the one started last comes first, and the page id is the id
  // of the conversation that the next page begins with. The message to the first one turns the two
  // around.
  expect(await search()).toMatchObject({ items: [{ id: second.id }], next_page_id: first.id });
  await server.say(first.id, "Hello");
  expect(await search()).toMatchObject({ items: [{ id: first.id }], next_page_id: second.id });
  // The answer keeps the order of the request, with a gap for an unknown id, and finds an id in
  // capitals too.
  const all = await client.getConversations([second.id, "unknown", first.id.toUpperCase()]);
  expect(all.map((info) => info?.id)).toEqual([second.id, undefined, first.id]);
});

test("refuses a start with what it doesn't have", async () => {
  const server = await openTestServer();
  // Each entry holds the part of the request that is refused, the status and a piece of the
  // reason. 501 stands for what this server can't do at all, 422 for a value that it doesn't
  // accept.
  const wishes: [Partial<StartConversationRequest>, number, string][] = [
    [{ conversation_runtime: "docker" }, 501, "no containers"],
    [
      { workspace: { kind: "DockerExecutionWorkspace", working_dir: "/workspace" } },
      501,
      "no containers",
    ],
    [{ plugins: [{ source: "ext::touch /tmp/x" }] }, 422, "has to be"],
  ];
  for (const [wish, status, reason] of wishes) {
    const refusal = { status, response: { detail: expect.stringContaining(reason) } };
    await expect(server.start(wish)).rejects.toMatchObject(refusal);
  }
  // A refused start must not leave a conversation behind in the list.
  expect(await server.client.searchConversations({ limit: 1 })).toMatchObject({ items: [] });
});

test("keeps to itself what a conversation is to its project", async () => {
  const directory = await mkdtemp(join(tmpdir(), "server-"));
  // The conversations are put on the disk before the server opens the folder, since a project
  // can't be set through the API.
  seedConversations(join(directory, ".velquin", "conversations"), join(directory, "project"));
  const { client } = await openTestServer({ directory });
  expect((await client.getConversation("1")).tags).toEqual({ project: "vault", work: "" });
  // One wish leaves the project out, the other tries to change it and to add "resolved". Both have
  // to end the same: the project stays, "pinned" is taken over, and "resolved" is dropped without
  // an error.
  const wishes: Record<string, string>[] = [{}, { project: "other", resolved: "user" }];
  for (const wish of wishes) {
    await client.updateConversation("1", { tags: { ...wish, pinned: "true" } });
    const { tags: now } = await client.getConversation("1");
    expect(now).toEqual({ pinned: "true", project: "vault" });
  }

  const other = await openTestServer();
  // At a start, too, the project is left out silently while the other tag is kept.
  const { tags } = await other.start({ tags: { project: "vault", origin: "test" } });
  expect(tags).toMatchObject({ origin: "test" });
  expect(tags).not.toHaveProperty("project");
});

test("tells of a question until it is answered, also after a restart", async () => {
  const server = await openTestServer();
  const { id } = await server.start();
  // Asks the first server unless it is given another, so that the tags can be compared after the
  // restart.
  const tagsOf = async ({ client } = server) => (await client.getConversation(id)).tags;
  const { durable, reaches } = await server.watch(id);
  await server.say(id, "ask: Which colour? | Red | Blue");
  await reaches("finished");
  await server.client.updateConversation(id, { tags: { team: "web" } });
  // The update named only "team", yet "ask" is still there: replacing the tags doesn't remove an
  // open question. Its text is what stood before the first bar.
  expect(await tagsOf()).toEqual({ team: "web", ask: "Which colour?" });
  const directory = `${server.directory}-copy`;
  await cp(server.directory, directory, { recursive: true });
  expect(await tagsOf(await openTestServer({ directory }))).toEqual(await tagsOf());

  const question = durable().find(({ event }) => event.kind === "ActionEvent")?.event.id ?? "";
  await server.client.answerAskUser(id, question, { optionIndex: 1 });
  // The answer takes away "ask" and leaves the user's own tag alone.
  expect(await tagsOf()).toEqual({ team: "web" });
});

test("shows each conversation once to who pages on while others work with them", async () => {
  const server = await openTestServer();
  const { client } = server;
  const ids: string[] = [];
  // Each new id goes to the front, so `ids` has the order of the list, newest first.
  for (let count = 0; count < 7; count++) ids.unshift((await server.start()).id);
  const [, second = "", third = "", fourth = "", fifth = ""] = ids;
  const search = async (page_id?: string | null) => {
    const page = await client.searchConversations({ limit: 2, ...(page_id && { page_id }) });
    return { ids: page.items.map(({ id }) => id), next: page.next_page_id };
  };

  const first = await search();
  const say = (id: string) =>
    client.sendEvent(id, { role: "user", content: [{ type: "text", text: "Hello" }] });
  // The next page begins with it.
  await say(third);
  // Both jump to the top of the list, though whoever is paging hasn't seen them yet. The second,
  // which has been shown already, disappears.
  await say(fifth);
  await client.deleteConversation(second);
  // The next page still begins with the third, at its old place, and goes on with the fourth.
  const next = await search(first.next);
  // This is the fifth, which the last page was to begin with. Even without it, paging has to go on
  // behind the place where it stood.
  await client.deleteConversation(next.next ?? "");
  const last = await search(next.next);
  // Pages of two show 0 and 1, then 2 and 3, then 5 and 6. Number 4 was deleted before its turn,
  // and nothing comes twice.
  expect([first.ids, next.ids, last.ids]).toEqual([ids.slice(0, 2), [third, fourth], ids.slice(5)]);
  expect(last.next).toBeNull();
  // A search from the top shows the new order: the third has moved up by its message, and the
  // newest of the others follows.
  expect((await search()).ids).toEqual([third, ids[0]]);
});

test("forks a history, pages through it and packs it", async () => {
  const server = await openTestServer();
  const { id } = await server.start();
  const { durable, reaches } = await server.watch(id);
  await server.say(id, "Hello");
  await reaches("finished");
  const events = durable().map(({ event }) => event);
  const search = async (query: string) => {
    const answer = await server.ask("GET", `/api/conversations/${id}/events/search?${query}`);
    return answer.json();
  };

  const newest = await search("limit=2&sort_order=TIMESTAMP_DESC");
  // Descending order turns each page around: the first holds the last two events, the second the
  // two before them.
  expect(newest.items).toEqual(events.slice(-2).reverse());
  const next = await search(`limit=2&sort_order=TIMESTAMP_DESC&page_id=${newest.next_page_id}`);
  expect(next.items).toEqual(events.slice(-4, -2).reverse());
  // The limit itself is excluded, so asking for what is older than the second event gives the
  // first alone.
  expect(await search(`timestamp__lt=${events[1]?.timestamp}`)).toEqual({
    items: events.slice(0, 1),
    next_page_id: null,
  });

  const message = events[1]?.id ?? "";
  // Events are chained: each of these names the one before it as its parent.
  expect((await server.client.getEvent(id, message)).parent_id).toBe(events[0]?.id);
  await server.client.updateConversation(id, { tags: { archived: "true", team: "web" } });
  // The fork takes the history up to and including the given event, here two events. It inherits
  // "team" but not "archived", and starts out idle.
  const fork = await server.client.forkConversation(id, { from_event_id: message, title: "Fork" });
  expect(fork).toMatchObject({ title: "Fork", execution_status: "idle", leaf_event_id: message });
  expect(fork.tags).toEqual({ team: "web" });
  expect(await server.client.getEventCount(fork.id)).toBe(2);

  const archive = await server.ask("GET", `/api/conversations/${id}/trajectory`);
  const files = unzipSync(new Uint8Array(await archive.arrayBuffer()));
  // If the file weren't in the archive, this would give one empty line, and parsing it would fail
  // the test.
  const lines = Buffer.from(files["events.jsonl"] ?? [])
    .toString()
    .trim()
    .split("\n");
  expect(lines.map((line) => JSON.parse(line))).toEqual(events);
});

test("goes on with the model that the user switches to", async () => {
  const server = await openTestServer();
  const { id, agent } = await server.start();
  // The profile has no key yet.
  const body = JSON.stringify({ llm: { model: "openai/gpt-4o" } });
  await server.ask("POST", "/api/profiles/quick", { body });
  await server.client.addModelRouterRoute(id, "quick", "quick");
  // A route's name can be taken once; adding it again is an error and not a replacement.
  const again = server.client.addModelRouterRoute(id, "quick", "quick");
  await expect(again).rejects.toMatchObject({ status: 400 });
  const modelNow = async () => (await server.client.getConversation(id)).agent.llm.model;

  await server.client.switchModelRouter(id, "quick");
  expect(await modelNow()).toBe("openai/gpt-4o");
  // A selection that names no route leads back to the model that the conversation started with.
  await server.ask("PATCH", `/api/conversations/${id}/model_router`, { body: "{}" });
  expect(await modelNow()).toBe(agent.llm.model);
});

test("gives secrets to commands, and shows them to nobody", async () => {
  const server = await openTestServer();
  const { id } = await server.start();
  const { frames, durable, reaches } = await server.watch(id);
  const secret = "hunter2-hunter2";
  await server.client.updateSecrets(id, {
    secrets: { TOKEN: { kind: "StaticSecret", value: secret } },
  });
  // The command prints the secret backwards and then as it is. The reversed form isn't recognised
  // as the secret, so it shows that the command got the real value.
  await server.say(id, "run: echo $TOKEN > .env; rev .env; cat .env");
  await reaches("finished");
  // The double backslash is the line break as JSON writes it. Behind it, the plain secret has been
  // replaced.
  expect(JSON.stringify(durable())).toContain("2retnuh-2retnuh\\n[secret hidden]");
  // The agent knows just the placeholder. Writing it back would destroy the real value, so the
  // file has to stay as it was and the agent is told why.
  await server.say(id, "write: .env\nTOKEN=[secret hidden]\nend");
  await eventually(() =>
    expect(JSON.stringify(durable())).toContain("a secret that you can't see"),
  );
  expect(await readFile(join(server.directory, "work", ".env"), "utf8")).toBe(`${secret}\n`);

  // The rehearsal model repeats, word by word, what it was told.
  await server.say(id, `My token is ${secret}, isn't it?`);
  await eventually(() =>
    expect(JSON.stringify(durable())).toContain("token is [secret hidden], isn't"),
  );
  // The user's own words are kept as they were written, so they are left out here. Everything else
  // counts, including the pieces of answers, which are no events.
  const shown = frames.filter((frame) => !("event" in frame && frame.event.source === "user"));
  expect(JSON.stringify(shown)).not.toContain(secret);
  expect(JSON.stringify(await server.client.getConversation(id))).not.toContain(secret);

  const folder = join(server.directory, ".velquin", "conversations", id);
  expect(await readFile(join(folder, "conversation.json"), "utf8")).not.toContain(secret);
  for (const file of await readdir(folder)) {
    // The mask cuts the mode down to its permission bits: the owner may read and write, nobody
    // else may do anything. The name stands in the pair so that a failure tells which file it was.
    expect([file, (await stat(join(folder, file))).mode & 0o777]).toEqual([file, 0o600]);
  }
});
