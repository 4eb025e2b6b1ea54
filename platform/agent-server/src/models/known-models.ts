/** In dollars for a million tokens. */
type Prices = { input: number; output: number; cacheRead: number; cacheWrite: number };

export type KnownModel = {
  /** In tokens; null where the server decides it. */
  contextWindow: number | null;
  /** In tokens; null when it isn't known. */
  maxOutputTokens: number | null;
  /** Null when they aren't known. */
  prices: Prices | null;
};

/** So many times as much costs all of a request whose prompt has more than `above` tokens. */
type Surcharge = { above: number; input: number; output: number };

type Row = [
  contextWindow: number,
  maxOutputTokens: number | null,
  input: number,
  output: number,
  cacheRead: number,
  cacheWrite: number,
  surcharge?: Surcharge,
];

const LONG_FOR_GPT: Surcharge = { above: 272_000, input: 2, output: 1.5 };
const LONG_FOR_GEMINI: Surcharge = { above: 200_000, input: 2, output: 1.5 };
const LONG_FOR_HAIKU: Surcharge = { above: 100_000, input: 5, output: 5 };

/**
 * By those who make them, with their list prices of October 2026; other sellers have prices of their
 * own. Where filling a cache costs nothing extra, it costs as much as the prompt.
 */
const MODELS: Record<string, Record<string, Row>> = {
  anthropic: {
    "claude-fable-5-1": [1_000_000, 128_000, 10, 50, 0.25, 12.5],
    "claude-fable-5": [1_000_000, 128_000, 10, 50, 1, 12.5],
    "claude-opus-5-5": [1_000_000, 128_000, 4, 20, 0.2, 5],
    "claude-opus-5": [1_000_000, 128_000, 5, 25, 0.5, 6.25],
    "claude-opus-4-8": [1_000_000, 128_000, 5, 25, 0.5, 6.25],
    "claude-opus-4-7": [1_000_000, 128_000, 5, 25, 0.5, 6.25],
    "claude-opus-4-6": [1_000_000, 128_000, 5, 25, 0.5, 6.25],
    "claude-opus-4-5": [200_000, 64_000, 5, 25, 0.5, 6.25],
    "claude-sonnet-5-5": [1_000_000, 128_000, 2, 10, 0.1, 2.5],
    "claude-sonnet-5": [1_000_000, 128_000, 2, 10, 0.2, 2.5],
    "claude-sonnet-4-6": [1_000_000, 128_000, 3, 15, 0.3, 3.75],
    "claude-haiku-5-5": [1_000_000, 128_000, 0.1, 0.5, 0.01, 0.125, LONG_FOR_HAIKU],
    "claude-haiku-4-5": [200_000, 64_000, 1, 5, 0.1, 1.25],
  },
  openai: {
    "gpt-6-astra": [1_050_000, 128_000, 10, 50, 1, 12.5, LONG_FOR_GPT],
    "gpt-6.1-sol": [1_050_000, 128_000, 2, 10, 0.1, 2.5, LONG_FOR_GPT],
    "gpt-6-sol": [1_050_000, 128_000, 2, 10, 0.2, 2.5, LONG_FOR_GPT],
    "gpt-6-luna": [1_050_000, 128_000, 0.1, 0.5, 0.01, 0.125, LONG_FOR_GPT],
    "gpt-5.6": [1_050_000, 128_000, 4, 20, 0.4, 5, LONG_FOR_GPT],
    "gpt-5.6-sol": [1_050_000, 128_000, 4, 20, 0.4, 5, LONG_FOR_GPT],
    "gpt-5.6-terra": [1_050_000, 128_000, 2, 12, 0.2, 2.5, LONG_FOR_GPT],
    "gpt-5.6-luna": [1_050_000, 128_000, 0.2, 1.2, 0.02, 0.25, LONG_FOR_GPT],
    "gpt-5.5": [1_000_000, 128_000, 5, 30, 0.5, 5, LONG_FOR_GPT],
    "gpt-5.4": [1_050_000, 128_000, 2.5, 15, 0.25, 2.5, LONG_FOR_GPT],
    "gpt-5.4-mini": [400_000, 128_000, 0.75, 4.5, 0.075, 0.75],
    "gpt-5.3-codex": [400_000, 128_000, 1.75, 14, 0.175, 1.75],
    "gpt-5.2": [400_000, 128_000, 1.75, 14, 0.175, 1.75],
    "gpt-5.1": [400_000, 128_000, 1.25, 10, 0.125, 1.25],
    "gpt-4.1": [1_000_000, 32_768, 2, 8, 0.5, 2],
    "gpt-4.1-mini": [1_000_000, 32_768, 0.4, 1.6, 0.1, 0.4],
    "gpt-4o": [128_000, 16_384, 2.5, 10, 1.25, 2.5],
    "gpt-4o-mini": [128_000, 16_384, 0.15, 0.6, 0.075, 0.15],
  },
  gemini: {
    "gemini-4-argon": [1_048_576, null, 4, 20, 0.2, 4],
    // These three cost half until the end of 2026.
    "gemini-3.8-flash": [1_048_576, 65_536, 1.5, 7.5, 0.15, 1.5],
    "gemini-3.7-flash": [1_048_576, 65_536, 1.5, 7.5, 0.15, 1.5],
    "gemini-3.6-flash": [1_048_576, 65_536, 1.5, 7.5, 0.15, 1.5],
    "gemini-3.5-flash": [1_048_576, 65_536, 1.5, 9, 0.15, 1.5],
    "gemini-3.5-flash-lite": [1_048_576, 65_536, 0.3, 2.5, 0.03, 0.3],
    "gemini-3.1-pro-preview": [1_048_576, 65_536, 2, 12, 0.2, 2, LONG_FOR_GEMINI],
    "gemini-3.1-flash-lite": [1_048_576, 65_536, 0.25, 1.5, 0.025, 0.25],
    "gemini-3-flash-preview": [1_048_576, 65_536, 0.5, 3, 0.05, 0.5],
    "gemini-2.5-pro": [1_048_576, 65_536, 1.25, 10, 0.125, 1.25, LONG_FOR_GEMINI],
    "gemini-2.5-flash": [1_048_576, 65_536, 0.3, 2.5, 0.03, 0.3],
    "gemini-2.5-flash-lite": [1_048_576, 65_536, 0.1, 0.4, 0.01, 0.1],
  },
  deepseek: {
    // What they cost by day in China. At night and on weekends it is half.
    "deepseek-flash": [1_000_000, 384_000, 0.3, 1.2, 0.006, 0.3],
    "deepseek-v4-flash": [1_000_000, 384_000, 0.3, 1.2, 0.006, 0.3],
  },
};

/** By the names that their own makers have for them, such as "gemini/gemini-2.5-pro". */
export const KNOWN_MODEL_IDS: readonly string[] = Object.entries(MODELS).flatMap(([maker, rows]) =>
  Object.keys(rows).map((name) => `${maker}/${name}`),
);

/** Some write "claude-opus-4.8", and others "claude-opus-4-8". */
const toKey = (name: string) => name.replaceAll(".", "-");

const LISTED = new Map(
  Object.entries(MODELS).flatMap(([maker, rows]) =>
    Object.entries(rows).map(([name, row]) => [toKey(name), { maker, row }] as const),
  ),
);

/** What a family's models hold at least, for those that aren't listed. */
const CONTEXT_WINDOWS: [pattern: RegExp, tokens: number][] = [
  [/claude-[a-z]+-[5-9]|gpt-[6-9]|gemini-|deepseek-v4/, 1_000_000],
  [/gpt-5/, 400_000],
  [/claude|\bo[34]\b|glm-/, 200_000],
  [/gpt-4o|llama-3\.1|deepseek/, 128_000],
];

const FREE: Prices = { input: 0, output: 0, cacheRead: 0, cacheWrite: 0 };

/**
 * What is known of a model, by the name that a profile has for it: "openai/gpt-5.5-2026-04-23",
 * "openrouter/anthropic/claude-opus-4.8" or "gpt-5.5". Prices also depend on the length of the prompt.
 */
export function findKnownModel(model: string, promptTokens = 0): KnownModel | null {
  const parts = model.toLowerCase().split("/");
  const name = parts.pop()?.replace(/[-@]20\d\d-?\d\d-?\d\d$/, "") ?? "";
  if (parts[0] === "ollama") return { contextWindow: null, maxOutputTokens: null, prices: FREE };
  if (name === "rehearsal") return { contextWindow: 128_000, maxOutputTokens: null, prices: FREE };

  const listed = LISTED.get(toKey(name));
  if (!listed) {
    const family = CONTEXT_WINDOWS.find(([pattern]) => pattern.test(name));
    return family ? { contextWindow: family[1], maxOutputTokens: null, prices: null } : null;
  }
  const { maker, row } = listed;
  const [contextWindow, maxOutputTokens, input, output, cacheRead, cacheWrite, surcharge] = row;
  const seller = parts.at(-1)?.replace("google", "gemini") ?? maker;
  if (seller !== maker) return { contextWindow, maxOutputTokens, prices: null };
  const times = surcharge && promptTokens > surcharge.above ? surcharge : { input: 1, output: 1 };
  const prices = {
    input: input * times.input,
    output: output * times.output,
    cacheRead: cacheRead * times.input,
    cacheWrite: cacheWrite * times.input,
  };
  return { contextWindow, maxOutputTokens, prices };
}
