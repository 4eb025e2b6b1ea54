import { getOwn } from "#/utils/data/get-own.ts";

/** Answers without a language model. An agent server offers it to users who have no key at hand. */
export const REHEARSAL_PROVIDER = "rehearsal";
/** Its only model. */
export const REHEARSAL_MODEL_NAME = "rehearsal";

/** What the user calls a provider, by its id. */
export const MAP_PROVIDER: Readonly<Record<string, string>> = {
  openai: "OpenAI",
  azure: "Azure",
  azure_ai: "Azure AI Studio",
  vertex_ai: "VertexAI",
  palm: "PaLM",
  gemini: "Gemini",
  anthropic: "Anthropic",
  sagemaker: "AWS SageMaker",
  bedrock: "AWS Bedrock",
  mistral: "Mistral AI",
  anyscale: "Anyscale",
  databricks: "Databricks",
  ollama: "Ollama",
  perplexity: "Perplexity AI",
  friendliai: "FriendliAI",
  groq: "Groq",
  fireworks_ai: "Fireworks AI",
  cloudflare: "Cloudflare Workers AI",
  deepinfra: "DeepInfra",
  ai21: "AI21",
  replicate: "Replicate",
  voyage: "Voyage AI",
  openrouter: "OpenRouter",
  velquin: "Velquin",
  lemonade: "Lemonade",
  clarifai: "Clarifai",
  moonshot: "Moonshot",
  deepseek: "DeepSeek",
  sambanova: "SambaNova",
  [REHEARSAL_PROVIDER]: "Rehearsal",
};

/** An unknown id stays as it is. */
export function mapProvider(id: string): string {
  return getOwn(MAP_PROVIDER, id) ?? id;
}

/** The id for a label, where a form holds what the user saw. */
export function unmapProvider(label: string): string {
  return Object.keys(MAP_PROVIDER).find((id) => MAP_PROVIDER[id] === label) ?? label;
}

/** Orders ids as lists show them: the product's own provider first. */
export function compareProviderLabels(first: string, second: string): number {
  const rank = (id: string) => (id === "velquin" ? 0 : 1);
  return (
    rank(first) - rank(second) ||
    mapProvider(first).localeCompare(mapProvider(second), undefined, { sensitivity: "base" })
  );
}
