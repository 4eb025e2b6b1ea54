/*
 * Plays scripted event streams to the agent from a local HTTP server and judges the request bodies
 * it sends back. In every row the first stream holds reasoning and a call of the terminal tool,
 * the second ends the turn, and the third answers a different model that takes over the same
 * session. The second request must return the reasoning in the shape the endpoint gave it, and the
 * third must hold none of it. Streams are handed out strictly in the order of requests, so one
 * request too many or too few shifts everything behind it.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { json } from "node:stream/consumers";
import { afterEach, expect, test, vi } from "vitest";
import { openTestSession } from "./open-test-session.ts";
import { runAgent } from "./run-agent.ts";

type Event = Record<string, unknown> & { type?: string };

/**
 * Both the endpoint and the session add to this. Taking all entries out with splice(0) keeps a row
 * from closing again what an earlier row has closed.
 */
const closings: (() => unknown)[] = [];
afterEach(async () => {
  vi.unstubAllEnvs();
  for (const close of closings.splice(0)) await close();
});

/** Gives the streamed answers in turn, whatever the form, and keeps what was asked. */
async function openEndpoint(answers: Event[][]) {
  // Bodies stand in order of arrival, so an index into this is the number of the request, counted
  // from 0.
  const requests: Record<string, unknown[]>[] = [];
  const server = createServer((request, response) => {
    // The body is kept before anything is answered, so it is already here when the agent sees the
    // end of a stream.
    void json(request).then((body) => {
      requests.push(body as Record<string, unknown[]>);
      response.writeHead(200, { "Content-Type": "text/event-stream" });
      // A request beyond the scripted ones gets an empty stream instead of one that never ends.
      const events = answers.shift() ?? [];
      response.end(events.map((event) => `data: ${JSON.stringify(event)}\n\n`).join(""));
    });
  });
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  closings.push(() => server.close());
  return { requests, url: `http://127.0.0.1:${(server.address() as AddressInfo).port}` };
}

const call = { command: "true", summary: "Nothing" };
/**
 * Most forms carry the arguments as this very string, while the "messages" form with content
 * blocks returns them as the parsed object.
 */
const written = JSON.stringify(call);

const usage = { input_tokens: 9, output_tokens: 9 };
/**
 * The place of a block among the arguments becomes its index. For a thinking block with two deltas
 * followed by a tool block, that gives start, delta, delta, stop with index 0, then start, delta,
 * stop with index 1.
 */
const claude = (...blocks: [block: Event, ...deltas: Event[]][]): Event[] => [
  {
    type: "message_start",
    message: { id: "m", type: "message", role: "assistant", model: "c", content: [], usage },
  },
  ...blocks.flatMap(([content_block, ...deltas], index) => [
    { type: "content_block_start", index, content_block },
    ...deltas.map((delta) => ({ type: "content_block_delta", index, delta })),
    { type: "content_block_stop", index },
  ]),
  { type: "message_delta", delta: { stop_reason: "end_turn" }, usage },
  { type: "message_stop" },
];

/**
 * A message item has no content of its own here, so its words come only from the one text delta
 * between "added" and "done".
 */
const response = (...output: Event[]): Event[] => {
  const about = { id: "r", created_at: 1, model: "g", usage };
  return [
    { type: "response.created", response: about },
    ...output.flatMap((item, output_index) => [
      { type: "response.output_item.added", output_index, item },
      ...(item.type === "message"
        ? [{ type: "response.output_text.delta", output_index, item_id: item.id, delta: "Done." }]
        : []),
      { type: "response.output_item.done", output_index, item },
    ]),
    { type: "response.completed", response: about },
  ];
};

/**
 * One chunk for each delta, then an empty one with the reason. That reason is "stop" even behind a
 * tool call, and the agent is still expected to run the call and ask again.
 */
const chat = (...deltas: Event[]): Event[] => [
  ...deltas.map((delta) => ({ choices: [{ delta }] })),
  { choices: [{ delta: {}, finish_reason: "stop" }] },
];
const chatCall = {
  tool_calls: [{ index: 0, id: "c", function: { name: "terminal", arguments: written } }],
};

const done = chat({ content: "Done." });

// `items` names the field of the body that holds the conversation. toMatchObject wants arrays of
// equal length but lets objects have more fields, so a surplus message fails the row while an
// extra property does not.
test.each([
  {
    model: "anthropic/claude-opus-4-8",
    answer: claude(
      [
        { type: "thinking", thinking: "" },
        { type: "thinking_delta", thinking: "Hm." },
        { type: "signature_delta", signature: "signed" },
      ],
      [
        { type: "tool_use", id: "t", name: "terminal", input: {} },
        { type: "input_json_delta", partial_json: written },
      ],
    ),
    end: claude([
      { type: "text", text: "" },
      { type: "text_delta", text: "Done." },
    ]),
    items: "messages",
    comesBack: [
      { role: "user" },
      {
        role: "assistant",
        content: [
          { type: "thinking", thinking: "Hm.", signature: "signed" },
          { type: "tool_use", name: "terminal", input: call },
        ],
      },
      { role: "user", content: [{ type: "tool_result", cache_control: { type: "ephemeral" } }] },
    ],
  },
  {
    model: "openai/gpt-5.6-sol",
    answer: response(
      { type: "reasoning", id: "rs", summary: [], encrypted_content: "sealed" },
      {
        type: "function_call",
        id: "f",
        call_id: "c",
        name: "terminal",
        arguments: written,
        status: "completed",
      },
    ),
    end: response({ type: "message", id: "m", role: "assistant", content: [] }),
    items: "input",
    comesBack: [
      { role: "developer" },
      { role: "user" },
      { type: "reasoning", encrypted_content: "sealed" },
      { type: "function_call", arguments: written },
      { type: "function_call_output" },
    ],
  },
  {
    model: "deepseek/deepseek-v4-flash",
    answer: chat({ reasoning_content: "Hm." }, chatCall),
    end: done,
    items: "messages",
    comesBack: [
      { role: "system" },
      { role: "user" },
      {
        role: "assistant",
        reasoning_content: "Hm.",
        tool_calls: [{ function: { arguments: written } }],
      },
      { role: "tool" },
    ],
  },
  {
    model: "openrouter/anthropic/claude-opus-4.8",
    answer: chat(
      { reasoning: "H", reasoning_details: [{ type: "reasoning.text", text: "H", index: 0 }] },
      { reasoning_details: [{ type: "reasoning.text", text: "m.", signature: "s", index: 0 }] },
      chatCall,
    ),
    end: done,
    items: "messages",
    comesBack: [
      { role: "system" },
      { role: "user" },
      {
        role: "assistant",
        reasoning_details: [{ type: "reasoning.text", text: "Hm.", signature: "s", index: 0 }],
      },
      { role: "tool" },
    ],
  },
])("$model gets its thoughts back, and another model gets none", async (form) => {
  // The last stream has the chat form in every row, because the model that takes over is reached
  // that way.
  const { url, requests } = await openEndpoint([form.answer, form.end, done]);
  for (const name of ["ANTHROPIC_BASE_URL", "OPENAI_BASE_URL"]) vi.stubEnv(name, url);
  const access = { apiKey: "sk-secret", temperature: null, topP: null, stream: true };
  // Only a leading provider name counts: "openrouter/anthropic/claude-opus-4.8" is not its own and
  // gets the address directly, while the two others find it through the stubbed variables.
  const isOwn = /^(anthropic|openai)\//.test(form.model);
  const model = { ...access, model: form.model, baseUrl: isOwn ? null : url };
  const { session, tell, events, close } = await openTestSession({ model });
  closings.push(close);
  // This has to come before the first message, since a system prompt behind anything else is not
  // told to the model.
  await session.append({
    kind: "SystemPromptEvent",
    source: "agent",
    system_prompt: { type: "text", text: "Work." },
    tools: [],
  });
  await tell("Go.");
  await runAgent(session);
  // Request 0 had only the prompt and "Go."; request 1 follows the tool's run and is the first
  // that can return reasoning.
  expect(requests[1]?.[form.items]).toMatchObject(form.comesBack);

  const other = { ...access, model: "deepseek-other", baseUrl: url };
  await tell("And you?");
  // Only the model is swapped. The history stays that of the session, with the thoughts of the
  // first model in it.
  await runAgent({ ...session, model: () => Promise.resolve(other) });
  const told = requests[2]?.messages ?? [];
  // The field itself must be there, but empty.
  expect(told).toContainEqual(expect.objectContaining({ reasoning_content: "" }));
  expect(JSON.stringify(told)).not.toMatch(/Hm|signed|sealed/);
  expect(events.filter(({ kind }) => kind === "ConversationErrorEvent")).toEqual([]);
});
