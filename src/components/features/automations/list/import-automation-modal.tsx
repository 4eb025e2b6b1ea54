/*
 * Imports an automation in two steps within one dialog. The file picker hands over a file, which
 * is read into spec; once that is set, the dialog shows what the file says, together with a footer
 * to cancel or confirm. Only confirming sends the spec on, so choosing a file creates nothing yet.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { useImportAutomation } from "#/hooks/automations/automation-changes.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { automationDetailPath } from "#/manifests/automation-routes.ts";
import type { AutomationImportSpec } from "#/types/automation.ts";
import { formatEventKeys } from "#/utils/automations/describe-trigger.ts";
import { withFactoryParam } from "#/utils/automations/factory-paths.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { displayErrorToast, displaySuccessToastWithLink, showErrorToast } from "#/utils/toasts.tsx";
import { ImportFilePicker } from "./import-file-picker.tsx";
import { readAutomationFile } from "./read-automation-file.ts";

function describeImportedTrigger({ trigger, timezone }: AutomationImportSpec): string {
  if (trigger.type === "event") {
    // Empty parts are dropped, so no separator is left dangling: source "github" with keys that
    // read "push" gives "github: push", and without keys just "github".
    return [trigger.source, formatEventKeys(trigger.on)].filter(Boolean).join(": ");
  }
  // The readable schedule goes before the raw one, and the timezone of the spec before that of the
  // trigger. The || lets an empty string fall through as well. A schedule of "0 9 * * *" in "UTC"
  // gives "0 9 * * * · UTC".
  const schedule = trigger.schedule_human || trigger.schedule;
  return [schedule, timezone || trigger.timezone].filter(Boolean).join(" · ");
}

function ImportPreview({ spec }: { spec: AutomationImportSpec }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { name, prompt, script, plugins = [] } = spec;
  // The label keys also serve as React keys below, so each may occur only once. A spec that has a
  // script shows its entrypoint, and its prompt is then left out.
  const facts: [I18nKey, string][] = [
    [I18nKey.AUTOMATIONS$NAME, name],
    [I18nKey.AUTOMATIONS$DETAIL$TRIGGER, describeImportedTrigger(spec)],
    script
      ? [I18nKey.AUTOMATIONS$DETAIL$SCRIPT, script.entrypoint]
      : [I18nKey.AUTOMATIONS$PROMPT, prompt ?? ""],
  ];
  // Missing plugins count as an empty list, and neither adds a row.
  if (plugins.length > 0) facts.push([I18nKey.AUTOMATIONS$DETAIL$PLUGINS, plugins.join(", ")]);
  return (
    <>
      <p className="text-muted text-sm">{t(I18nKey.AUTOMATIONS$IMPORT_PREVIEW_DESCRIPTION)}</p>
      <dl className="flex flex-col gap-3 text-sm">
        {facts.map(([label, value]) => (
          <div key={label} className="flex min-w-0 flex-col gap-0.5">
            <dt className="text-muted text-xs">{t(label)}</dt>
            <dd
              dir="auto"
              className="text-contrast max-h-60 overflow-y-auto wrap-anywhere whitespace-pre-wrap"
            >
              {value}
            </dd>
          </div>
        ))}
      </dl>
      <p className="text-muted text-sm">{t(I18nKey.AUTOMATIONS$IMPORT_DISABLED_NOTICE)}</p>
    </>
  );
}

type ImportAutomationModalProps = {
  /** To which the automation will belong. */
  factoryId: string | undefined;
  onClose: () => void;
};

/** Makes an automation from a file, after the user has seen what it says. */
export function ImportAutomationModal({ factoryId, onClose }: ImportAutomationModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [spec, setSpec] = useState<AutomationImportSpec | null>(null);
  const { mutateAsync: importAutomation, isPending } = useImportAutomation(factoryId);
  const title = t(I18nKey.AUTOMATIONS$IMPORT);

  // The dialog, its close button and Cancel all come through here, so none of them closes it while
  // the import is running. A finished import calls onClose directly.
  function close() {
    if (!isPending) onClose();
  }

  async function preview(file: File) {
    try {
      // Set only after the file was read and parsed; until then the picker stays, so after a
      // failure another file can be tried.
      setSpec(await readAutomationFile(file));
    } catch (error) {
      // readAutomationFile words its JSON error for the user, so the message is shown as it
      // stands. The generic text covers an empty message or a thrown value that is no Error.
      showErrorToast((error instanceof Error && error.message) || t(I18nKey.ERROR$GENERIC));
    }
  }

  async function confirm(chosen: AutomationImportSpec) {
    try {
      // A failed import rejects and skips the closing below, so the dialog stays open with the
      // same spec and can be confirmed again.
      const { id, name } = await importAutomation(chosen);
      onClose();
      // The link opens the new automation by the id just returned, with the factory it was
      // imported into.
      displaySuccessToastWithLink(
        t(I18nKey.AUTOMATIONS$IMPORT_SUCCESS, { name }),
        t(I18nKey.AUTOMATIONS$IMPORT_VIEW),
        withFactoryParam(automationDetailPath(id), factoryId),
      );
    } catch (error) {
      displayErrorToast(getApiErrorMessage(error, t(I18nKey.ERROR$GENERIC)));
    }
  }

  return (
    <SettingsDialog
      isOpen
      testId="automation-import-dialog"
      title={title}
      onClose={close}
      footer={
        spec && (
          <>
            <BrandButton type="button" variant="secondary" isDisabled={isPending} onClick={close}>
              {t(I18nKey.AUTOMATIONS$CANCEL)}
            </BrandButton>
            <BrandButton
              type="button"
              variant="primary"
              testId="automation-import-confirm"
              isDisabled={isPending}
              aria-busy={isPending}
              onClick={() => void confirm(spec)}
            >
              {isPending ? t(I18nKey.AUTOMATIONS$IMPORTING) : title}
            </BrandButton>
          </>
        )
      }
    >
      <ModalCloseButton onClose={close} disabled={isPending} />
      {spec ? (
        <ImportPreview spec={spec} />
      ) : (
        <ImportFilePicker onFile={(file) => void preview(file)} />
      )}
    </SettingsDialog>
  );
}
