/*
 * Offers a toolbar button that opens a dialog for editing which files are discovered: excluded
 * patterns, a file limit and whether symlinks count. The hook's result is passed down from the
 * outer control to the button and the dialog, so they work with the same options and the same save
 * function. The dialog edits a draft of its own, and nothing reaches the hook until the form is
 * submitted. Changing the scope discards the button together with an open dialog and its draft.
 */
import { SlidersHorizontal } from "lucide-react";
import { type FormEvent, useId, useState } from "react";
import { useTranslation } from "react-i18next";
import {
  DEFAULT_FILE_DISCOVERY_OPTIONS,
  type FileDiscoveryOptions,
  isValidFileLimit,
  MAX_FILE_LIMIT,
} from "#/api/workspace-files/file-discovery-options.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { BaseModalTitle } from "#/components/shared/modals/confirmation-modals/base-modal.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import {
  type FileDiscoverySettings,
  useFileDiscoverySettings,
} from "#/hooks/workspace-files/use-file-discovery-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMultilineFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { ToolbarButton } from "./toolbar-button.tsx";

type FileDiscoverySettingsModalProps = { discovery: FileDiscoverySettings; onClose: () => void };

/**
 * Turns options into what the form controls hold: one pattern per line, and the limit as a string
 * so that the field can be empty while the user types. The reset button sends the defaults through
 * here too, which only replaces the draft; they still have to be saved.
 */
const toFields = ({ excludedPatterns, maxFiles, includeSymlinks }: FileDiscoveryOptions) => ({
  patterns: excludedPatterns.join("\n"),
  limit: String(maxFiles),
  includeSymlinks,
});

function FileDiscoverySettingsModal({ discovery, onClose }: FileDiscoverySettingsModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { options, save, isSaving } = discovery;
  const hintId = useId();
  // Read once on mounting. If the options change while the dialog is open, the user's edits stay
  // as they are.
  const [fields, setFields] = useState(() => toFields(options));
  const [hasFailed, setHasFailed] = useState(false);
  const change = (changes: Partial<typeof fields>) => setFields({ ...fields, ...changes });
  // Number("") is 0, so without the first test an emptied field would be judged as a limit of 0
  // instead of as missing.
  const isValid =
    fields.limit.trim() !== "" &&
    isValidFileLimit(Number(fields.limit)) &&
    !fields.patterns.includes("\0");

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    // The disabled submit button follows the same condition; this check keeps the handler itself
    // from saving an invalid draft or starting a second save.
    if (!isValid || isSaving) return;
    setHasFailed(false);
    // Undoes the joining in toFields and tidies up: " dist ", an empty line and "*.log" are saved
    // as ["dist", "*.log"]. Clearing the field saves an empty list.
    const lines = fields.patterns.split(/\r?\n/).map((line) => line.trim());
    try {
      await save({
        excludedPatterns: lines.filter(Boolean),
        maxFiles: Number(fields.limit),
        includeSymlinks: fields.includeSymlinks,
      });
      // Runs only once the save has resolved. A rejected one leaves the dialog open with the draft
      // intact, so the user can submit again.
      onClose();
    } catch {
      setHasFailed(true);
    }
  }

  const title = t(I18nKey.FILES$DISCOVERY_SETTINGS);
  // During a save the backdrop gets no onClose, and the cancel button is disabled as well, so the
  // dialog stays to show a possible failure.
  return (
    <ModalBackdrop aria-label={title} {...(!isSaving && { onClose })}>
      <ModalBody width="md" className={cn(MODAL_MAX_WIDTH_VIEWPORT, "items-stretch")}>
        <BaseModalTitle title={title} />
        <p className="text-modal-description text-sm">{t(I18nKey.FILES$DISCOVERY_SCOPE)}</p>
        <form onSubmit={submit} className="flex flex-col gap-5">
          <label className="flex flex-col gap-2.5 text-sm">
            {t(I18nKey.FILES$DISCOVERY_EXCLUSIONS)}
            <textarea
              rows={5}
              spellCheck={false}
              aria-describedby={hintId}
              value={fields.patterns}
              disabled={isSaving}
              onChange={({ target }) => change({ patterns: target.value })}
              className={cn(formControlMultilineFieldClassName, "resize-y font-mono")}
            />
          </label>
          <p id={hintId} className="text-muted -mt-3 text-xs">
            {t(I18nKey.FILES$DISCOVERY_PATTERN_HELP)}
          </p>
          <SettingsInput
            type="number"
            label={t(I18nKey.FILES$DISCOVERY_LIMIT)}
            required
            min={0}
            max={MAX_FILE_LIMIT}
            step={1}
            value={fields.limit}
            isDisabled={isSaving}
            onChange={(limit) => change({ limit })}
          />
          <label className="flex items-center gap-2 text-sm">
            <input
              type="checkbox"
              checked={fields.includeSymlinks}
              disabled={isSaving}
              onChange={({ target }) => change({ includeSymlinks: target.checked })}
            />
            {t(I18nKey.FILES$DISCOVERY_SYMLINKS)}
          </label>
          {hasFailed && <ErrorAlert>{t(I18nKey.FILES$DISCOVERY_SAVE_ERROR)}</ErrorAlert>}
          <div className="flex flex-wrap justify-end gap-2">
            <BrandButton
              variant="tertiary"
              type="button"
              className="me-auto"
              isDisabled={isSaving}
              onClick={() => setFields(toFields(DEFAULT_FILE_DISCOVERY_OPTIONS))}
            >
              {t(I18nKey.FILES$DISCOVERY_RESET)}
            </BrandButton>
            <BrandButton variant="secondary" type="button" isDisabled={isSaving} onClick={onClose}>
              {t(I18nKey.BUTTON$CANCEL)}
            </BrandButton>
            <BrandButton variant="primary" type="submit" isDisabled={!isValid || isSaving}>
              {t(isSaving ? I18nKey.SETTINGS$SAVING : I18nKey.BUTTON$SAVE)}
            </BrandButton>
          </div>
        </form>
      </ModalBody>
    </ModalBackdrop>
  );
}

function FileDiscoverySettingsButton({ discovery }: { discovery: FileDiscoverySettings }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOpen, setIsOpen] = useState(false);
  // Must come after the hooks above, since canConfigure may differ between renders while the order
  // of hooks may not.
  if (!discovery.canConfigure) return null;
  // The dialog is mounted only while open, so each opening starts with a draft of the current
  // options and without an earlier error.
  return (
    <>
      <ToolbarButton
        label={t(I18nKey.FILES$DISCOVERY_SETTINGS)}
        aria-haspopup="dialog"
        onClick={() => setIsOpen(true)}
      >
        <SlidersHorizontal aria-hidden />
      </ToolbarButton>
      {isOpen && (
        <FileDiscoverySettingsModal discovery={discovery} onClose={() => setIsOpen(false)} />
      )}
    </>
  );
}

/** Lets the user choose which files of the folder are listed. */
export function FileDiscoverySettingsControl({ workingDir }: { workingDir: string }) {
  const discovery = useFileDiscoverySettings(workingDir);
  // The key remounts the button when the scope changes. Otherwise an open dialog would keep the
  // draft of the old scope and save it through the new one.
  return <FileDiscoverySettingsButton key={discovery.scopeKey} discovery={discovery} />;
}
