/*
 * Gathers what the slash menu can offer and hands it to useCaretMenu. Skills, profiles, sandbox
 * support and free models go into one list for each kind of slash word; findSlashWord names the
 * kind, and filterCommands narrows that list by the query.
 */
import { type RefObject, useMemo } from "react";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import { useComposerSkills } from "#/hooks/skills/use-composer-skills.ts";
import { useFreeModels } from "#/stores/free-models-store.ts";
import { useCaretMenu } from "../caret-menu/use-caret-menu.ts";
import {
  filterCommands,
  findSlashWord,
  listCommands,
  listProfileCommands,
} from "./slash-command-items.ts";

/** Offers commands and skills for a word that begins with "/", and profiles after "/model". */
export function useSlashCommandMenu(inputRef: RefObject<HTMLTextAreaElement | null>) {
  const hasSandbox = offers(useActiveBackend().backend, "sandboxes");
  const { data: skills } = useComposerSkills();
  const { data: list } = useLlmProfiles();
  const freeModels = useFreeModels();
  // Keeps the lists between keystrokes, as building them means stripping and cutting the texts of
  // all skills. Until skills and profiles have loaded, the built-in commands are offered alone.
  const items = useMemo(
    () => ({
      command: listCommands(skills ?? [], { hasSandbox }),
      "model-profile": listProfileCommands(list?.profiles ?? [], freeModels),
    }),
    [skills, hasSandbox, list, freeModels],
  );
  return useCaretMenu({
    inputRef,
    findWord: findSlashWord,
    listItems: ({ kind, query }) => filterCommands(items[kind], query),
    toText: ({ command }) => command,
    closesOnMove: true,
  });
}
