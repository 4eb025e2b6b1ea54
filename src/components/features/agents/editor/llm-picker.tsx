/*
 * Shows the LLM choices, or an alert when there are no profiles or they can't be read, and opens
 * the dialogs for adding, editing and deleting one. The state here only says which profile a
 * dialog is about. The selection lives in `choice`, which is told of each saved or deleted profile
 * so that it can follow.
 */
import type { LlmProfileList, LlmProfileSummary } from "@velquin/agent-server-client";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useCanManageOrgProfiles } from "#/hooks/cloud/use-can-manage-org-profiles.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { DeleteLlmProfileModal } from "../llm-profiles/delete-llm-profile-modal.tsx";
import { LlmProfileDialog } from "../llm-profiles/llm-profile-dialog.tsx";
import { LlmChoices } from "./llm-choices.tsx";
import type { LlmChoice } from "./use-llm-choice.ts";

/** Chooses the models of an agent, and lets the user add and change them on the spot. */
export function LlmPicker({
  list,
  choice,
  isDefaultProfile,
}: {
  /** Absent when the profiles can't be read. */
  list: LlmProfileList | undefined;
  choice: LlmChoice;
  isDefaultProfile: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Without this right, the edit and delete handlers and the add button are all left out, so
  // nothing sets the two states below and both dialogs keep getting null.
  const canManage = useCanManageOrgProfiles();
  // A summary stands for editing that profile, "new" for adding one, and null for neither.
  const [target, setTarget] = useState<LlmProfileSummary | "new" | null>(null);
  const [profileToDelete, setProfileToDelete] = useState<LlmProfileSummary | null>(null);

  return (
    <div className="flex flex-col items-stretch gap-3">
      {list && list.profiles.length > 0 ? (
        <LlmChoices
          profiles={list.profiles}
          choice={choice}
          {...(canManage && { onEdit: setTarget, onDelete: setProfileToDelete })}
        />
      ) : (
        <>
          <span className="text-sm">{t(I18nKey.SETTINGS$AGENT_PROFILE_LLM_LABEL)}</span>
          <p role="alert" className="text-danger text-sm">
            {t(list ? I18nKey.SETTINGS$AGENT_PROFILE_NO_LLM : I18nKey.SETTINGS$PROFILES_LOAD_ERROR)}
          </p>
        </>
      )}
      {isDefaultProfile && (
        <p className="text-muted text-xs">{t(I18nKey.SETTINGS$AGENT_PROFILE_DEFAULT_LLM_NOTE)}</p>
      )}
      {canManage && (
        <BrandButton
          testId="add-llm-profile"
          type="button"
          variant="secondary"
          onClick={() => setTarget("new")}
        >
          {t(I18nKey.SETTINGS$ADD_LLM_PROFILE)}
        </BrandButton>
      )}
      <LlmProfileDialog
        target={target}
        onSaved={(name, previousName) => {
          // Without a previous name the profile is new and is chosen at once. After "a" has been
          // renamed to "b", `replace("a", "b")` carries the choice over; a deletion passes the old
          // name alone.
          if (previousName === null) choice.choose(name);
          else choice.replace(previousName, name);
        }}
        onClose={() => setTarget(null)}
      />
      <DeleteLlmProfileModal
        profile={profileToDelete}
        onClose={() => setProfileToDelete(null)}
        onDeleted={(name) => choice.replace(name)}
      />
    </div>
  );
}
