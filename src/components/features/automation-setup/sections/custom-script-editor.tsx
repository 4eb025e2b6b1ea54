/*
 * Edits the Python code of an automation and, in a collapsible panel below it, the fields that
 * govern its start and setup. Each field gets the shared form and reads and writes its value
 * there; the only local state is whether the panel is open.
 */
import { ChevronRight } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { CollapsiblePanel } from "#/components/shared/collapsible-panel.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  DEFAULT_ENTRYPOINT,
  DEFAULT_SETUP_SCRIPT,
  DEFAULT_SETUP_SCRIPT_PATH,
} from "#/utils/automation-setup/custom-script.ts";
import { cn } from "#/utils/cn.ts";
import { SetupTextArea } from "../form/setup-field.tsx";
import type { SetupForm } from "../form/use-setup-form.ts";
import { StartFields } from "./start-fields.tsx";

/** The program of an automation, and how it is started. */
export function CustomScriptEditor({ form }: { form: SetupForm }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { entrypoint, setupScriptPath, setupScript } = form.values;
  // Starts open if any of the three values differs from its default, so that a customised start
  // isn't hidden. useState takes this only on the first render: later edits, or values that arrive
  // after mounting, neither open nor close the panel.
  const [isOpen, setIsOpen] = useState(
    entrypoint !== DEFAULT_ENTRYPOINT ||
      setupScriptPath !== DEFAULT_SETUP_SCRIPT_PATH ||
      setupScript !== DEFAULT_SETUP_SCRIPT,
  );
  // The button's aria-controls and the panel's id must stay equal. The id is a fixed string, so
  // two editors on one page would clash.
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
          <StartFields form={form} />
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
