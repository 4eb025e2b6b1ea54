import { useState } from "react";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { deriveProfileNameFromModel } from "#/utils/profiles/profile-name.ts";
import type { StoredLlmProfile } from "./store-llm-profile.ts";

/** The name in an editor. A new profile is named after its model until the user has typed a name. */
export function useProfileName(openedName: string | null, stored: StoredLlmProfile) {
  const { data: list } = useLlmProfiles();
  const [typedName, setTypedName] = useState(openedName);
  const [suggestedName, setSuggestedName] = useState("");

  const isTaken = (name: string) =>
    name !== stored.name &&
    name !== stored.requestedName &&
    list?.profiles.some((other) => other.name === name) === true;
  const name = typedName ?? stored.requestedName ?? (isTaken(suggestedName) ? "" : suggestedName);

  /** To be told of every change of the form. */
  const followModel = (model: unknown) => {
    if (openedName !== null || !isFilledText(model)) return;
    setSuggestedName(deriveProfileNameFromModel(model));
    // Whoever has emptied the field is free to type first.
    setTypedName((typed) => typed || null);
  };

  return { name, isTaken: isTaken(name), setName: setTypedName, followModel };
}
