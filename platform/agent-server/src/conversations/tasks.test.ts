import { cp } from "node:fs/promises";
import { AgentProfilesClient, type StartConversationRequest } from "@velquin/agent-server-client";
import { expect, onTestFinished, test } from "vitest";
import {
  openTestEndpoint,
  refused,
  streamed,
  toolCall,
  type TestReply,
} from "../models/open-test-endpoint.ts";
import { eventually, openTestServer } from "../open-test-server.ts";

const orders = (...prompts: string[]) =>
  streamed([
    {
      tool_calls: prompts.map((prompt, index) => ({
        index,
        id: `call_${index}`,
        function: {
          name: "task",
          arguments: JSON.stringify({ subagent_type: "reviewer", prompt }),
        },
      })),
    },
  ]);
const says = (content: string) => streamed([{ content }]);
const runs = (command: string) => streamed([toolCall("terminal", { command })]);

/** A conversation whose agent may have others work for it, and is answered by these replies. */
async function open(replies: TestReply[], rules: Partial<StartConversationRequest> = {}) {
  const endpoint = await openTestEndpoint(...replies);
  onTestFinished(endpoint.close);
  const server = await openTestServer();
  const { model, baseUrl } = endpoint.access;
  await server.profiles.saveProfile("told", {
    llm: { model, base_url: baseUrl, stream: true },
    include_secrets: true,
  });
  const agents = new AgentProfilesClient({ host: server.host, apiKey: "the key" });
  await agents.saveAgentProfile("leader", {
    agent_kind: "velquin",
    llm_profile_ref: "told",
    tool_concurrency_limit: 2,
    tools: ["terminal", "task_tool_set"].map((name) => ({ name, params: {} })),
  });
  const { profiles } = await agents.listAgentProfiles();
  const agent_profile_id = profiles.find(({ name }) => name === "leader")?.id ?? "";
  const { id } = await server.start({ agent_profile_id, autotitle: false, ...rules });
  const { durable } = await server.watch(id);
  await server.say(id, "Lead them.");

  const read = (conversationId: string) => server.client.getConversation(conversationId);
  const children = async () => Promise.all((await read(id)).sub_conversation_ids.map(read));
  return {
    ...server,
    requests: endpoint.requests,
    id,
    read,
    children,
    /** Waits until the conversation and its tasks have these states. */
    reaches: (...states: string[]) =>
      eventually(async () => {
        const all = [await read(id), ...(await children())];
        expect(all.map(({ execution_status }) => execution_status)).toEqual(states);
      }),
    results: () =>
      durable().flatMap(({ event }) =>
        event.kind === "ObservationEvent" ? [event.observation] : [],
      ),
  };
}

const asks = { confirmation_policy: { kind: "AlwaysConfirm" } } as const;

test("an agent has others work for it, and pays for them", async () => {
  const { requests, reaches, results, read, children, id } = await open(
    [orders("Read it all."), says("It is well."), says("Done.")],
    { max_budget_per_run: 1 },
  );
  await reaches("finished", "finished");
  const [child] = await children();
  expect(results()).toMatchObject([
    { task_id: child?.id, subagent: "reviewer", content: [{ text: "It is well." }] },
  ]);
  expect(child).toMatchObject({
    title: "reviewer: Read it all",
    workspace: (await read(id)).workspace,
    max_budget_per_run: 0.99,
  });
  const tools = requests[1]?.tools as { function: { name: string } }[];
  expect(tools.map((tool) => tool.function.name)).toEqual(["terminal", "think", "finish"]);
  const costs = Object.values((await read(id)).stats?.usage_to_metrics ?? {});
  expect(costs.map(({ accumulated_cost }) => accumulated_cost)).toEqual([0.02, 0.01]);
});

test.each([
  ["its model fails", [refused(400, "Not today.")], {}, /Not today/, "error"],
  ["the budget ends", [runs("ls"), runs("ls")], { max_budget_per_run: 0.02 }, /budget/, "error"],
])("the agent is told when %s", async (_, replies, rules, told, status) => {
  const { results, children } = await open([orders("Work."), ...replies], rules);
  await eventually(() => expect(results()).toMatchObject([{ is_error: true }]));
  expect(JSON.stringify(results())).toMatch(told);
  expect(await children()).toMatchObject([{ execution_status: status }]);
});

test("tasks go on at once, ask the user, and end with the conversation that they are for", async () => {
  const { reaches, results, client, id, children } = await open(
    [orders("One.", "Two."), runs("ls"), runs("ls")],
    asks,
  );
  const waits = "waiting_for_confirmation";
  await reaches("running", waits, waits);
  const [first, second] = await children();
  await client.respondToConfirmation(first?.id ?? "", { accept: false });
  await eventually(() =>
    expect(results()).toMatchObject([{ task_id: first?.id, status: "failed" }]),
  );
  await client.interruptConversation(id);
  await reaches("paused", "idle", "paused");
  const late = client.respondToConfirmation(second?.id ?? "", { accept: true });
  await expect(late).rejects.toMatchObject({ status: 409 });
});

test("a task that waits for the user doesn't outlive its server", async () => {
  const first = await open([orders("Work."), runs("ls")], asks);
  await first.reaches("running", "waiting_for_confirmation");
  const directory = `${first.directory}-copy`;
  await cp(first.directory, directory, { recursive: true });
  const { client } = await openTestServer({ directory });
  const parent = await client.getConversation(first.id);
  const child = await client.getConversation(parent.sub_conversation_ids[0] ?? "");
  expect([parent.execution_status, child.execution_status]).toEqual(["paused", "paused"]);
});
