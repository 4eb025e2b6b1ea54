/*
 * Draws the general settings: a name, then the account to run as, the factory and the visibility
 * where the context asks for them, and last a timeout. The account and factory selects add an
 * option for a stored id that their fetched list lacks, so the choice stays visible while the list
 * loads or if its entry is gone. Values are read from the form and written back to it, while
 * errors come in through getError.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { useServiceAccounts } from "#/hooks/automations/use-service-accounts.ts";
import { useFactories } from "#/hooks/factories/use-factories.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgXMark } from "#/icons/x-mark.tsx";
import { cn } from "#/utils/cn.ts";
import type { SetupActions } from "../actions/use-setup-actions.ts";
import {
  AgentMark,
  getStreamingClassName,
  SetupSelect,
  SetupTextField,
} from "../form/setup-field.tsx";
import type { SetupContext } from "../form/use-setup-context.ts";
import type { SetupForm } from "../form/use-setup-form.ts";

function RunAsField({ form }: { form: SetupForm }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Empty until the data arrives, so a stored id counts as unknown at first and gets an option of
  // its own.
  const { data: accounts = [] } = useServiceAccounts();
  const { runAsUserId } = form.values;
  // Disabled accounts are hidden, except the one already chosen, which stays in the list but is
  // marked as disabled. With a enabled, b and c disabled and b stored, the options are a and b.
  const options = accounts
    .filter(({ id, is_disabled }) => !is_disabled || id === runAsUserId)
    .map(({ id, name, is_disabled }) => ({ value: id, label: name, isDisabled: is_disabled }));
  // An empty id counts as known, since the first option below has that very value. For an id that
  // is not in the list, the id itself serves as the label.
  const isKnown = !runAsUserId || options.some(({ value }) => value === runAsUserId);
  return (
    <SetupSelect
      form={form}
      field="runAsUserId"
      label={t(I18nKey.AUTOMATION_SETUP$RUN_AS)}
      options={[
        { value: "", label: t(I18nKey.AUTOMATIONS$RUN_AS_ME) },
        ...(isKnown ? [] : [{ value: runAsUserId, label: runAsUserId }]),
        ...options,
      ]}
    />
  );
}

function FactoryField({ form, error }: { form: SetupForm; error: string | undefined }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: factories = [], isLoading } = useFactories();
  const { factoryId } = form.values;
  const isKnown = !factoryId || factories.some(({ id }) => id === factoryId);
  // A stored factory that is not in the list reads as loading until the query is done, and only
  // then as unknown, so a slow answer does not look like a lost factory. The option keeps the
  // stored id as its value in both cases.
  const unknown = t(isLoading ? I18nKey.HOME$LOADING : I18nKey.AUTOMATION_SETUP$FACTORY_UNKNOWN);
  return (
    <SetupSelect
      form={form}
      field="factoryId"
      label={t(I18nKey.AUTOMATIONS$CHANGE_FACTORY_TARGET)}
      error={error}
      options={[
        { value: "", label: t(I18nKey.AUTOMATIONS$CHANGE_FACTORY_NONE) },
        ...(isKnown ? [] : [{ value: factoryId, label: unknown }]),
        ...factories.map(({ id, name }) => ({ value: id, label: name })),
      ]}
    />
  );
}

function TimeoutField({ form }: { form: SetupForm }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { showTimeout, timeoutSeconds } = form.values;
  const label = t(I18nKey.AUTOMATION_SETUP$TIMEOUT_SECONDS);
  // One flag decides between a button that adds the timeout and the field itself. Adding keeps a
  // number that is already in the form: " 90 " becomes "90", while "" or blanks become "600".
  if (!showTimeout) {
    return (
      <BrandButton
        type="button"
        variant="tertiary"
        onClick={() =>
          form.edit({ showTimeout: true, timeoutSeconds: timeoutSeconds.trim() || "600" })
        }
        className={cn(getStreamingClassName(form, "showTimeout"))}
      >
        {t(I18nKey.AUTOMATION_SETUP$ADD_TIMEOUT)}
      </BrandButton>
    );
  }
  // The number stays a string in the form, just as the input reports it. The remove button clears
  // it in the same edit that hides the field, so no unseen value stays behind, and adding the
  // timeout again starts from 600.
  return (
    <div className="flex items-end gap-2">
      <SettingsInput
        testId="setup-timeoutSeconds"
        type="number"
        min={1}
        step={1}
        showOptionalTag
        label={
          <>
            {label}
            <AgentMark form={form} field="timeoutSeconds" />
          </>
        }
        value={timeoutSeconds}
        onChange={(value) => form.edit({ timeoutSeconds: value })}
        className={cn("max-w-56", getStreamingClassName(form, "timeoutSeconds"))}
      />
      <button
        type="button"
        aria-label={t(I18nKey.COMMON$REMOVE_NAMED, { name: label })}
        onClick={() => form.edit({ showTimeout: false, timeoutSeconds: "" })}
        className="text-muted hover:text-contrast flex size-9 shrink-0 cursor-pointer items-center justify-center"
      >
        <SvgXMark className="size-4" aria-hidden />
      </button>
    </div>
  );
}

/** Its name, whose it is, and how long it may take. */
export function SettingsSection({
  form,
  context,
  getError,
}: {
  form: SetupForm;
  context: SetupContext;
  getError: SetupActions["getError"];
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The error of the factory is looked up as "factory_id", although the form value is called
  // factoryId; the name uses the same word for both. Each optional field depends on its own flag
  // in the context, so any mix of them can appear.
  return (
    <>
      <SetupTextField
        form={form}
        field="name"
        label={t(I18nKey.AUTOMATIONS$NAME)}
        placeholder={t(I18nKey.AUTOMATION_SETUP$NAME_PLACEHOLDER)}
        error={getError("name")}
      />
      {context.showRunAs && <RunAsField form={form} />}
      {context.showFactorySelect && <FactoryField form={form} error={getError("factory_id")} />}
      {context.showVisibility && (
        <SetupSelect
          form={form}
          field="visibility"
          label={t(I18nKey.AUTOMATION_SETUP$VISIBILITY)}
          options={[
            {
              value: "organization",
              label: t(I18nKey.AUTOMATION_SETUP$VISIBILITY_ORGANIZATION),
            },
            { value: "private", label: t(I18nKey.AUTOMATION_SETUP$VISIBILITY_PRIVATE) },
          ]}
        />
      )}
      <TimeoutField form={form} />
    </>
  );
}
