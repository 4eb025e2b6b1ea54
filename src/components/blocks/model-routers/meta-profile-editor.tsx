/*
 * Edits one model router, either a new one or one that exists. The fields start from initial and
 * live in local state until they are saved, so cancelling needs no undoing. Whether the name is
 * taken and whether saving is allowed are worked out anew on each render. Saving trims the texts,
 * calls the create or the update mutation and then tells the parent through onSaved. For a new
 * router the user can also pick a provider connection, or add one in a modal without losing what
 * was typed.
 */
import type { MetaProfile } from "@velquin/agent-server-client";
import { type ReactNode, useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { ProviderConnectionModal } from "#/components/blocks/llm/provider-connection-modal.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ProfileNameInput } from "#/components/shared/inputs/profile-name-input.tsx";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useCreateMetaProfile } from "#/hooks/llm-profiles/use-create-meta-profile.ts";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import { useMetaProfiles } from "#/hooks/llm-profiles/use-meta-profiles.ts";
import { useProviderConnections } from "#/hooks/llm-profiles/use-provider-connections.ts";
import { useSaveMetaProfile } from "#/hooks/llm-profiles/use-save-meta-profile.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayRequestErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";
import { formControlMultilineFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { canRoute, normalizeMetaProfileConfig } from "#/utils/profiles/meta-profile-config.ts";
import { isValidProfileName } from "#/utils/profiles/profile-name.ts";

/**
 * The key of the dropdown's entry for no connection, which needs one like the others. A selection
 * reported as null is stored as this too.
 */
const NO_CONNECTION = "";

/** Shown as they are to be written, which would else be taken for places to fill. */
const PLACEHOLDERS = {
  instance_text: "{{ instance_text }}",
  model_table: "{{ model_table }}",
};

/**
 * Only a placeholder of the prompt field, so it is never saved. It is built from the same strings
 * as the help texts, which keeps the spelling in both the same.
 */
const PROMPT_EXAMPLE = `Return JSON with the best model for this task.
${PLACEHOLDERS.model_table}

Task:
${PLACEHOLDERS.instance_text}`;

type TemplateTextProps = {
  testId: string;
  label: string;
  help: ReactNode;
  value: string;
  onChange: (value: string) => void;
  placeholder: string;
  rows: number;
  isDisabled: boolean;
};

/**
 * The value, placeholder and rows reach the textarea through the rest properties, which are spread
 * first so that the attributes written out after them win. The help stands outside of the label
 * and is tied by aria-describedby, so it describes the field without becoming part of its name.
 */
function TemplateText({
  testId,
  label,
  help,
  onChange,
  isDisabled,
  ...attributes
}: TemplateTextProps) {
  // The editor shows two of these fields at once, and each needs an id of its own for its help.
  const helpId = useId();
  return (
    <div className="flex flex-col gap-1.5">
      <label className="flex flex-col gap-2.5">
        <span className="text-sm">{label}</span>
        <textarea
          {...attributes}
          data-testid={testId}
          aria-describedby={helpId}
          spellCheck={false}
          disabled={isDisabled}
          onChange={(event) => onChange(event.target.value)}
          className={cn(formControlMultilineFieldClassName, "font-mono text-xs")}
        />
      </label>
      <p id={helpId} className="text-muted text-xs">
        {help}
      </p>
    </div>
  );
}

type MetaProfileEditorProps = {
  mode: "create" | "edit";
  initial: MetaProfile;
  /** Offers to create the LLM profiles that the router needs, if there is a key for them. */
  createsLlmProfiles?: boolean;
  onSaved: (name: string) => void;
  onCancel: () => void;
};

/** Writes a model router. Not a form of its own, since it also stands inside of others. */
export function MetaProfileEditor({
  mode,
  initial,
  createsLlmProfiles = false,
  onSaved,
  onCancel,
}: MetaProfileEditorProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const isNew = mode === "create";
  // Null means that the name wasn't touched, and initial.name is shown. A name that was cleared is
  // an edit as well, since ?? gives way only to null or undefined, so the old name doesn't jump
  // back in.
  const [editedName, setName] = useState<string | null>(null);
  const name = editedName ?? initial.name;
  // Normalised once, when the editor mounts: a later change of initial has no effect, and another
  // router needs a newly mounted editor. The whole config is kept, including parts without a
  // field, such as the classes.
  const [config, setConfig] = useState(() => normalizeMetaProfileConfig(initial.config));
  // Builds on the config of the current render. Changes that belong together have to go into one
  // call, because a second call in the same event would start from the same old config and drop
  // the first.
  const change = (changed: Partial<typeof config>) => setConfig({ ...config, ...changed });

  const { data: llmProfiles } = useLlmProfiles();
  // Offers the saved LLM profiles, or nothing while they load. Since the dropdown takes custom
  // values, a classifier that matches no profile is still shown as text, with null as the selected
  // key.
  const classifiers = llmProfiles?.profiles.map(({ name: key }) => ({ key, label: key })) ?? [];
  const { data: connections = [] } = useProviderConnections();
  const [chosenConnection, setChosenConnection] = useState<string | null>(null);
  // The user's own choice comes first. Without one, a router that creates LLM profiles gets the
  // first connection: with "a" and "b" loaded that is "a". Otherwise, or with an empty list, it is
  // NO_CONNECTION. Choosing no connection stores that string and not null, so the default doesn't
  // come back.
  const connection =
    chosenConnection ?? ((createsLlmProfiles && connections[0]?.id) || NO_CONNECTION);
  const [isAddingConnection, setIsAddingConnection] = useState(false);

  const create = useCreateMetaProfile();
  const update = useSaveMetaProfile();
  const isSaving = create.isPending || update.isPending;

  const { data: routers } = useMetaProfiles();
  // Only a new router can clash, as the name of an existing one is fixed. The check rests during a
  // save, or the router just created could be taken for its own duplicate if the list is refreshed
  // before the editor closes. Until the list has loaded, no name counts as taken.
  const isTaken =
    isNew && !isSaving && routers?.meta_profiles.some((router) => router.name === name.trim());
  const canSave =
    !isSaving && !isTaken && isValidProfileName(name, { isRequired: true }) && canRoute(config);

  async function save() {
    // The config is spread first, so that parts without a field are sent back unchanged. Then the
    // texts are trimmed: "  judge " becomes "judge", and a model table of nothing but blanks
    // becomes null.
    const saved = {
      ...config,
      classifier_model: config.classifier_model.trim(),
      prompt_template: config.prompt_template.trim(),
      model_table: config.model_table.trim() || null,
    };
    try {
      if (isNew) {
        const connectionId = connection || null;
        // The creation can succeed while later steps fail. Those failures come back as a list and
        // don't reject the promise.
        const { laterErrors } = await create.mutateAsync({ name, config: saved, connectionId });
        for (const error of laterErrors) displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC));
        // The router exists by now, so the editor is left in spite of the errors. They have been
        // shown one by one, and the message of success is skipped.
        if (laterErrors.length > 0) return onSaved(name);
      } else await update.mutateAsync({ name, config: saved });
      displaySuccessToast(t(I18nKey.SETTINGS$META_PROFILE_SAVED, { name }));
      onSaved(name);
    } catch (error) {
      // A rejected request ends here without calling onSaved. The editor stays open with
      // everything that was typed, ready for another try.
      displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC));
    }
  }

  // The buttons written here have the type "button", because a plain one would submit the form
  // that may surround the editor. The name is locked outside of creation, since an update finds
  // its router by it. A connection added in the modal is selected by its id as soon as it is
  // saved.
  return (
    <section data-testid="meta-profile-editor" className="flex flex-col gap-5">
      <h2 className="text-contrast text-base font-medium">
        {t(isNew ? I18nKey.SETTINGS$NEW_META_PROFILE : I18nKey.SETTINGS$EDIT_META_PROFILE)}
      </h2>
      <ProfileNameInput
        testId="meta-profile-name"
        value={name}
        onChange={setName}
        isDisabled={!isNew || isSaving}
        isRequired
        error={isTaken && t(I18nKey.SETTINGS$META_PROFILE_NAME_TAKEN)}
        onKeyDown={(event) => {
          // Enter in an input of one line would submit a surrounding form.
          if (event.key === "Enter") event.preventDefault();
        }}
      />
      <div className="flex flex-col gap-1.5">
        <SettingsDropdownInput
          testId="meta-profile-classifier"
          label={t(I18nKey.SETTINGS$META_PROFILE_CLASSIFIER)}
          items={classifiers}
          selectedKey={
            classifiers.some(({ key }) => key === config.classifier_model)
              ? config.classifier_model
              : null
          }
          inputValue={config.classifier_model}
          onInputChange={(classifier_model) => change({ classifier_model })}
          allowsCustomValue
          isDisabled={isSaving}
        />
        <p className="text-muted text-xs">{t(I18nKey.SETTINGS$META_PROFILE_CLASSIFIER_HELP)}</p>
      </div>
      <TemplateText
        testId="meta-profile-prompt"
        label={t(I18nKey.SETTINGS$META_PROFILE_PROMPT_TEMPLATE)}
        help={t(I18nKey.SETTINGS$META_PROFILE_PROMPT_TEMPLATE_HELP, PLACEHOLDERS)}
        placeholder={PROMPT_EXAMPLE}
        rows={8}
        value={config.prompt_template}
        onChange={(prompt_template) => change({ prompt_template })}
        isDisabled={isSaving}
      />
      <TemplateText
        testId="meta-profile-model-table"
        label={t(I18nKey.SETTINGS$META_PROFILE_MODEL_TABLE)}
        help={t(I18nKey.SETTINGS$META_PROFILE_MODEL_TABLE_HELP, PLACEHOLDERS)}
        placeholder={t(I18nKey.SETTINGS$META_PROFILE_MODEL_TABLE_PLACEHOLDER)}
        rows={5}
        value={config.model_table}
        onChange={(model_table) => change({ model_table })}
        isDisabled={isSaving}
      />
      {isNew && (
        <div className="flex flex-col gap-1.5">
          <div className="flex flex-col gap-2 sm:flex-row sm:items-end">
            <SettingsDropdownInput
              testId="meta-profile-connection"
              label={t(I18nKey.SETTINGS$META_PROFILE_CREATE_ROUTER_PROFILES)}
              items={[
                {
                  key: NO_CONNECTION,
                  label: t(I18nKey.SETTINGS$META_PROFILE_ROUTER_CONNECTION_NONE),
                },
                ...connections.map(({ id, display_name, provider }) => ({
                  key: id,
                  label: `${display_name} (${provider})`,
                })),
              ]}
              selectedKey={connection}
              onSelectionChange={(key) => setChosenConnection(key ?? NO_CONNECTION)}
              isClearable={false}
              isDisabled={isSaving}
            />
            <BrandButton
              testId="add-provider-connection"
              type="button"
              variant="secondary"
              isDisabled={isSaving}
              onClick={() => setIsAddingConnection(true)}
              className="shrink-0"
            >
              {t(I18nKey.SETTINGS$PROVIDER_CONNECTION_ADD)}
            </BrandButton>
          </div>
          <p className="text-muted text-xs">
            {t(I18nKey.SETTINGS$META_PROFILE_CREATE_ROUTER_PROFILES_HELP)}
          </p>
          <ProviderConnectionModal
            isCreate={isAddingConnection}
            onClose={() => setIsAddingConnection(false)}
            onSaved={({ id }) => setChosenConnection(id)}
          />
        </div>
      )}
      <div className="flex justify-end gap-2">
        <BrandButton type="button" variant="secondary" isDisabled={isSaving} onClick={onCancel}>
          {t(I18nKey.BUTTON$CANCEL)}
        </BrandButton>
        <BrandButton
          testId="save-meta-profile"
          type="button"
          variant="primary"
          isDisabled={!canSave}
          aria-busy={isSaving}
          onClick={save}
          startContent={isSaving && <LoadingSpinner size="small" />}
        >
          {t(I18nKey.BUTTON$SAVE)}
        </BrandButton>
      </div>
    </section>
  );
}
