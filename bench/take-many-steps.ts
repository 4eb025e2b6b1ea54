import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import {
  AgentProfilesClient,
  ConversationClient,
  ConversationEventsClient,
  type ConversationEvent,
  type LlmConfig,
  ProfilesClient,
} from "@velquin/agent-server-client";
import { startProcess } from "../platform/agent-server/src/control/start-process.ts";
import { findKnownModel } from "../platform/agent-server/src/models/known-models.ts";
import {
  openTestGoogle,
  type Totals,
} from "../platform/agent-server/src/models/open-test-google.ts";
import { startConversation } from "../platform/agent-server/src/start-conversation.ts";

const ENDS = ["finished", "error", "stuck", "paused"];

type Options = {
  steps: number;
  /** The agent begins with the first, and the user changes to the second halfway. */
  models: [first: string, second: string];
  /** A program that plays the endpoints of all but Google's models. */
  program?: string;
};

/**
 * Has an agent work for many steps and then, in a new conversation, until a quarter of the money is
 * spent. Tells what went otherwise than it should.
 */
export async function takeManySteps({ steps, models, program }: Options) {
  const directory = await mkdtemp(join(tmpdir(), "many-steps-"));
  const endpoints = await openEndpoints(program);
  const server = await startProcess(directory, endpoints.environment);
  const { access } = server;
  try {
    const client = new ConversationClient(access);
    for (const model of models) {
      const llm: LlmConfig = { model, api_key: "a-key", ...endpoints.configure(model) };
      await new ProfilesClient(access).saveProfile(nameOf(model), { llm, include_secrets: true });
    }
    const agents = new AgentProfilesClient(access);
    await agents.saveAgentProfile("worker", {
      agent_kind: "velquin",
      llm_profile_ref: nameOf(models[0]),
      condenser: { enabled: true, max_size: Math.round(1.5 * steps) },
    });
    const { profiles } = await agents.listAgentProfiles();
    const agent_profile_id = profiles.find(({ name }) => name === "worker")?.id;

    async function work(max_budget_per_run?: number, next?: string) {
      const { id } = await startConversation(access, { agent_profile_id, max_budget_per_run });
      const content = [{ type: "text" as const, text: `scene:loop-${steps}` }];
      await client.sendEvent(id, { role: "user", content }, { run: true });
      for (let isChanged = !next; ; await pause(100)) {
        const { execution_status, stats } = await client.getConversation(id);
        if (ENDS.includes(execution_status)) {
          const metrics = Object.values(stats?.usage_to_metrics ?? {});
          const cost = metrics.reduce((sum, { accumulated_cost }) => sum + accumulated_cost, 0);
          return { cost, events: await readEvents({ ...access, id }) };
        }
        if (isChanged || !next || (await endpoints.readTotals()).requests < steps / 2) continue;
        await client.switchModelRouter(id, next);
        isChanged = true;
      }
    }

    const { cost, events } = await work(undefined, nameOf(models[1]));
    const totals = await endpoints.readTotals();
    const paid = models.reduce((sum, model) => sum + priceOf(model, totals), 0);
    const condensations = events.filter(({ kind }) => kind === "Condensation").length;
    // The title, the first step, the changed model, and what follows each summary.
    const beginnings = 3 + condensations;
    const budget = paid / 4;
    const short = await work(budget);
    const faults = [
      ...Object.entries(totals.refusals).map(([reason, count]) => `Refused ${count}×: ${reason}`),
      !hasSaid(events, `All ${steps} steps are done.`) &&
        `It has ended early: ${lastWords(events)}`,
      condensations === 0 && "Nothing was condensed.",
      totals.beginnings !== beginnings &&
        `${totals.beginnings} requests don't begin with the one before, not ${beginnings}.`,
      Math.abs(cost - paid) > 0.01 && `It costs $${paid.toFixed(4)}, not $${cost.toFixed(4)}.`,
      !hasSaid(short.events, "MaxBudgetReached") &&
        `The budget hasn't ended it: ${lastWords(short.events)}`,
      (short.cost < budget || short.cost > 1.5 * budget) &&
        `With a budget of $${budget.toFixed(4)} it has cost $${short.cost.toFixed(4)}.`,
    ].filter((fault) => fault !== false);
    return { requests: totals.requests, condensations, cost, faults };
  } finally {
    await server.kill();
    await endpoints.close();
    await rm(directory, { recursive: true, force: true });
  }
}

/** The name by which its endpoint knows a model. */
const nameOf = (model: string) => model.replace(/^.*\//, "");

function priceOf(model: string, { models }: Totals): number {
  const used = models[nameOf(model)];
  const prices = findKnownModel(model)?.prices;
  if (!used || !prices)
    throw new Error(`${model} was ${used ? "used at no known price" : "not used"}.`);
  const unknown = used.prompt_tokens - used.cached_tokens - used.cache_written_tokens;
  return (
    (unknown * prices.input +
      used.cached_tokens * prices.cacheRead +
      used.cache_written_tokens * prices.cacheWrite +
      used.output_tokens * prices.output) /
    1_000_000
  );
}

async function openEndpoints(program: string | undefined) {
  const google = await openTestGoogle();
  const child = program
    ? spawn(process.execPath, [program], { stdio: ["ignore", "pipe", "inherit"] })
    : null;
  const address = child && (await readAddress(child));
  return {
    environment: {
      GOOGLE_GEMINI_BASE_URL: google.address,
      ...(address && { ANTHROPIC_BASE_URL: address, OPENAI_BASE_URL: address }),
    },
    /** Where a provider has no address in the environment, the user types it. */
    configure: (model: string): LlmConfig =>
      /^(gemini|anthropic|openai)\//.test(model) ? {} : { base_url: address },
    async readTotals(): Promise<Totals> {
      if (!address) return google.totals;
      const others = (await (await fetch(new URL("/totals", address))).json()) as Totals;
      const { requests, beginnings, refusals, models } = google.totals;
      return {
        requests: requests + others.requests,
        beginnings: beginnings + others.beginnings,
        refusals: { ...refusals, ...others.refusals },
        models: { ...models, ...others.models },
      };
    },
    async close() {
      child?.kill();
      await google.close();
    },
  };
}

/** The first line of such a program tells where it answers. */
async function readAddress({ stdout }: ChildProcess): Promise<string> {
  const [line] = stdout ? await once(stdout, "data") : [];
  return String(line).trim();
}

async function readEvents({ host, apiKey, id }: { host: string; apiKey: string; id: string }) {
  const client = new ConversationEventsClient({ baseUrl: host, apiKey, conversationId: id });
  return (await client.search({ limit: 10_000 })).items;
}

const hasSaid = (events: ConversationEvent[], words: string) =>
  JSON.stringify(events.slice(-5)).includes(words);
const lastWords = (events: ConversationEvent[]) => JSON.stringify(events.slice(-2)).slice(0, 1000);
