/*
 * Shows the name of the archive that a session already has, with a help tooltip beside the
 * heading, and leaves the start fields below it as the only inputs. The path is read from the
 * form's session and not from its values, so nothing here edits it; isReadOnly goes on to
 * StartFields alone.
 */
import { Info } from "lucide-react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getBundleFileName } from "#/utils/automation-setup/custom-script.ts";
import type { SetupForm } from "../form/use-setup-form.ts";
import { StartFields } from "./start-fields.tsx";

/** In place of code that lies in an archive, and that the form would else write over. */
export function ExistingBundleNotice({
  form,
  isReadOnly,
}: {
  form: SetupForm;
  isReadOnly: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // A missing path becomes an empty string, so the title and the file name lookup get a string in
  // either case.
  const path = form.session.existingCustomTarballPath ?? "";
  // One text serves as the tooltip and as the button's accessible name, since the icon itself is
  // hidden from screen readers.
  const help = t(I18nKey.AUTOMATION_SETUP$EXISTING_BUNDLE_HELP);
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
      <div className="mt-2 grid gap-4 @lg:grid-cols-2">
        <StartFields form={form} isReadOnly={isReadOnly} />
      </div>
    </div>
  );
}
