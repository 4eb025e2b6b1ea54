/*
 * Edits the git sync settings and saves only what differs. The user's edits lie over the texts
 * first shown, and each render derives the pending change from both and the current status. A
 * submit may first ask for consent, then checks the connection if that changed, then saves, and
 * finally starts a sync if the second button was used. A failed check stops the first attempt but
 * not a repeated one with the same connection.
 */
import { Settings } from "lucide-react";
import { type SubmitEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { SettingsSectionCard } from "#/components/blocks/automations/settings-section-card.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { ConfirmationModal } from "#/components/shared/modals/confirmation-modal.tsx";
import { useCheckGitSyncConfig, useUpdateGitSyncConfig } from "#/hooks/automations/use-git-sync.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { GitSyncChange, GitSyncStatus } from "#/types/automation.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";
import {
  buildGitSyncChange,
  getConnectionKey,
  isRewritingRepository,
  isSyncOnByDefault,
  type GitSyncEdits,
  NO_EDITS,
  readShownTexts,
} from "./git-sync-edits.ts";
import { FieldWithHelp, SecretField, SwitchWithHelp } from "./git-sync-fields.tsx";

/**
 * Both buttons submit the same form; this name tells the handler which one was pressed.
 */
const SAVE_AND_SYNC_SUBMITTER_NAME = "git-sync-save-and-sync";

type GitSyncConfigFormProps = {
  status: GitSyncStatus;
  /** Called with the status after a save that is to be followed by a sync. */
  onSyncNow: (saved: GitSyncStatus) => void;
};

/** Edits where the automations are kept. What git can't reach is told before it is saved. */
export function GitSyncConfigForm({ status, onSyncNow }: GitSyncConfigFormProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const check = useCheckGitSyncConfig();
  const save = useUpdateGitSyncConfig();
  // Later answers leave alone what somebody may be typing.
  const [shown, setShown] = useState(() => readShownTexts(status));
  // Holds just what the user has touched, so an untouched field can be told from one set to its
  // old value.
  const [edits, setEdits] = useState<GitSyncEdits>(NO_EDITS);
  // The key records which connection failed, so that submitting the same one again counts as a
  // decision to save it anyway.
  const [checkFailure, setCheckFailure] = useState<{ key: string; detail: string } | null>(null);

  /** A save that waits for the user's consent. */
  const [asked, setAsked] = useState<{ isSyncWanted: boolean } | null>(null);

  const change = buildGitSyncChange(edits, shown, status);
  // An explicit false is kept by ??; the default applies only while the switch is untouched.
  const isEnabled = edits.enabled ?? isSyncOnByDefault(edits, status);
  const isBusy = check.isPending || save.isPending;
  // An empty change has nothing to save, and a check or save under way blocks another submit.
  const canSave = Object.keys(change).length > 0 && !isBusy;

  const edit = (changes: Partial<GitSyncEdits>) =>
    setEdits((current) => ({ ...current, ...changes }));
  // The edited text wins, then the shown one, then an empty string. If "main" is shown and the
  // user clears the field, the edit is "" and ?? keeps it, so "main" doesn't come back.
  const textField = (name: keyof GitSyncEdits["texts"]) => ({
    name: `git-sync-${name}`,
    value: edits.texts[name] ?? (name in shown ? shown[name as keyof typeof shown] : ""),
    // Copies both levels, so that typing in one field keeps the edits of the others.
    onChange: (text: string) =>
      setEdits((current) => ({ ...current, texts: { ...current.texts, [name]: text } })),
  });

  /** Why the repository can't be reached. A backend that can't tell stands in nobody's way. */
  async function findProblem(wanted: GitSyncChange): Promise<string | null> {
    // A failed request becomes null and is then treated like a passed check, so only an answer
    // that says not ok can hold up the save.
    const answer = await check.mutateAsync(wanted).catch(() => null);
    if (!answer || answer.ok) return null;
    // An empty detail falls back to the title, so a problem always yields a text and null keeps
    // meaning that none was found.
    return answer.detail || t(I18nKey.AUTOMATIONS$GIT_SYNC$CHECK_FAILED_TITLE);
  }

  // Checks and saves the change as it was when this render took place; edits are cleared only
  // after the save has succeeded.
  async function submit(isSyncWanted: boolean): Promise<void> {
    const key = getConnectionKey(change);
    // Without a key there is no check. With key K the first submit checks and, on a problem,
    // stores K; the second finds K stored and goes straight to the save. Another key is checked
    // anew.
    if (key && key !== checkFailure?.key) {
      const detail = await findProblem(change);
      // Stops before the save and leaves the edits in place, so the user can correct them or
      // submit again.
      if (detail !== null) return setCheckFailure({ key, detail });
    }
    // Also forgets the accepted key: if the save then fails, the next submit runs the check again.
    setCheckFailure(null);
    try {
      const saved = await save.mutateAsync(change);
      displaySuccessToast(t(I18nKey.AUTOMATIONS$GIT_SYNC$CONFIG_SAVED));
      // The texts are read from the status only at mount and here, so the saved values have to be
      // taken over before the edits are dropped; otherwise the fields would show the old ones.
      setShown(readShownTexts(saved));
      setEdits(NO_EDITS);
      // Passes the saved status on, since the status prop may still be the one from before the
      // save.
      if (isSyncWanted) onSyncNow(saved);
    } catch (error) {
      // The edits are untouched at this point, so the user can try again without typing them anew.
      displayErrorToast(getApiErrorMessage(error, t(I18nKey.ERROR$GENERIC)));
    }
  }

  return (
    <SettingsSectionCard
      icon={Settings}
      title={t(I18nKey.AUTOMATIONS$GIT_SYNC$CONFIG_TITLE)}
      testId="git-sync-config"
    >
      <form
        autoComplete="off"
        aria-label={t(I18nKey.AUTOMATIONS$GIT_SYNC$CONFIG_TITLE)}
        onSubmit={(event: SubmitEvent<HTMLFormElement>) => {
          event.preventDefault();
          const submitter = event.nativeEvent.submitter as HTMLButtonElement | null;
          // Pressing Enter in a field uses the form's first submit button, which is the plain
          // save, so it doesn't ask for a sync.
          const isSyncWanted = submitter?.name === SAVE_AND_SYNC_SUBMITTER_NAME;
          if (!canSave) return;
          // The save waits in asked, along with the chosen button, because the submit event is
          // over by the time the user answers.
          if (isRewritingRepository(change, status)) setAsked({ isSyncWanted });
          else void submit(isSyncWanted);
        }}
        className="flex flex-col gap-6"
      >
        <SwitchWithHelp
          isToggled={isEnabled}
          onToggle={(enabled) => edit({ enabled })}
          help={t(I18nKey.AUTOMATIONS$GIT_SYNC$ENABLED_HELP)}
        >
          {t(I18nKey.AUTOMATIONS$GIT_SYNC$FIELD_ENABLED)}
        </SwitchWithHelp>
        <FieldWithHelp
          {...textField("interval_seconds")}
          type="number"
          min={0}
          label={t(I18nKey.AUTOMATIONS$GIT_SYNC$FIELD_INTERVAL)}
          help={t(I18nKey.AUTOMATIONS$GIT_SYNC$INTERVAL_HELP)}
        />
        <FieldWithHelp
          {...textField("repo_url")}
          dir="ltr"
          label={t(I18nKey.AUTOMATIONS$GIT_SYNC$FIELD_REPO_URL)}
          placeholder={t(I18nKey.AUTOMATIONS$GIT_SYNC$REPO_URL_PLACEHOLDER)}
        />
        <div className="grid gap-6 sm:grid-cols-2">
          <FieldWithHelp
            {...textField("branch")}
            dir="ltr"
            label={t(I18nKey.AUTOMATIONS$GIT_SYNC$FIELD_BRANCH)}
            placeholder={t(I18nKey.AUTOMATIONS$GIT_SYNC$BRANCH_PLACEHOLDER)}
          />
          <FieldWithHelp
            {...textField("path")}
            dir="ltr"
            label={t(I18nKey.AUTOMATIONS$GIT_SYNC$FIELD_PATH)}
            placeholder={t(I18nKey.AUTOMATIONS$GIT_SYNC$PATH_PLACEHOLDER)}
          />
          <FieldWithHelp
            {...textField("author_name")}
            showOptionalTag
            label={t(I18nKey.AUTOMATIONS$GIT_SYNC$FIELD_AUTHOR_NAME)}
            help={t(I18nKey.AUTOMATIONS$GIT_SYNC$AUTHOR_HELP)}
          />
          <FieldWithHelp
            {...textField("author_email")}
            type="email"
            showOptionalTag
            label={t(I18nKey.AUTOMATIONS$GIT_SYNC$FIELD_AUTHOR_EMAIL)}
          />
        </div>
        <SecretField
          name="git-sync-token"
          label={t(I18nKey.AUTOMATIONS$GIT_SYNC$FIELD_TOKEN)}
          placeholder={t(I18nKey.AUTOMATIONS$GIT_SYNC$TOKEN_PLACEHOLDER)}
          help={t(I18nKey.AUTOMATIONS$GIT_SYNC$TOKEN_HELP)}
          clearLabel={t(I18nKey.AUTOMATIONS$GIT_SYNC$CLEAR_TOKEN)}
          edit={edits.token}
          onEdit={(token) => edit({ token })}
        />
        <SecretField
          name="git-sync-encryption-key"
          label={t(I18nKey.AUTOMATIONS$GIT_SYNC$FIELD_ENCRYPTION_KEY)}
          placeholder={t(
            status.encryption_enabled
              ? I18nKey.AUTOMATIONS$GIT_SYNC$KEY_SET_PLACEHOLDER
              : I18nKey.AUTOMATIONS$GIT_SYNC$KEY_UNSET_PLACEHOLDER,
          )}
          help={t(I18nKey.AUTOMATIONS$GIT_SYNC$ENCRYPTION_KEY_HELP)}
          clearLabel={t(I18nKey.AUTOMATIONS$GIT_SYNC$CLEAR_ENCRYPTION_KEY)}
          edit={edits.encryption_key}
          onEdit={(key) => edit({ encryption_key: key })}
        />
        {status.keep_activation_local !== undefined && (
          <SwitchWithHelp
            isToggled={edits.keep_activation_local ?? status.keep_activation_local}
            onToggle={(isLocal) => edit({ keep_activation_local: isLocal })}
            help={t(I18nKey.AUTOMATIONS$GIT_SYNC$KEEP_ACTIVATION_LOCAL_HELP)}
          >
            {t(I18nKey.AUTOMATIONS$GIT_SYNC$FIELD_KEEP_ACTIVATION_LOCAL)}
          </SwitchWithHelp>
        )}
        {checkFailure && (
          <ErrorAlert testId="git-sync-check-failure" className="flex flex-col gap-2">
            <strong className="font-medium">
              {t(I18nKey.AUTOMATIONS$GIT_SYNC$CHECK_FAILED_TITLE)}
            </strong>
            <bdi className="wrap-anywhere">{checkFailure.detail}</bdi>
            <span>{t(I18nKey.AUTOMATIONS$GIT_SYNC$CHECK_FAILED_HINT)}</span>
          </ErrorAlert>
        )}
        <div className="flex flex-wrap gap-2">
          <BrandButton type="submit" variant="primary" isDisabled={!canSave} aria-busy={isBusy}>
            {t(
              check.isPending
                ? I18nKey.AUTOMATIONS$GIT_SYNC$CHECKING
                : save.isPending
                  ? I18nKey.SETTINGS$SAVING
                  : I18nKey.SETTINGS$SAVE_CHANGES,
            )}
          </BrandButton>
          <BrandButton
            type="submit"
            variant="secondary"
            name={SAVE_AND_SYNC_SUBMITTER_NAME}
            isDisabled={!canSave || !isEnabled}
          >
            {t(I18nKey.AUTOMATIONS$GIT_SYNC$SAVE_AND_SYNC)}
          </BrandButton>
        </div>
      </form>
      {asked && (
        <ConfirmationModal
          text={t(I18nKey.AUTOMATIONS$GIT_SYNC$ENCRYPTION_KEY_CHANGE)}
          onCancel={() => setAsked(null)}
          onConfirm={() => {
            // Closes the question before the save starts. The asked of this render still holds its
            // value on the next line, as setting state doesn't alter it.
            setAsked(null);
            void submit(asked.isSyncWanted);
          }}
        />
      )}
    </SettingsSectionCard>
  );
}
