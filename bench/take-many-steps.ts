import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import {
  AgentProfilesClient,
  ConversationClient,
  ConversationEventsClient,
  ProfilesClient,
} from "@velquin/agent-server-client";
import { startProcess } from "../platform/agent-server/src/control/start-process.ts";
import { findKnownModel } from "../platform/agent-server/src/models/known-models.ts";
import type { Totals } from "../platform/agent-server/src/models/open-test-google.ts";
import { startConversation } from "../platform/agent-server/src/start-conversation.ts";
import { openEndpoints } from "./open-endpoints.ts";

const ENDS = ["finished", "error", "stuck", "paused"];

type Access = { host: string; apiKey: string };
type Options = {
  steps: number;
  /** The agent begins with the first, and the user changes to the second halfway. */
  models: [first: string, second: string];
  /** Plays the endpoints of all but Google's models. */
  program?: string;
};

/**
 * Has an agent work for many steps and then, in another conversation, until half of what the first model
 * has cost is spent. Tells what went otherwise than it should.
 */
export async function takeManySteps({ steps, models, program }: Options) {
  const [first, second] = models;
  const directory = await mkdtemp(join(tmpdir(), "many-steps-"));
  const endpoints = await openEndpoints(program);
  const server = await startProcess(directory, { environment: endpoints.environment });
  const { access } = server;
  try {
    for (const model of models) {
      const profile = { llm: endpoints.configure(model), include_secrets: true };
      await new ProfilesClient(access).saveProfile(nameOf(model), profile);
    }
    const agent_profile_id = await saveAgent(access, nameOf(first), steps);
    const task = `scene:loop-${steps}`;

    // A title would be asked for at any moment.
    const request = { agent_profile_id, autotitle: false };
    const { id } = await startConversation(access, request);
    const { cost, events, last } = await work(access, id, task, async () => {
      if ((await endpoints.readTotals()).requests < steps / 2) return false;
      await new ConversationClient(access).switchModelRouter(id, nameOf(second));
      return true;
    });
    const totals = await endpoints.readTotals();
    const condensations = events.filter(({ kind }) => kind === "Condensation").length;
    const figures = { requests: totals.requests, condensations, cost };
    const faults = Object.entries(totals.refusals).map(
      ([why, count]) => `Refused ${count}×: ${why}`,
    );
    if (!last.includes(`All ${steps} steps are done.`)) {
      return { figures, faults: [...faults, `It has ended early: ${last}`] };
    }

    if (condensations === 0) faults.push("Nothing was condensed.");
    // The first step, the first one of the other model, and those after a summary.
    const beginnings = 2 + condensations;
    if (totals.beginnings !== beginnings) {
      faults.push(
        `${totals.beginnings} requests, not ${beginnings}, don't continue an earlier one.`,
      );
    }
    const price = priceOf(first, totals) + priceOf(second, totals);
    if (Math.abs(cost - price) > 0.01) faults.push(`It has cost $${price}, and tells $${cost}.`);

    const budget = priceOf(first, totals) / 2;
    const limits = { ...request, max_budget_per_run: budget };
    const limited = await work(access, (await startConversation(access, limits)).id, task);
    if (
      !limited.last.includes("MaxBudgetReached") ||
      limited.cost < budget ||
      limited.cost > 1.5 * budget
    ) {
      faults.push(`With a budget of $${budget} it ends at $${limited.cost}: ${limited.last}`);
    }
    return { figures, faults };
  } finally {
    await server.kill();
    await endpoints.close();
    await rm(directory, { recursive: true, force: true });
  }
}

/** The name by which its endpoint knows a model. */
const nameOf = (model: string) => model.replace(/^.*\//, "");

/** One whose history is condensed in the second half of so many steps. */
async function saveAgent(access: Access, llm_profile_ref: string, steps: number) {
  const agents = new AgentProfilesClient(access);
  const condenser = { enabled: true, max_size: Math.round(1.5 * steps) };
  await agents.saveAgentProfile("worker", { agent_kind: "velquin", llm_profile_ref, condenser });
  const { profiles } = await agents.listAgentProfiles();
  return profiles.find(({ name }) => name === "worker")?.id;
}

/** Waits for the end of the work, and interferes until that has succeeded. */
async function work(access: Access, id: string, text: string, interfere = async () => true) {
  const client = new ConversationClient(access);
  await client.sendEvent(id, { role: "user", content: [{ type: "text", text }] }, { run: true });
  for (let isDone = false; ; await pause(100)) {
    isDone ||= await interfere();
    const { execution_status, stats } = await client.getConversation(id);
    if (!ENDS.includes(execution_status)) continue;
    const { host: baseUrl, apiKey } = access;
    const history = new ConversationEventsClient({ baseUrl, apiKey, conversationId: id });
    const { items: events } = await history.search({ limit: 100_000 });
    const costs = Object.values(stats?.usage_to_metrics ?? {}).map((it) => it.accumulated_cost);
    return {
      events,
      last: JSON.stringify(events.findLast(({ kind }) => kind !== "ConversationStateUpdateEvent")),
      cost: costs.reduce((sum, cost) => sum + cost, 0),
    };
  }
}

function priceOf(model: string, { models }: Totals): number {
  const used = models[nameOf(model)];
  const prices = findKnownModel(model)?.prices;
  if (!used || !prices)
    throw new Error(`${model} ${used ? "has no known price" : "was not used"}.`);
  const unread = used.prompt_tokens - used.cached_tokens - used.cache_written_tokens;
  const price =
    unread * prices.input +
    used.cached_tokens * prices.cacheRead +
    used.cache_written_tokens * prices.cacheWrite +
    used.output_tokens * prices.output;
  return price / 1_000_000;
}
