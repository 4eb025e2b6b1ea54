/*
 * Draws the two text fields for the entry point and the setup script path, each bound to the form
 * by its field name. They come in a fragment without a wrapper, so the layout of the parent, such
 * as a grid, places each on its own.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SetupTextField } from "../form/setup-field.tsx";
import type { SetupForm } from "../form/use-setup-form.ts";

/** How a script is started, and what prepares it. */
export function StartFields({ form, isReadOnly }: { form: SetupForm; isReadOnly?: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <>
      <SetupTextField
        form={form}
        field="entrypoint"
        label={t(I18nKey.AUTOMATION_SETUP$ENTRYPOINT)}
        isReadOnly={isReadOnly}
        isCode
      />
      <SetupTextField
        form={form}
        field="setupScriptPath"
        label={t(I18nKey.AUTOMATION_SETUP$SETUP_SCRIPT_PATH)}
        isReadOnly={isReadOnly}
        isCode
      />
    </>
  );
}
