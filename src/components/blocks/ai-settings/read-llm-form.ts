import { unmapProvider } from "#/utils/profiles/providers.ts";

function readText(form: FormData, name: string): string {
  const value = form.get(name);
  return typeof value === "string" ? value.trim() : "";
}

/**
 * What the user has chosen and typed, in the form in which the settings keep it. An empty key field
 * means that the stored key stays.
 */
export function readLlmForm(form: FormData): { model?: string; api_key?: string } {
  const provider = unmapProvider(readText(form, "llm-provider-input"));
  const model = readText(form, "llm-model-input");
  const apiKey = readText(form, "llm-api-key-input");
  return {
    ...(provider && model && { model: `${provider}/${model}` }),
    ...(apiKey && { api_key: apiKey }),
  };
}
