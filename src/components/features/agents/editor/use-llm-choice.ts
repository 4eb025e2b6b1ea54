/*
 * Keeps an editor's choice of LLM profiles in two states: the name last picked, and the allowed
 * ones, either "all" or a list of names. Both get their first value once, from the loaded profile
 * and the backend's list. The default and the available set are then derived from them on each
 * render, and the returned functions work on these derived values as well as on the states.
 */
import type { AgentProfile, LlmProfileList } from "@velquin/agent-server-client";
import { useState } from "react";
import { isLockedDefaultProfile } from "../is-locked-default-profile.ts";
import {
  initialAvailableLlmRefs,
  type LlmRefs,
  resolveDefaultLlmRef,
  sameLlmRefs,
  withDefaultLlmRef,
} from "./llm-refs.ts";

/** The LLM profile that the editor begins with. */
function chooseFirst(
  loaded: AgentProfile | null,
  names: string[] | undefined,
  activeName: string,
): string {
  if (!loaded) return names?.[0] ?? "";
  if (loaded.agent_kind === "acp") return "";
  const own = loaded.llm_profile_ref;
  if (isLockedDefaultProfile(loaded.name)) return activeName || own;
  // A profile whose own model is no longer listed begins with the active one. Without a list
  // nothing can be called missing, so its own name stays.
  return names && !names.includes(own) ? activeName : own;
}

/** Which LLM profiles an agent may use, and with which one its conversations start. */
export function useLlmChoice(loaded: AgentProfile | null, list: LlmProfileList | undefined) {
  const names = list?.profiles.map(({ name }) => name);
  const activeName = list?.active_profile ?? names?.[0] ?? "";
  const [selected, setSelected] = useState(() => chooseFirst(loaded, names, activeName));
  const [refs, setRefs] = useState(() => initialAvailableLlmRefs(loaded, selected, names));

  const resolve = (chosenRefs: LlmRefs, preferred: string) => {
    const defaultRef = resolveDefaultLlmRef(chosenRefs, preferred || activeName, names);
    return { defaultRef, available: withDefaultLlmRef(chosenRefs, defaultRef, names) };
  };
  const { defaultRef, available } = resolve(refs, selected);

  function isChanged(): boolean {
    if (loaded?.agent_kind !== "velquin") return true;
    const { llm_profile_ref: ownRef } = loaded;
    // The loaded choice is resolved in the same way, so that two resolved choices are compared.
    const before = resolve(initialAvailableLlmRefs(loaded, ownRef, names), ownRef);
    return defaultRef !== before.defaultRef || !sameLlmRefs(available, before.available);
  }

  return {
    available,
    defaultRef,
    isChanged,
    toggleAll(isOn: boolean) {
      const first = names?.[0] ?? "";
      setRefs(isOn ? "all" : [first]);
      if (!isOn) setSelected(first);
    },
    toggle(name: string, isOn: boolean) {
      if (available === "all") return;
      // Taking the name out first keeps a second switching on from listing it twice.
      const left = available.filter((ref) => ref !== name);
      setRefs(isOn ? [...left, name] : left);
      // Whoever switches off the default passes it on: with "a" and "b" allowed and "a" the
      // default, "b" follows.
      if (!isOn && name === defaultRef) setSelected(left[0] ?? "");
    },
    /** Makes it the default. */
    choose(name: string) {
      setSelected(name);
      setRefs(withDefaultLlmRef(available, name, names));
    },
    /** The profile has another name now, or is gone, and another one takes its place. */
    replace(oldName: string, newName?: string) {
      const successor = newName ?? names?.find((name) => name !== oldName) ?? "";
      if (selected === oldName) setSelected(successor);
      if (available === "all") return;
      const left = available.filter((ref) => ref !== oldName);
      // With "a" and "b" allowed and "b" selected, renaming "a" to "c" gives "b" and "c"; deleting
      // "a" leaves just "b".
      const isNeeded = selected === oldName || (newName && left.length < available.length);
      setRefs(isNeeded ? [...left, successor] : left);
    },
  };
}

export type LlmChoice = ReturnType<typeof useLlmChoice>;
