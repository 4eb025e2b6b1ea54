/*
 * Asks a classifier model which LLM profile suits a task and switches the session to it. The
 * router's settings and the profile names become one prompt, the classifier's reply is read for a
 * model name, and that name must match a profile before `switchTo` is called. As the switch comes
 * last, an error in any earlier step leaves the current model in place, and the thrown message
 * says so. The session's own signal still ends the run, apart from the classifier's time limit.
 */
import type { MetaProfileConfig } from "@velquin/agent-server-client";
import { z } from "zod";
import { asPrompt } from "../../models/model-answer.ts";
import type { AgentSession } from "../agent-session.ts";
import { callModel } from "../call-model.ts";
import { tellRetry } from "../speak.ts";
import { defineTool } from "./tool.ts";

/**
 * Covers the whole classifier call: one timer is started before it, so retries inside `callModel`
 * share this minute.
 */
const PATIENCE_MS = 60_000;

const PLACEHOLDER = /\{\{\s*(instance_text|model_table)\s*\}\}/g;

const CLASSES_PROMPT = `Choose the model for the task below. Answer with JSON alone: {"model": "<name>", "reason": "<class of the task>"}.

Models:
{{ model_table }}

Classes of tasks: `;

/**
 * `reason` may be left out, but a `model` that is blank after trimming fails here and sends
 * `readChoice` to its fallback.
 */
const Choice = z.object({ model: z.string().trim().min(1), reason: z.string().default("") });

/** Asks the classifier of the agent's model router, and goes on with the model that it names. */
export const routeTask = defineTool({
  name: "route_task_to_model",
  kind: "ClassifyAndSwitchLLM",
  description:
    "Has the Model Router choose the language model that suits a task, and switches this conversation to it. Call it when you are told to, or when a task of another kind begins.",
  harmless: true,
  input: z.object({ task: z.string().min(1).describe("The user's message, word for word") }),
  async run({ task }, session) {
    try {
      const { llmProfiles } = session;
      const router = llmProfiles.router();
      const names = llmProfiles.all();
      const answer = await classify(session, router, writePrompt(router, names, task));
      const { model, reason } = readChoice(answer);
      // The classifier may change the case, so "Fast" finds a profile "fast"; from here on the
      // profile's own spelling is used.
      const profile = names.find((name) => name.toLowerCase() === model.toLowerCase());
      if (!profile) throw new Error(`There is no LLM profile "${model}".`);
      const active_model = llmProfiles.switchTo(profile);
      const text = `Now ${active_model} goes on.`;
      return { text, model: profile, chosen_class: reason, active_model };
    } catch (error) {
      // A stopped run must surface as an abort, not as a failed choice of model, so this comes
      // before the wrapping.
      session.signal.throwIfAborted();
      const reason = error instanceof Error ? error.message : String(error);
      throw new Error(`The model stays as it is. ${reason}`, { cause: error });
    }
  },
});

async function classify(
  session: AgentSession,
  { classifier_model: classifier }: MetaProfileConfig,
  prompt: string,
): Promise<string> {
  const access = session.llmProfiles.access(classifier);
  if (!access) throw new Error(`The router's classifier "${classifier}" only rehearses.`);
  const patience = AbortSignal.timeout(PATIENCE_MS);
  const signal = AbortSignal.any([session.signal, patience]);
  const request = {
    prompt: asPrompt(prompt),
    onRetry: () => tellRetry(session),
  };
  try {
    return (await callModel({ ...session, signal }, access, "router", request)).text;
  } catch (error) {
    // Both signals end the call in the same way; only `patience.aborted` tells a time-out from a
    // stopped session or another error, which pass through unchanged.
    if (!patience.aborted) throw error;
    throw new Error(`The router's classifier "${classifier}" does not answer.`, { cause: error });
  }
}

/** In one go, since the task may hold such placeholders itself. */
function writePrompt(router: MetaProfileConfig, profiles: string[], task: string): string {
  // `||` makes an empty template fall back to the built-in one, while `??` below keeps an empty
  // model table as it is.
  const template =
    router.prompt_template ||
    `${CLASSES_PROMPT}${JSON.stringify(router.classes)}\n\nTask:\n{{ instance_text }}`;
  const table = router.model_table ?? profiles.map((name) => `- ${name}`).join("\n");
  // A replacer function inserts its result verbatim, so a "$&" in the task isn't expanded as it
  // would be in a replacement string.
  return template.replace(PLACEHOLDER, (_, name) => (name === "model_table" ? table : task));
}

/** Models wrap their JSON in thoughts and fences, or break off in the middle of the reason. */
function readChoice(answer: string): z.infer<typeof Choice> {
  try {
    // Without a closing brace the slice is empty and `JSON.parse` throws, which leads to the
    // fallback.
    const json = answer.slice(answer.indexOf("{"), answer.lastIndexOf("}") + 1);
    return Choice.parse(JSON.parse(json));
  } catch {
    // The last mention wins, as thoughts come before the answer: `{"model": "a", "reason": "lo`
    // still gives "a".
    const [, model] = [...answer.matchAll(/"model"\s*:\s*"([^"]+)"/g)].at(-1) ?? [];
    if (model) return { model: model.trim(), reason: "" };
    throw new Error("The router's classifier has named no model.");
  }
}
