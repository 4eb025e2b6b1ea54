import { mapProvider } from "./providers.ts";

export const FREE_MODEL_BADGE_LABEL = "Free";

type ModelIdParts = {
  /** Empty when the id names none. */
  provider: string;
  /** May hold further separators. */
  model: string;
  separator: "/" | "";
};

export function extractModelAndProvider(modelId: string): ModelIdParts {
  const end = modelId.indexOf("/");
  if (end <= 0) return { provider: "", model: modelId, separator: "" };
  return { provider: modelId.slice(0, end), model: modelId.slice(end + 1), separator: "/" };
}

/** The second argument names the models that the product's own provider gives away. */
export function isFreeVelquinModel(
  modelId: string | null | undefined,
  freeModels: ReadonlySet<string> = new Set(),
): boolean {
  return Boolean(modelId) && freeModels.has(modelId ?? "");
}

/** A model beside the name of a profile or in a chip, where there is no room for its provider. */
export function formatModelDisplayName(
  modelId: string | null | undefined,
  freeModels?: ReadonlySet<string>,
): string | null {
  if (!modelId) return null;
  const name = extractModelAndProvider(modelId).model || modelId;
  return isFreeVelquinModel(modelId, freeModels) ? `${name} (${FREE_MODEL_BADGE_LABEL})` : name;
}

/** A model on a line of its own, below the name of the profile that runs it. */
export function formatProfileModelLabel(
  modelId: string | null | undefined,
  freeModels?: ReadonlySet<string>,
): string | null {
  const name = formatModelDisplayName(modelId, freeModels);
  const { provider } = extractModelAndProvider(modelId ?? "");
  return name && provider ? `${mapProvider(provider)} · ${name}` : name;
}
