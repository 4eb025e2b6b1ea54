/*
 * Holds two views for the program of a custom automation. One merely names the archive that the
 * code lies in and offers nothing to edit; the other edits the code together with its entrypoint,
 * setup script path and setup script. The notice needs just a path, while the editor works on the
 * shared form, into which its fields write directly.
 */
import { ChevronRight, Info } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { CollapsiblePanel } from "#/components/shared/collapsible-panel.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  DEFAULT_ENTRYPOINT,
  DEFAULT_SETUP_SCRIPT,
  DEFAULT_SETUP_SCRIPT_PATH,
  getBundleFileName,
} from "#/utils/automation-setup/custom-script.ts";
import { cn } from "#/utils/cn.ts";
import { SetupTextArea, SetupTextField } from "../form/setup-field.tsx";
import type { SetupForm } from "../form/use-setup-form.ts";

/** In place of code that lies in an archive, and that the form would else write over. */
export function ExistingBundleNotice({ path }: { path: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Serves twice, as the tooltip's content and as the button's aria-label, because the button
  // shows only an icon that is hidden from screen readers.
  const help = t(I18nKey.AUTOMATION_SETUP$EXISTING_BUNDLE_HELP);
  // The box shows the short file name and keeps the full path in its title, as the text may be
  // truncated. If no name can be drawn from the path, the path itself is shown, so the box isn't
  // blank.
  return (
    <div className="flex flex-col gap-2 p-3 text-sm">
      <span className="flex items-center gap-1.5">
        {t(I18nKey.AUTOMATION_SETUP$EXISTING_BUNDLE)}
        <StyledTooltip content={help} placement="top" tooltipClassName="max-w-72">
          <button type="button" aria-label={help} className="text-muted">
            <Info className="size-3.5" aria-hidden />
          </button>
        </StyledTooltip>
      </span>
      <span
        title={path}
        className="border-border-subtle truncate rounded-md border px-3 py-2 font-mono text-xs"
      >
        {getBundleFileName(path) || path}
      </span>
    </div>
  );
}

/** The program of an automation, and how it is started. */
export function CustomScriptEditor({ form }: { form: SetupForm }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Read here only to settle whether the panel starts open; the fields below take their values
  // from the form by name.
  const { entrypoint, setupScriptPath, setupScript } = form.values;
  // One changed value is enough: a custom entrypoint with both setup defaults untouched still
  // opens the panel. The comparison counts on mounting alone, so resetting a value to its default
  // later doesn't fold the panel under the user's hands.
  const [isOpen, setIsOpen] = useState(
    entrypoint !== DEFAULT_ENTRYPOINT ||
      setupScriptPath !== DEFAULT_SETUP_SCRIPT_PATH ||
      setupScript !== DEFAULT_SETUP_SCRIPT,
  );
  // The code stays visible at all times, and only the start fields fold away. The toggle refers to
  // the panel by its id, so both strings have to change together.
  return (
    <div className="flex flex-col gap-3 p-3">
      <SetupTextArea
        form={form}
        field="customCode"
        label={t(I18nKey.AUTOMATION_SETUP$CUSTOM_PYTHON)}
        isLabelHidden
        isCode
        className="max-h-144 min-h-64 border-transparent"
      />
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls="setup-script-details"
        onClick={() => setIsOpen(!isOpen)}
        className="text-muted hover:text-contrast flex w-fit cursor-pointer items-center gap-1.5 text-sm"
      >
        <ChevronRight
          aria-hidden
          className={cn(
            "size-4 transition-transform motion-reduce:transition-none rtl:-scale-x-100",
            isOpen && "rotate-90",
          )}
        />
        {t(I18nKey.AUTOMATION_SETUP$SHOW_ENTRYPOINT_AND_SETUP)}
      </button>
      <CollapsiblePanel isOpen={isOpen} id="setup-script-details">
        <div className="grid gap-4 @lg:grid-cols-2">
          <SetupTextField
            form={form}
            field="entrypoint"
            label={t(I18nKey.AUTOMATION_SETUP$ENTRYPOINT)}
          />
          <SetupTextField
            form={form}
            field="setupScriptPath"
            label={t(I18nKey.AUTOMATION_SETUP$SETUP_SCRIPT_PATH)}
          />
          <div className="@lg:col-span-2">
            <SetupTextArea
              form={form}
              field="setupScript"
              label={t(I18nKey.AUTOMATION_SETUP$SETUP_SCRIPT)}
              isCode
              className="min-h-24"
            />
          </div>
        </div>
      </CollapsiblePanel>
    </div>
  );
}
