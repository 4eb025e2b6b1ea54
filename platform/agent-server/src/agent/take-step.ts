import type { ExecutionStatus, ToolDescription } from "@velquin/agent-server-client";
import { z } from "zod";
import { AgentFailure } from "../agent-failure.ts";
import type { ModelAccess } from "../models/model-access.ts";
import type { ModelAnswer, Prompt } from "../models/model-answer.ts";
import { readOllamaWindow } from "../models/ollama-window.ts";
import type { AgentSession } from "./agent-session.ts";
import { applyAnswer } from "./apply-answer.ts";
import { askShortened, isTooLong } from "./ask-shortened.ts";
import { callModel, contextWindowOf } from "./call-model.ts";
import { checkBudget } from "./check-budget.ts";
import { condense } from "./condense.ts";
import { estimateTokens } from "./estimate-tokens.ts";
import { isCallAsText } from "./is-call-as-text.ts";
import { isStuck } from "./is-stuck.ts";
import { openAnswerStream } from "./open-answer-stream.ts";
import { takeRehearsalStep } from "./rehearsal/take-rehearsal-step.ts";
import { tellNewTools } from "./system-prompt.ts";
import { lastWordsTo, toPrompt } from "./to-prompt.ts";
import { describeTools } from "./tools/describe-tools.ts";
import { mcpTools } from "./tools/mcp-tools.ts";
import { toolsFor } from "./tools/tools-for.ts";

/** A condensed history must be well below it. */
const SMALLEST_MAX_SIZE = 30;
const USUAL_CONTEXT_WINDOW = 128_000;

/**
 * Gives the function that takes one step of a run: an answer of the model and what it asks for. The
 * function gives null when the run goes on, else the status with which it ends.
 */
export async function stepsOf(
  session: AgentSession,
): Promise<() => Promise<ExecutionStatus | null>> {
  const { request } = session;
  const own = await toolsFor(session);
  const ask = openQuestions(session);
  let isCounted = !request.max_budget_per_run;

  return async () => {
    // Asked each time, because the user may add a server in the middle of a run.
    const tools = [...own, ...(await mcpTools(session, own))];
    await tellNewTools(session, tools);
    // The same holds for the model.
    const access = await session.model();
    if (!access) return takeRehearsalStep(session, tools);
    if (request.stuck_detection && (await isStuck(session))) {
      await tellUser(session, "AgentStuck", STUCK);
      return "stuck";
    }
    checkBudget(session);

    const stream = openAnswerStream(session);
    const answer = await ask(access, describeTools(tools, request), stream).catch(
      async (error: unknown) => {
        await stream.breakOff();
        throw error;
      },
    );
    if (!isCounted && answer.usage.cost === null) await tellUnpriced(session, access);
    isCounted = true;
    const applied = await applyAnswer(session, tools, answer, {
      streamId: stream.id,
      model: access.model,
    });
    return applied === "refused" ? "idle" : null;
  };
}

const STUCK =
  "The agent has repeated the same steps without getting any further, so it was stopped. Tell it what to do differently.";

/** Shown while the work goes on: who has set a budget counts on it. */
const tellUnpriced = (session: AgentSession, { model }: ModelAccess) =>
  tellUser(
    session,
    "LLMPriceUnknown",
    `Nobody tells what the model "${model}" costs, so the budget can't end this conversation. Enter its prices in the LLM profile.`,
  );

async function tellUser(session: AgentSession, code: string, detail: string): Promise<void> {
  await session.append({ kind: "ConversationErrorEvent", source: "environment", code, detail });
}

type Stream = ReturnType<typeof openAnswerStream>;

/** Asks the model what comes next, with a history that it can hold. */
function openQuestions(session: AgentSession) {
  /** Tokens for each one that was estimated: languages differ, and so do models. */
  let scale = 1;
  const windows = new Map<string, number>();
  /** The models that have called a tool in this run. */
  const callers = new Set<string>();
  /** One that writes no summaries would be asked for one at every step. */
  let summarises = true;

  const keyOf = ({ baseUrl, model }: ModelAccess) => `${baseUrl} ${model}`;

  async function windowOf(access: ModelAccess): Promise<number> {
    const key = keyOf(access);
    let window = windows.get(key);
    if (!window) {
      const told = await readOllamaWindow(access, session.signal);
      window = access.maxInputTokens || told || contextWindowOf(access.model);
      windows.set(key, window || USUAL_CONTEXT_WINDOW);
    }
    return window || USUAL_CONTEXT_WINDOW;
  }

  return async (
    access: ModelAccess,
    tools: ToolDescription[],
    stream: Stream,
  ): Promise<ModelAnswer> => {
    const ask = async (prompt: Prompt) => {
      const answer = await callModel(session, access, "agent", {
        prompt,
        tools,
        onDelta: stream.add,
        onRetry: stream.restart,
      });
      if (answer.usage.promptTokens > 0) {
        scale = answer.usage.promptTokens / estimateTokens(prompt, tools);
      }
      if (answer.parts.some((part) => part.type === "call")) callers.add(access.model);
      // Who has called tools before only has to hear of the slip.
      if (isCallAsText(answer) && !callers.has(access.model)) {
        throw new AgentFailure(
          "LLMNoToolCallsError",
          `The model "${access.model}" has written a call of a tool as text. It can't call tools, or its server doesn't let it. Choose another model, or switch tool calls on at the server.`,
        );
      }
      return answer;
    };

    const maxMessages = maxSizeOf(session);
    const window = await windowOf(access);
    let prompt = writePrompt(session, access);
    const length = scale * estimateTokens(prompt, tools);
    const isLong = prompt.length > maxMessages || length > 0.8 * window;
    if (maxMessages === Infinity) return ask(prompt);
    if (isLong && summarises) {
      summarises = await condense(session, { window });
      prompt = writePrompt(session, access);
    }
    try {
      return await ask(prompt);
    } catch (error) {
      if (!isTooLong(error)) throw error;
    }
    // The model can hold less than was thought, also next time.
    const found = Math.min(window, length);
    windows.set(keyOf(access), found);
    if (!isLong) await condense(session, { window: found });
    try {
      return await askShortened(writePrompt(session, access), ask);
    } catch (error) {
      if (!isTooLong(error)) throw error;
    }
    // Its last turn alone is too much for it, and can't be shortened where it is the model's own.
    await condense(session, { keepsNothing: true });
    return askShortened(writePrompt(session, access), ask);
  };
}

function writePrompt(session: AgentSession, { model }: ModelAccess): Prompt {
  const prompt = toPrompt(session.history(), model);
  // Words that came while the last answer was written stand before it, and would be overlooked.
  return prompt.at(-1)?.role === "assistant" ? [...prompt, ...lastWordsTo(prompt)] : prompt;
}

const Condenser = z.object({
  enabled: z.boolean().catch(true),
  condenser_kind: z.string().optional().catch(undefined),
  max_size: z.number().catch(240),
});

/** So many messages may be told before they are condensed: never, where the profile wants it so. */
function maxSizeOf({ request, profile }: AgentSession): number {
  const given = "agent" in request ? request.agent.condenser : profile?.condenser;
  const { enabled, condenser_kind, max_size } = Condenser.parse(given ?? {});
  return enabled && condenser_kind !== "no_op" ? Math.max(max_size, SMALLEST_MAX_SIZE) : Infinity;
}
