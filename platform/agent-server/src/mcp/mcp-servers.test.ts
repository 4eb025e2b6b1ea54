import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import {
  type McpConfig,
  SettingsClient,
  type StartConversationRequest,
} from "@velquin/agent-server-client";
import { expect, onTestFinished, test } from "vitest";
import { openTestEndpoint, streamed, toolCall } from "../models/open-test-endpoint.ts";
import { eventually, openTestServer } from "../open-test-server.ts";
import { rehearsalServer, startRehearsalServer } from "./start-rehearsal-server.ts";

const KEY = "open sesame 4711";
const env = { REHEARSAL_API_KEY: KEY };
const library = { transport: "stdio", ...rehearsalServer, env } as const;

/** A conversation that begins with these servers in the settings. */
async function open(mcp_config: McpConfig, request: Partial<StartConversationRequest> = {}) {
  const server = await openTestServer();
  const settings = new SettingsClient({ host: server.host, apiKey: "the key" });
  await settings.updateSettings({ agent_settings_diff: { mcp_config } });
  const { id } = await server.start({ autotitle: false, ...request });
  const { durable, reaches } = await server.watch(id);
  const events = () => durable().map(({ event }) => event);
  return {
    ...server,
    id,
    settings,
    events,
    reaches,
    say: (...lines: string[]) => server.say(id, lines.join("\n")),
    add: async (mcp_servers: Record<string, unknown>) => {
      const path = `/api/conversations/${id}/mcp`;
      const answer = await server.ask("POST", path, { body: JSON.stringify({ mcp_servers }) });
      return (await answer.json()) as unknown;
    },
    /** What the tools have answered, and what went wrong, as soon as there is so much of it. */
    results: (count: number) =>
      eventually(() => {
        const results = events().flatMap((event) => {
          if (event.kind === "AgentErrorEvent") return event.error;
          if (event.kind !== "ObservationEvent") return [];
          const [part] = event.observation.content as { text: string }[];
          return `${event.tool_name}: ${part?.text}`;
        });
        expect(results).toHaveLength(count);
        return results;
      }),
  };
}

test("an agent uses the servers that it began with, and those that are added while it works", async () => {
  const conversation = await open({ library, off: { ...library, enabled: false } });
  const { add, say, results, settings, directory } = conversation;
  await say(
    'call: find_book {"title": "Emma", "summary": "a matchmaker"}',
    "run: until [ -e added ]; do sleep 0.1; done",
    'call: branch_find_book {"title": "Ulysses"}',
    "call: library_terminal {}",
    'call: branch_misbehave {"how": "tell the key"}',
    "call: off_find_book {}",
  );
  await results(1);

  // The page sends what it has read: the ciphertext, or only the mask.
  const { agent_settings } = await settings.getSettings({ exposeSecrets: "encrypted" });
  const { library: sealed } = agent_settings.mcp_config as McpConfig;
  expect(await add({ branch: sealed })).toEqual({ success: true });
  expect(await add({ unknown: { ...library, env: { REHEARSAL_API_KEY: "**********" } } })).toEqual({
    detail: expect.stringMatching(/"unknown" is only a placeholder/),
  });
  await writeFile(join(directory, "work/added"), "");

  expect(await results(6)).toEqual([
    'find_book: "Emma" stands on shelf 4. It is about a matchmaker.',
    "terminal: ",
    'branch_find_book: "Ulysses" stands on shelf 7.',
    "library_terminal: The terminal is beside the door.",
    "branch_misbehave: The key is [secret hidden].",
    'There is no tool "off_find_book".',
  ]);
  const { agent } = await conversation.client.getConversation(conversation.id);
  expect(agent.mcp_config).toMatchObject({ branch: { env: { REHEARSAL_API_KEY: "**********" } } });
  const folder = join(directory, ".velquin/conversations", conversation.id);
  const stored = await readFile(join(folder, "conversation.json"), "utf8");
  expect(stored + JSON.stringify(conversation.events())).not.toContain(KEY);
});

test("a model gets the tools as their server describes them", async () => {
  const call = { title: "Emma", summary: "a matchmaker" };
  const endpoint = await openTestEndpoint(
    streamed([toolCall("find_book", call)]),
    streamed([{ content: "On shelf 4." }]),
  );
  onTestFinished(endpoint.close);
  const { profiles, say, reaches, events } = await open({ library });
  const llm = { model: "test-model", base_url: endpoint.access.baseUrl, stream: true };
  await profiles.saveProfile("rehearsal", { llm, include_secrets: true });
  await say("Where is Emma?");
  await reaches("finished");

  const [first, second] = endpoint.requests;
  const text = { type: "string" };
  expect(first?.tools).toContainEqual({
    type: "function",
    function: {
      name: "find_book",
      description: "Tells where a book stands.",
      parameters: {
        type: "object",
        properties: { title: text, summary: text },
        required: ["title"],
      },
    },
  });
  // The user can look at them as well.
  const prompts = events().filter((event) => event.kind === "SystemPromptEvent");
  expect(prompts).toHaveLength(2);
  expect(prompts[1]?.tools).toEqual(first?.tools);
  expect(second?.messages.filter(({ role }) => role === "system")).toHaveLength(1);
  const [asked, answered] = second?.messages.slice(-2) ?? [];
  expect(asked?.tool_calls).toMatchObject([{ function: { arguments: JSON.stringify(call) } }]);
  expect(answered?.content).toBe('"Emma" stands on shelf 4. It is about a matchmaker.');
});

test("a server that fails is told of, holds nothing up, and is started again when it has died", async () => {
  const { say, results, reaches, events } = await open({
    library,
    keyless: { ...library, env: {} },
    missing: { transport: "stdio", command: "no-such-program" },
  });
  await say(
    'call: misbehave {"how": "die"}',
    'call: misbehave {"how": "flood"}',
    'call: find_book {"title": "Emma"}',
  );
  const [keyless, missing, died, flooded, found] = await results(5);
  expect(keyless).toMatch(/^The MCP server "keyless" can't be used\..* needs the variable/);
  expect(missing).toMatch(
    /^The MCP server "missing" can't be used\..* no program "no-such-program"/,
  );
  expect(died).toMatch(/ended with exit code 3/);
  expect(flooded).toMatch(/more than 32 MB/);
  expect(found).toMatch(/on shelf 4/);
  await reaches("finished");
  expect(events().filter(({ kind }) => kind === "AgentErrorEvent")).toHaveLength(2);
});

test("a remote server gets its credential, and its tools are confirmed like others", async () => {
  const { url, close } = await startRehearsalServer([], { env });
  onTestFinished(close);
  const server = { transport: "http", url } as const;
  const { id, client, say, results, reaches } = await open(
    { library: { ...server, auth: { strategy: "bearer", value: KEY } }, stranger: server },
    { confirmation_policy: { kind: "AlwaysConfirm" } },
  );
  await say('call: find_book {"title": "Emma"}');
  await reaches("waiting_for_confirmation");
  expect(await results(1)).toEqual([expect.stringMatching(/"stranger" can't be used\. HTTP 401/)]);
  await client.respondToConfirmation(id, { accept: true });
  expect((await results(2))[1]).toBe('find_book: "Emma" stands on shelf 4.');
});

test("the programs of a conversation end with it", async () => {
  const { id, client, say, results } = await open({ library });
  await say('call: misbehave {"how": "tell its number"}');
  const pid = Number((await results(1))[0]?.split(" ").at(-1));
  const isAlive = () => {
    try {
      return process.kill(pid, 0);
    } catch {
      return false;
    }
  };
  expect(isAlive()).toBe(true);
  await client.deleteConversation(id);
  expect(isAlive()).toBe(false);
});
