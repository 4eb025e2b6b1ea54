/*
 * Finds out an agent's models and their efforts by running it for a moment in a temporary folder.
 * The choice becomes a command line, a session is opened on the connected agent, and its models
 * are chosen one after another to read the efforts that come with them. An error on the way turns
 * into an answer without models and with a code. The program is ended before its folder is
 * removed.
 */
import { mkdir, mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { AcpDiscoveryAnswer, AcpEffort } from "@velquin/agent-server-client";
import type { SecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
import { AgentFailure } from "../agent-failure.ts";
import { environmentFor } from "./agent-environment.ts";
import { type AgentChoice, launchOf } from "./agent-launch.ts";
import { connectAgent } from "./connect-agent.ts";
import { openAgentSession } from "./open-agent-session.ts";

type Options = {
  agent: AgentChoice;
  secrets: Record<string, string>;
  mask: SecretMask;
  signal: AbortSignal;
};

/** Starts an agent in an empty folder, and asks it which models it has and how hard each can think. */
export async function discoverModels(options: Options): Promise<AcpDiscoveryAnswer> {
  const folder = await mkdtemp(join(tmpdir(), "agent-models-"));
  try {
    return await askForModels(options, folder);
  } catch (error) {
    // An error that isn't an `AgentFailure` has no code to pass on, so it counts as a failed
    // start.
    const code = error instanceof AgentFailure ? error.code : "ACPInitError";
    return { available_models: [], efforts_by_model: {}, error: { code } };
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

async function askForModels(
  { agent: choice, secrets, mask, signal }: Options,
  folder: string,
): Promise<AcpDiscoveryAnswer> {
  const { name, command, known } = launchOf(choice);
  // A new folder inside the other, so that it is empty even if something is put into the outer
  // one.
  const cwd = join(folder, "work");
  await mkdir(cwd);
  const environment = environmentFor(known, secrets, { folder });
  const agent = await connectAgent({ name, command, cwd, environment, mask }, signal);
  try {
    const effortOption = known?.effortOption;
    const { options } = await openAgentSession(agent, { cwd, effortOption, signal });
    const model = options.model();
    // Both current values are read before the loop, which changes the choice.
    const answer = {
      available_models:
        model?.values.map((each) => ({ model_id: each.value, name: each.name })) ?? [],
      efforts_by_model: {} as Record<string, AcpEffort[]>,
      current_model_id: model?.current ?? null,
      current_effort: options.effort()?.current ?? null,
    };
    // An agent tells the efforts of the model that is chosen, so each is chosen once.
    for (const { value } of model?.values ?? []) {
      // A model that can't be chosen stays in the list, but gets no efforts.
      const isChosen = await options.choose({ model: value }, signal).then(
        () => true,
        () => false,
      );
      // What is known by now is worth more than a late answer.
      if (signal.aborted) break;
      const efforts = isChosen ? options.effort()?.values : undefined;
      if (efforts) {
        answer.efforts_by_model[value] = efforts.map((each) => ({
          value: each.value,
          name: each.name,
        }));
      }
    }
    return answer;
  } finally {
    await agent.end();
  }
}
