/*
 * Joins the list of profiles with the actions on them. Activating and duplicating run here as
 * mutations with toasts, deleting first opens a dialog, and adding and editing are left to the
 * parent. The list gets the query's data and error as they are and decides itself what to show.
 */
import type { AgentProfileSummary } from "@velquin/agent-server-client";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useActivateAgentProfile } from "#/hooks/agent-profiles/use-activate-agent-profile.ts";
import { useAgentProfiles } from "#/hooks/agent-profiles/use-agent-profiles.ts";
import { useCanManageOrgProfiles } from "#/hooks/cloud/use-can-manage-org-profiles.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";
import { AgentProfileList } from "./agent-profile-list.tsx";
import { DeleteAgentProfileModal } from "./delete-agent-profile-modal.tsx";
import { useDuplicateAgentProfile } from "./use-duplicate-agent-profile.ts";

export function AgentProfilesLibrary({
  onAddProfile,
  onEditProfile,
  isOpening,
}: {
  /**
   * Adding and editing only report the wish; the parent opens the editor and tells through
   * isOpening that it is waiting.
   */
  onAddProfile: () => void;
  onEditProfile: (profile: AgentProfileSummary) => void;
  /** The editor comes as soon as the backend has answered. */
  isOpening: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Governs the add button here and, passed down, the edit button and menu of each row.
  const canManage = useCanManageOrgProfiles();
  const { data: list, isError } = useAgentProfiles();
  // Kept whole, because its isPending disables activating in all the rows.
  const activation = useActivateAgentProfile();
  const { mutate: duplicate } = useDuplicateAgentProfile();
  // Null means that no dialog is open. Only the name is kept, which is all that the dialog needs.
  const [nameToDelete, setNameToDelete] = useState<string | null>(null);

  function activateProfile({ id, name }: AgentProfileSummary) {
    // Activation goes by id, so a profile without one is passed over silently.
    if (!id) return;
    activation.mutate(id, {
      onSuccess: () => displaySuccessToast(t(I18nKey.SETTINGS$PROFILE_ACTIVATED, { name })),
      onError: (error) => console.error("Failed to activate agent profile:", error),
    });
  }

  // Goes by name, unlike activation, so it also works for a profile without an id.
  function duplicateProfile({ name }: AgentProfileSummary) {
    duplicate(name, {
      // The name of the copy is found during the mutation, so the toast has to take it from the
      // result.
      onSuccess: (copyName) =>
        displaySuccessToast(t(I18nKey.SETTINGS$PROFILE_DUPLICATED, { name: copyName })),
      onError: () => displayErrorToast(t(I18nKey.ERROR$GENERIC)),
    });
  }

  // Until the query has data, both the profiles and the active id are undefined, and the list
  // shows its spinner or, after a failure, the error.
  return (
    <section className="flex flex-col gap-4">
      <div className="flex flex-wrap items-center gap-2">
        <Typography.H2 className="text-text-tertiary me-auto text-sm">
          {t(I18nKey.SETTINGS$AVAILABLE_PROFILES)}
        </Typography.H2>
        {isOpening && (
          // Most backends answer before it is seen.
          <LoadingSpinner
            size="small"
            className="transition-opacity delay-300 starting:opacity-0"
          />
        )}
        {canManage && (
          <BrandButton
            testId="add-agent-profile"
            type="button"
            variant="primary"
            onClick={onAddProfile}
          >
            {t(I18nKey.SETTINGS$ADD_AGENT_PROFILE)}
          </BrandButton>
        )}
      </div>
      <AgentProfileList
        profiles={list?.profiles}
        hasFailed={isError}
        activeId={list?.active_agent_profile_id}
        canManage={canManage}
        isActivating={activation.isPending}
        onActivate={activateProfile}
        onEdit={onEditProfile}
        onDuplicate={duplicateProfile}
        onDelete={({ name }) => setNameToDelete(name)}
      />
      {nameToDelete !== null && (
        <DeleteAgentProfileModal name={nameToDelete} onClose={() => setNameToDelete(null)} />
      )}
    </section>
  );
}
