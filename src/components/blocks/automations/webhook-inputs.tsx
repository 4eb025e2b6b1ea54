/*
 * Provides the inputs for a webhook's settings as thin wrappers around SettingsInput. A field's
 * key picks its label and greatest length from one table, while the secret has its own input with
 * a help text. In both, the caller's props are spread last and so win over the defaults set here.
 */
import { type ComponentProps, useId } from "react";
import { useTranslation } from "react-i18next";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

type InputProps = ComponentProps<typeof SettingsInput>;

/**
 * The keys are also the inputs' default names, so renaming one changes the name in the form as
 * well.
 */
const FIELDS = {
  name: { labelKey: I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_NAME, maxLength: 500 },
  event_key_expr: {
    labelKey: I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_EVENT_KEY_EXPR,
    maxLength: 500,
  },
  signature_header: {
    labelKey: I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_SIGNATURE_HEADER,
    maxLength: 100,
  },
};

/** A setting of an event source that can be changed later. */
export function WebhookInput({ field, ...props }: InputProps & { field: keyof typeof FIELDS }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { labelKey, maxLength } = FIELDS[field];
  // The pattern turns down "  " but takes " a ". A name follows the direction of its own text,
  // whereas expressions and header names stay left to right.
  return (
    <SettingsInput
      name={field}
      dir={field === "name" ? "auto" : "ltr"}
      label={t(labelKey)}
      maxLength={maxLength}
      // Blanks alone are no value.
      pattern=".*\S.*"
      {...props}
    />
  );
}

/** For a secret that the sender of the events has given. Without one the backend makes it. */
export function WebhookSecretInput(props: InputProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Ties the help text to the input and stays unique if the form is rendered more than once.
  const helpId = useId();
  return (
    <div className="flex flex-col gap-1.5">
      <SettingsInput
        name="webhook_secret"
        type="password"
        autoComplete="new-password"
        minLength={8}
        maxLength={255}
        showOptionalTag
        label={t(I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_SECRET)}
        placeholder={t(I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_SECRET_PLACEHOLDER)}
        ariaDescribedBy={helpId}
        {...props}
      />
      <p id={helpId} className="text-muted text-xs">
        {t(I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_SECRET_HELP)}
      </p>
    </div>
  );
}
