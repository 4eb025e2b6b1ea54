/*
 * Builds the radio list in which an agent's router is picked, from fixed rows and one row for each
 * profile. The list works with string names, so "no router" travels through it under a placeholder
 * name and is turned back into null before `onSelected` hears of it. The component keeps no choice
 * of its own: what is marked comes from `selectedRouter`, and the parent has to pass the new value
 * back.
 */
import type { MetaProfileSummary } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { RadioChoiceList } from "#/components/shared/inputs/radio-choice-list.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { FIRST_ROUTER } from "#/utils/profiles/meta-profile-config.ts";

/**
 * Stands in for null, since a row needs a name. A `selectedRouter` of null or undefined marks this
 * row.
 */
const ROUTER_OFF_CHOICE = "__off__";

export type RouterChoice = {
  /** A name, "__first__", or null for none. */
  selectedRouter?: string | null;
  /**
   * The row for `FIRST_ROUTER` exists only when this is set, so a caller that may pass that value
   * as `selectedRouter` has to set it too.
   */
  showFirstRouter?: boolean;
  /** The agent still names it, but it is gone. */
  missingRouter?: string | null;
  onSelected?: (router: string | null) => void;
};

type RouterChoiceListProps = RouterChoice & {
  profiles: MetaProfileSummary[];
  onEdit: (name: string) => void;
  onDelete: (name: string) => void;
};

/** Chooses the model router of an agent. */
export function RouterChoiceList({
  profiles,
  selectedRouter,
  showFirstRouter = false,
  missingRouter,
  onSelected,
  onEdit,
  onDelete,
}: RouterChoiceListProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // For rows that come from no entry of `profiles`. They carry a label of their own, and no
  // classifier model as description.
  const fixed = (name: string, label: string) => ({ name, label, selectable: false });
  // A deleted router gets a row at the end. With `selectedRouter` and `missingRouter` both "fast"
  // and no such profile left, the mark would otherwise have no row to sit on.
  return (
    <RadioChoiceList
      testId="meta-profile-choice"
      name="meta-profile"
      label={t(I18nKey.SETTINGS$NAV_META_LLM)}
      choices={[
        fixed(ROUTER_OFF_CHOICE, t(I18nKey.SETTINGS$AGENT_PROFILE_ROUTER_OFF)),
        ...(showFirstRouter
          ? [fixed(FIRST_ROUTER, t(I18nKey.SETTINGS$AGENT_PROFILE_ROUTER_FIRST))]
          : []),
        ...profiles.map(({ name, classifier_model }) => ({ name, description: classifier_model })),
        ...(missingRouter ? [fixed(missingRouter, missingRouter)] : []),
      ]}
      selected={selectedRouter ?? ROUTER_OFF_CHOICE}
      onSelect={(name) => onSelected?.(name === ROUTER_OFF_CHOICE ? null : name)}
      onEdit={onEdit}
      onDelete={onDelete}
    />
  );
}
