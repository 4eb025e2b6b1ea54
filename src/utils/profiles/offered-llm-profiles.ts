/*
 * Joins the user's LLM profiles with those of a conversation's server, and tells which of them the
 * conversation has already. Both steps compare models without regard to case or outer spaces,
 * through normalizeModel.
 */
import type { LlmProfileSummary } from "@velquin/agent-server-client";

type Entry = { name?: string | null; model?: string | null };

export type OfferedLlmProfile = {
  name: string;
  model: string;
  /** Known only to the server that runs the conversation. */
  isConversationOnly: boolean;
};

/** What a running conversation can switch to already. */
export type ConversationModels = { names: ReadonlySet<string>; models: ReadonlySet<string> };

const normalizeModel = (model: string | null | undefined) => model?.trim().toLowerCase() ?? "";

/**
 * A profile without a model is known by its name. The prefix keeps the name "gpt-4o" apart from a
 * model "gpt-4o".
 */
const toKey = ({ name, model }: LlmProfileSummary) => normalizeModel(model) || `name:${name}`;

/** The user's own profiles, and what else the conversation's server has. */
export function mergeOfferedLlmProfiles(
  own: LlmProfileSummary[],
  ofConversation: LlmProfileSummary[],
): OfferedLlmProfile[] {
  const keys = new Set(own.map(toKey));
  const others = ofConversation.filter((profile) => {
    const key = toKey(profile);
    if (keys.has(key)) return false;
    // Remembered, so that a second server profile with the same model is dropped too.
    keys.add(key);
    return true;
  });
  const offer =
    (isConversationOnly: boolean) =>
    ({ name, model }: LlmProfileSummary) => ({ name, model, isConversationOnly });
  return [...own.map(offer(false)), ...others.map(offer(true))];
}

export function toConversationModels(entries: Entry[]): ConversationModels {
  // Empty texts are left out. Otherwise a single entry without a model would make each profile
  // without one look added.
  const fill = (texts: (string | undefined)[]) =>
    new Set(texts.filter((text): text is string => Boolean(text)));
  return {
    names: fill(entries.map(({ name }) => name?.trim())),
    models: fill(entries.map(({ model }) => normalizeModel(model))),
  };
}

export function isAlreadyAdded(
  { names, models }: ConversationModels,
  profile: { name: string; model: string; isConversationOnly?: boolean },
): boolean {
  return (
    profile.isConversationOnly === true ||
    names.has(profile.name.trim()) ||
    models.has(normalizeModel(profile.model))
  );
}
