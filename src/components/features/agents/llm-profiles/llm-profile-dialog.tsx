/*
 * Shows the language model profile editor in a dialog, for a new profile or a stored one, and
 * passes its callbacks through.
 */
import type { LlmProfileSummary } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { LlmProfileEditor } from "./llm-profile-editor.tsx";

export function LlmProfileDialog({
  target,
  onSaved,
  onClose,
}: {
  /** The profile to change, or a new one; absent, nothing is open. */
  target: LlmProfileSummary | "new" | null;
  onSaved: (name: string, previousName: string | null) => void;
  /**
   * Called after a finished save too, because the editor closes itself through onCancel.
   */
  onClose: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Null keeps the dialog closed, "new" opens an editor without a profile, and a summary opens one
  // that loads the full profile by its name.
  const isNew = target === "new";
  return (
    <SettingsDialog
      isOpen={target !== null}
      width="xl"
      testId="llm-profile-dialog"
      title={t(isNew ? I18nKey.SETTINGS$ADD_LLM_PROFILE : I18nKey.SETTINGS$EDIT_LLM_PROFILE)}
      closeOnBackdropClick={false}
      onClose={onClose}
    >
      <LlmProfileEditor
        initialProfile={isNew ? undefined : (target ?? undefined)}
        onSavedProfile={onSaved}
        onCancel={onClose}
      />
    </SettingsDialog>
  );
}
