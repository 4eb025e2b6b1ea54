/*
 * Reads and changes what an agent lets its client choose in one session. The closure keeps the
 * latest config options: each getter searches them anew, and both `update` and the answer to a
 * change replace the whole list. `choose` sets the model before the effort, while `setMode` goes
 * by the session's mode state and falls back to a config option when there is none.
 */
import {
  methods,
  type SessionConfigOption,
  type SessionConfigSelectOption,
  type SessionModeState,
} from "@agentclientprotocol/sdk";
import { AgentFailure } from "../agent-failure.ts";
import type { ConnectedAgent } from "./connect-agent.ts";

type Answer = {
  modes?: SessionModeState | null;
  configOptions?: SessionConfigOption[] | null;
};
type Choice = { id: string; current: string; values: SessionConfigSelectOption[] };

const ANSWER_WITHIN_MS = 30_000;
/** Modes that let the agent do what it likes, as agents name them. */
const FREE_MODE = /bypass|yolo|full-?access|auto|accept|dont-?ask|never/i;
/** Modes that ask before the agent changes anything, the strictest first. */
const ASKING_MODES = ["read-only", "default", "ask", "manual"];

export const cannotAsk = () =>
  new AgentFailure(
    "ACPInitError",
    "This agent can't ask before it acts, as this conversation wants it. Choose another agent, or start a conversation without confirmations.",
  );

/** The choices that an agent offers in a session: its model, how hard it thinks, whether it asks. */
export function openSessionOptions(
  agent: ConnectedAgent,
  sessionId: string,
  { modes, configOptions }: Answer,
  effortOption: string | undefined,
) {
  let options = configOptions ?? [];

  // Only the first match counts: if it isn't a select, the result is null, even when a later
  // option would fit.
  const find = (isMeant: (option: SessionConfigOption) => boolean): Choice | null => {
    const option = options.find(isMeant);
    if (option?.type !== "select") return null;
    // Values may come in groups: `[{ options: [a, b] }, c]` becomes `[a, b, c]`.
    const values = option.options.flatMap((item) => ("options" in item ? item.options : [item]));
    return { id: option.id, current: option.currentValue, values };
  };
  const model = () => find(({ category, id }) => category === "model" || id === "model");
  const effort = () =>
    find(({ category, id }) => id === effortOption || category === "thought_level");
  const mode = () => find(({ category, id }) => category === "mode" || id === "mode");

  async function set({ id, current }: Choice, value: string, signal: AbortSignal) {
    if (value === current) return;
    const limits = { code: "ACPInitError", signal, withinMs: ANSWER_WITHIN_MS } as const;
    const params = { sessionId, configId: id, value };
    const answer = await agent.request(methods.agent.session.setConfigOption, params, limits);
    // The answer brings the options as they are after the change, which is how `choose` sees the
    // efforts of a new model.
    options = answer.configOptions;
  }

  return {
    model,
    effort,
    update: (changed: SessionConfigOption[]) => void (options = changed),

    async choose(
      wishes: { model?: string | null; effort?: string | null },
      signal: AbortSignal,
    ): Promise<void> {
      const models = model();
      if (wishes.model && models) await set(models, wishes.model, signal);
      // Which efforts there are may depend on the model.
      const efforts = effort();
      // An effort that isn't offered is passed over silently, but a wished model goes to the agent
      // without such a check.
      const isOffered = efforts?.values.some(({ value }) => value === wishes.effort);
      if (wishes.effort && efforts && isOffered) await set(efforts, wishes.effort, signal);
    },

    /** Has the agent ask before it acts, or work freely where it has a mode for that. */
    async setMode(isFree: boolean, freeMode: string | undefined, signal: AbortSignal) {
      const choice = mode();
      const current = modes?.currentModeId ?? choice?.current;
      const offered = modes
        ? modes.availableModes.map(({ id }) => id)
        : (choice?.values.map(({ value }) => value) ?? []);
      if (current === undefined) return;

      // The known asking modes come first, then the current one, then the rest. With "auto",
      // "plan" and "default" on offer and "plan" current, "default" wins; without "default" it
      // stays at "plan".
      const asking = [...ASKING_MODES, current, ...offered].find(
        (id) => offered.includes(id) && !FREE_MODE.test(id),
      );
      // Working freely takes exactly the mode named by `freeMode`. If that isn't offered, the mode
      // stays as it is.
      const wanted = isFree ? offered.find((id) => id === freeMode) : asking;
      if (!isFree && !wanted) throw cannotAsk();
      if (!wanted || wanted === current) return;
      if (!modes) return choice ? set(choice, wanted, signal) : undefined;
      const limits = { code: "ACPInitError", signal, withinMs: ANSWER_WITHIN_MS } as const;
      await agent.request(methods.agent.session.setMode, { sessionId, modeId: wanted }, limits);
    },
  };
}
