/*
 * Lets the user create a secret or edit a stored one. What the user types is kept as changes laid
 * over defaults; from the merged draft come the validity, the button's label and the data that a
 * submit sends as an update or a create. Both mutations share one key, by which the form knows
 * that it is busy, even if it was mounted after the save began. A save reports the secret and
 * closes the form, while a taken name leaves it open with an error.
 */
import { type MutationKey, useIsMutating } from "@tanstack/react-query";
import type { SecretSummary } from "@velquin/agent-server-client";
import { type FormEvent, useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { useCreateSecret } from "#/hooks/secrets/use-create-secret.ts";
import { useSearchSecrets } from "#/hooks/secrets/use-search-secrets.ts";
import { useUpdateSecret } from "#/hooks/secrets/use-update-secret.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { SecretFormDraft } from "#/stores/secret-request-draft-store.ts";
import { isValidSecretName } from "./secret-name.ts";
import { SecretNameInput } from "./secret-name-input.tsx";
import { SecretValueInput } from "./secret-value-input.tsx";

type SecretFormProps = {
  mode: "add" | "edit";
  /** The name of the one that is edited. */
  selectedSecret: string | null;
  /** Called to close the form, also after a save. */
  onCancel: () => void;
  /**
   * Runs before onCancel, so the owner has the secret by the time it closes the form.
   */
  onSaved?: (secret: SecretSummary) => void;
  /** A suggestion for a new secret. */
  defaultName?: string;
  /**
   * Without it, a failed save closes the form through onCancel, just as a successful one does.
   */
  keepOpenOnError?: boolean;
  /** Whether a new secret may take the place of the one that has the suggested name. */
  allowReplaceDefaultName?: boolean;
  /** What an earlier form held. */
  initialDraft?: SecretFormDraft;
  /**
   * Gets the whole draft at each edit, defaults included, so it can be handed back later as
   * initialDraft.
   */
  onDraftChange?: (draft: SecretFormDraft) => void;
  /** Tells a form that has come back of a save that the last one began. */
  mutationKey?: MutationKey;
};

/** Adds a secret, or changes one. A stored value is never shown. */
export function SecretForm(props: SecretFormProps) {
  const { mode, selectedSecret, defaultName } = props;
  // Another mode, secret or suggestion gives another key, so React mounts the fields anew and
  // drops typed text and errors. As JSON, a null and a secret named "null" stay different.
  return <SecretFields key={JSON.stringify([mode, selectedSecret, defaultName])} {...props} />;
}

function SecretFields({
  mode,
  selectedSecret,
  onCancel,
  onSaved,
  defaultName = "",
  keepOpenOnError = false,
  allowReplaceDefaultName = false,
  initialDraft,
  onDraftChange,
  mutationKey,
}: SecretFormProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const id = useId();
  const secrets = useSearchSecrets().data;
  // Everything below chooses between editing and adding by this name, not by the mode.
  const editedName = mode === "edit" ? selectedSecret : null;
  const storedDescription =
    secrets.find(({ name }) => name === editedName)?.description?.trim() ?? "";

  // Until it is edited, the description follows the list, which may come later than the form.
  const [changes, setChanges] = useState<Partial<SecretFormDraft>>(initialDraft ?? {});
  // The changes come last and so win over the defaults. A field that the user has emptied counts
  // as changed, so a cleared description doesn't come back from the list.
  const draft: SecretFormDraft = {
    name: editedName ?? defaultName,
    description: storedDescription,
    value: "",
    showValue: false,
    ...changes,
  };
  const change = (next: Partial<SecretFormDraft>) => {
    setChanges({ ...changes, ...next });
    onDraftChange?.({ ...draft, ...next });
  };

  const [error, setError] = useState<I18nKey | null>(null);
  // Without a key from the owner, the generated id keeps this form from looking busy because of
  // another one.
  const key = mutationKey ?? ["secret-form", id];
  // Counts the running mutations of the whole query client, not just those begun by this instance.
  const isBusy = useIsMutating({ mutationKey: key }) > 0;
  const options = {
    mutationKey: key,
    onSuccess(secret: SecretSummary) {
      onSaved?.(secret);
      onCancel();
    },
    onError() {
      if (!keepOpenOnError) onCancel();
    },
  };
  const create = useCreateSecret(options);
  const update = useUpdateSecret(options);

  const name = draft.name.trim();
  const value = draft.value.trim();
  // Checks the name as typed, so "a " is refused instead of quietly becoming "a". An empty one
  // isn't invalid, only incomplete.
  const isNameInvalid = draft.name !== "" && !isValidSecretName(draft.name);
  // The button tells, so the user knows.
  const isReplacing =
    !editedName &&
    allowReplaceDefaultName &&
    name === defaultName &&
    secrets.some((secret) => secret.name === name);
  // An edit needs a name and at least one difference; a new secret needs both name and value. With
  // the name and description unchanged, a value of two spaces trims to "" and isn't enough for an
  // edit.
  const isComplete = editedName
    ? name !== "" &&
      (name !== editedName || draft.description !== storedDescription || value !== "")
    : name !== "" && value !== "";

  function submit(event: FormEvent) {
    event.preventDefault();
    if (isBusy || isNameInvalid || !isComplete) return;
    const description = draft.description || undefined;
    const onResult = {
      // Unlike the callbacks in the options, this one gets a boolean: false means that the name
      // belongs to another secret and nothing was saved.
      onSuccess: (isSaved: boolean) => {
        if (!isSaved) setError(I18nKey.SECRETS$SECRET_ALREADY_EXISTS);
      },
    };
    // In an edit, a blank value goes as undefined, which keeps the stored one. A new secret goes
    // with mayReplace false unless the button has announced a replacement, so a list that is late
    // or incomplete can't lead to a silent overwrite.
    if (editedName) {
      const edit = { secretToEdit: editedName, name, description, value: value || undefined };
      update.mutate(edit, onResult);
    } else create.mutate({ name, value, description, mayReplace: isReplacing }, onResult);
  }

  return (
    <form
      onSubmit={submit}
      data-testid={`${mode}-secret-form`}
      className="flex w-full min-w-0 flex-col gap-4"
    >
      <SecretNameInput
        value={draft.name}
        onChange={(text) => {
          // The error was about the former name, so it goes as soon as the name is edited.
          setError(null);
          change({ name: text });
        }}
        error={error && t(error)}
      />
      <SecretValueInput
        {...(editedName && { label: t(I18nKey.SECRETS$SECRET_VALUE_LEAVE_BLANK) })}
        isRequired={!editedName}
        isDisabled={isBusy}
        value={draft.value}
        onChange={(text) => change({ value: text })}
        isShown={draft.showValue}
        onShownChange={(showValue) => change({ showValue })}
      />
      <SettingsInput
        testId="description-input"
        name="secret-description"
        label={t(I18nKey.FORM$DESCRIPTION)}
        showOptionalTag
        value={draft.description}
        onChange={(description) => change({ description })}
      />
      <div className="flex flex-wrap justify-end gap-2">
        <BrandButton
          type="button"
          variant="secondary"
          testId="cancel-button"
          isDisabled={isBusy}
          onClick={onCancel}
        >
          {t(I18nKey.BUTTON$CANCEL)}
        </BrandButton>
        <BrandButton
          type="submit"
          variant="primary"
          testId="submit-button"
          isDisabled={isBusy || isNameInvalid || !isComplete}
          aria-busy={isBusy}
        >
          {t(editedName || isReplacing ? I18nKey.SECRETS$EDIT_SECRET : I18nKey.SECRETS$ADD_SECRET)}
        </BrandButton>
      </div>
    </form>
  );
}
