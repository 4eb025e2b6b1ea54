import { EndpointFailure } from "./endpoint-failure.ts";
import type { ModelAccess } from "./model-access.ts";

/** In which way an endpoint is spoken to. */
type Form = "messages" | "responses" | "google" | "chat";

export type Endpoint = {
  form: Form;
  baseUrl: string;
  model: string;
  /** With the provider in front, as some servers name their models. */
  fullModel: string;
};

/** They have a form of their own, which knows more than the common one of chat completions. */
const OWN_FORMS: Record<string, { form: Form; address: string; variable: string }> = {
  anthropic: {
    form: "messages",
    address: "https://api.anthropic.com/v1",
    variable: "ANTHROPIC_BASE_URL",
  },
  openai: { form: "responses", address: "https://api.openai.com/v1", variable: "OPENAI_BASE_URL" },
  gemini: {
    form: "google",
    address: "https://generativelanguage.googleapis.com/v1beta",
    variable: "GOOGLE_GEMINI_BASE_URL",
  },
};

const CHAT_ADDRESSES: Record<string, string> = {
  deepseek: "https://api.deepseek.com/v1",
  ollama: "http://127.0.0.1:11434/v1",
  openrouter: "https://openrouter.ai/api/v1",
  sambanova: "https://api.sambanova.ai/v1",
};

const PREFIXES = new Set([...Object.keys({ ...OWN_FORMS, ...CHAT_ADDRESSES }), "velquin"]);

/** Where and how a model is asked. Throws in words when its profile doesn't say enough. */
export function locateEndpoint({
  baseUrl,
  model,
}: Pick<ModelAccess, "baseUrl" | "model">): Endpoint {
  const [provider = "", ...rest] = model.split("/");
  const isPrefixed = rest.length > 0 && PREFIXES.has(provider);
  const name = isPrefixed ? rest.join("/") : model;

  const own = OWN_FORMS[isPrefixed ? provider : (findProvider(baseUrl) ?? "")];
  const ownAddress = own && addressOf(own);
  if (own && ownAddress && (!baseUrl || isSameAddress(baseUrl, ownAddress))) {
    return { form: own.form, baseUrl: ownAddress, model: name, fullModel: name };
  }
  const address = baseUrl ?? CHAT_ADDRESSES[provider];
  if (!address) {
    throw new EndpointFailure(
      "LLMConfigurationError",
      `The model "${model}" needs a base URL. Enter one in its LLM profile.`,
    );
  }
  const url = URL.canParse(address) ? new URL(address) : null;
  if (!url || !/^https?:$/.test(url.protocol) || url.username || url.password) {
    throw new EndpointFailure(
      "LLMConfigurationError",
      'The base URL must be a web address such as "https://host/v1", without a user name.',
    );
  }
  const located = { form: "chat", baseUrl: address.replace(/\/+$/, "") } as const;
  if (url.host !== "openrouter.ai") return { ...located, model: name, fullModel: model };
  // Its names have the model's own provider in front.
  const routed = model.replace(/^openrouter\//, "");
  return { ...located, model: routed, fullModel: routed };
}

/** The provider's host, or what its own tools would take in its place, in any case with its version. */
function addressOf({ address, variable }: { address: string; variable: string }): string {
  const given = process.env[variable]?.trim().replace(/\/+$/, "");
  if (!given) return address;
  return /\/v\d\w*$/.test(given) ? given : given + new URL(address).pathname;
}

const findProvider = (baseUrl: string | null) =>
  Object.keys(OWN_FORMS).find(
    (name) => baseUrl && OWN_FORMS[name] && isSameAddress(baseUrl, OWN_FORMS[name].address),
  );

/** With or without the version. Other paths of a host, such as "/v1beta/openai", speak another form. */
function isSameAddress(typed: string, address: string): boolean {
  const bare = (text: string) => new URL(text).href.replace(/\/+$/, "").replace(/\/v\d\w*$/, "");
  return URL.canParse(typed) && bare(typed) === bare(address);
}
