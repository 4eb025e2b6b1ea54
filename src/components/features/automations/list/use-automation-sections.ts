/*
 * Settles which grouping applies and sorts the automations into its sections. The stored choice is
 * read once, on mount, and setGroupBy updates both the state and the store.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Automation } from "#/types/automation.ts";
import {
  AUTOMATION_GROUP_BY_OPTIONS,
  type AutomationGroupBy,
  groupByStatus,
  groupByTag,
  readAutomationsGroupBy,
  writeAutomationsGroupBy,
} from "./automation-sections.ts";
import { useOwnerSections } from "./use-owner-sections.ts";

type SectionOptions = { hasTags: boolean; currentUserId: string | null };

/** Puts the automations below headings, by what the user has chosen as far as the backend has it. */
export function useAutomationSections(
  automations: readonly Automation[],
  { hasTags, currentUserId }: SectionOptions,
) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [chosen, setChosen] = useState(readAutomationsGroupBy);
  const isOffered = { status: true, tag: hasTags, owner: currentUserId !== null };
  // Leaves the choice itself alone: a stored "tag" shows as "status" while hasTags is false, and
  // applies again once it is true.
  const groupBy = isOffered[chosen] ? chosen : "status";
  const ownerSections = useOwnerSections(automations, {
    enabled: groupBy === "owner",
    currentUserId,
  });
  // Grouping by owner comes from the hook above; while that gives null or undefined, the status
  // sections stand in.
  const group = groupBy === "tag" ? groupByTag : groupByStatus;
  return {
    sections: ownerSections ?? group(automations, t),
    groupBy,
    groupByOptions: AUTOMATION_GROUP_BY_OPTIONS.filter((option) => isOffered[option]),
    setGroupBy(value: AutomationGroupBy) {
      setChosen(value);
      writeAutomationsGroupBy(value);
    },
  };
}
