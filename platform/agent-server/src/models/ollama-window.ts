import { z } from "zod";
import { EndpointFailure } from "./endpoint-failure.ts";
import { locateEndpoint } from "./locate-endpoint.ts";
import type { ModelAccess } from "./model-access.ts";
import { readBeginning } from "./read-beginning.ts";

/** Loading a large model from a slow disk. */
const LOAD_MS = 300_000;
const ANSWER = { maxLength: 100_000, withinMs: LOAD_MS };
/** Our instructions and tools take a third of it. */
const SMALLEST_WINDOW = 16_000;

const Running = z.object({
  models: z.array(z.object({ name: z.string(), context_length: z.number().optional() })),
});

/**
 * How much of a prompt an Ollama reads, in tokens; null for other endpoints. It drops the front of what
 * is longer without a word, and with it all instructions, so one that is too small is a failure.
 */
export async function readOllamaWindow(
  access: ModelAccess,
  signal: AbortSignal,
): Promise<number | null> {
  const { baseUrl, model } = locateEndpoint(access);
  const { origin, port } = new URL(baseUrl);
  if (!access.model.startsWith("ollama/") && port !== "11434") return null;

  const limit = AbortSignal.any([signal, AbortSignal.timeout(LOAD_MS)]);
  const find = async () => {
    const answer = await fetch(`${origin}/api/ps`, { signal: limit });
    const { models } = Running.parse(JSON.parse(await readBeginning(answer.body, ANSWER)));
    return models.find(({ name }) => name === model || name === `${model}:latest`)?.context_length;
  };
  const load = () =>
    fetch(`${origin}/api/generate`, {
      method: "POST",
      body: JSON.stringify({ model, stream: false }),
      signal: limit,
    }).then((answer) => readBeginning(answer.body, ANSWER));
  let window: number | undefined;
  try {
    // Only a model that runs has a window.
    window = (await find()) ?? (await load().then(find));
  } catch {
    signal.throwIfAborted();
    // The request itself will tell what is wrong.
    return null;
  }
  if (window && window < SMALLEST_WINDOW) {
    throw new EndpointFailure(
      "LLMContextWindowError",
      `Ollama reads only ${window} tokens at once, too few for an agent's work. Start it with OLLAMA_CONTEXT_LENGTH=32768 or more.`,
    );
  }
  return window ?? null;
}
