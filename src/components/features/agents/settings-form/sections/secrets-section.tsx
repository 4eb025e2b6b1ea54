/*
 * Lets the user choose which secrets an agent gets, and add or delete stored secrets beside that
 * choice. The choice belongs to the parent and changes through onChange, while the component
 * itself keeps the names deleted here, the name awaiting confirmation and whether the add form is
 * open. The list joins the stored secrets with names that are merely referred to. A deletion goes
 * from the list to the modal and then to the server, and the list and the choice change after it
 * has succeeded.
 */
import type { SecretSummary } from "@velquin/agent-server-client";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { SecretForm } from "#/components/blocks/secrets/secret-form.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ProfileScopeList } from "#/components/shared/inputs/profile-scope-list.tsx";
import { ConfirmationModal } from "#/components/shared/modals/confirmation-modal.tsx";
import { useDeleteSecret } from "#/hooks/secrets/use-delete-secret.ts";
import { useSearchSecrets } from "#/hooks/secrets/use-search-secrets.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";
import { type ScopeChoice, withName } from "../agent-settings-state.ts";
import { AgentSettingsSection } from "../agent-settings-section.tsx";
import { ScopeField } from "./scope-field.tsx";
import { SectionHint } from "./section-notes.tsx";

type SecretsSectionProps = {
  choice: ScopeChoice;
  onChange: (choice: ScopeChoice) => void;
  /** What the profile names, also when there is no such secret. */
  loadedNames: string[];
  /** What an external agent signs in with. It can be chosen before it is saved. */
  credentialNames: string[];
  /** Whether the agent has every secret, whatever is chosen. */
  hasAll: boolean;
  isDisabled: boolean;
};

export function SecretsSection({
  choice,
  onChange,
  loadedNames,
  credentialNames,
  hasAll,
  isDisabled,
}: SecretsSectionProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: secrets } = useSearchSecrets();
  const { mutate: deleteSecret, isPending: isDeleting } = useDeleteSecret();
  const [nameToDelete, setNameToDelete] = useState<string | null>(null);
  // Needed because loadedNames and credentialNames may still hold a deleted name, which would
  // otherwise come straight back as an entry without a stored secret.
  const [deletedNames, setDeletedNames] = useState<string[]>([]);
  const [isAdding, setIsAdding] = useState(false);

  const existing = secrets.filter(({ name }) => !deletedNames.includes(name));
  const existingNames = existing.map(({ name }) => name);
  // A set, as one name can come from several sources. With A and B stored, B and C loaded and C
  // chosen, the items are A, B and C, each once.
  const others = new Set([...loadedNames, ...choice.names, ...credentialNames]);
  // A name without a stored secret becomes a bare entry, so that the user still sees it and can
  // switch it off.
  const items = [
    ...existing,
    ...[...others]
      .filter((name) => !existingNames.includes(name) && !deletedNames.includes(name))
      .map((name) => ({ name })),
  ];

  function confirmDeletion(name: string) {
    // The modal closes on success alone. After a failure nameToDelete stays set, so the user can
    // confirm again or cancel.
    deleteSecret(name, {
      onSuccess() {
        // The name has to leave the choice as well, or the profile would go on naming a secret
        // that is gone.
        setDeletedNames((names) => withName(names, name, true));
        onChange({ ...choice, names: withName(choice.names, name, false) });
        setNameToDelete(null);
      },
      onError: (error) => displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC)),
    });
  }

  function noteCreated({ name }: SecretSummary) {
    // A secret can be created under a name that was deleted here before; unless the name is taken
    // off this list, the new secret would stay hidden.
    setDeletedNames((names) => withName(names, name, false));
    // A secret added while choosing is chosen at once. In the other mode the names are left alone,
    // as they do not decide anything there.
    if (choice.mode === "custom")
      onChange({ ...choice, names: withName(choice.names, name, true) });
  }

  const label = t(I18nKey.SETTINGS$AGENT_PROFILE_SECRETS);
  // Names that are only referred to cannot be deleted, as nothing is stored under them.
  const deletion = { onDelete: setNameToDelete, deletableNames: existingNames };
  const hint =
    choice.mode === "custom"
      ? I18nKey.SETTINGS$AGENT_PROFILE_SECRETS_CHOOSE_HINT
      : I18nKey.SETTINGS$AGENT_PROFILE_SECRETS_ALL_HINT;
  // With hasAll the list shows every item as selected and gets no handler for toggling, so it
  // serves for reading and deleting only. Otherwise ScopeField edits the choice, and a first
  // choice begins with the names chosen so far plus the credentials, without duplicates.
  return (
    <AgentSettingsSection testId="agent-secrets-section" title={label}>
      {hasAll ? (
        <>
          <SectionHint>{t(I18nKey.SETTINGS$AGENT_PROFILE_DEFAULT_SECRETS_NOTE)}</SectionHint>
          <ProfileScopeList
            {...deletion}
            testId="agent-secrets"
            items={items}
            selected={items.map(({ name }) => name)}
            isDeleteDisabled={isDisabled}
          />
        </>
      ) : (
        <>
          <ScopeField
            {...deletion}
            testId="agent-secrets"
            label={label}
            modes={{
              standard: t(I18nKey.SETTINGS$AGENT_PROFILE_SECRETS_ALL),
              custom: t(I18nKey.SETTINGS$AGENT_PROFILE_SECRETS_CHOOSE),
            }}
            items={items}
            emptyText={t(I18nKey.SETTINGS$AGENT_PROFILE_SECRETS_NONE)}
            choice={choice}
            onChange={onChange}
            getFirstNames={() => [...new Set([...choice.names, ...credentialNames])]}
            isDisabled={isDisabled}
          />
          <SectionHint>{t(hint)}</SectionHint>
        </>
      )}
      <div>
        {isAdding ? (
          <SecretForm
            mode="add"
            selectedSecret={null}
            keepOpenOnError
            onSaved={noteCreated}
            onCancel={() => setIsAdding(false)}
          />
        ) : (
          <BrandButton
            testId="agent-secrets-add"
            type="button"
            variant="secondary"
            isDisabled={isDisabled}
            onClick={() => setIsAdding(true)}
          >
            {t(I18nKey.SECRETS$ADD_A_SECRET)}
          </BrandButton>
        )}
      </div>
      {nameToDelete !== null && (
        <ConfirmationModal
          text={`${t(I18nKey.SECRETS$CONFIRM_DELETE_KEY)} ${t(I18nKey.SETTINGS$SHARED_RESOURCE_DELETE_WARNING)}`}
          confirmText={t(I18nKey.BUTTON$DELETE)}
          isDestructive
          isConfirming={isDeleting}
          onConfirm={() => confirmDeletion(nameToDelete)}
          onCancel={() => setNameToDelete(null)}
        />
      )}
    </AgentSettingsSection>
  );
}
