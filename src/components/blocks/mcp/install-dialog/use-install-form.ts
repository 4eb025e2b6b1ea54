/*
 * Checks a submitted form and hands the server built from it to `install`. The texts are read from
 * the form at that moment, so the state holds just the index of the option and the errors.
 * Choosing an option or editing a field also clears the error of the last attempt.
 */
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import { type FormEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import type { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { McpConnectionOption } from "#/utils/extensions/mcp-connection-options.ts";
import {
  findInstallErrors,
  getInstallFields,
  toServerToInstall,
} from "#/utils/extensions/mcp-install-form.ts";
import { readChosenSecrets, readInstallTexts } from "./read-install-form.ts";
import type { useInstallMcpServer } from "./use-install-mcp-server.ts";

type Installation = ReturnType<typeof useInstallMcpServer>;

/** The chosen way to connect, and what is wrong with its fields. The fields keep their texts themselves. */
export function useInstallForm(
  entry: IntegrationCatalogEntry,
  options: McpConnectionOption[],
  { install, clearError }: Installation,
) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [optionIndex, setOptionIndex] = useState(0);
  const [errors, setErrors] = useState<Record<string, I18nKey | undefined>>({});
  // Undefined if `options` is empty; `submit` then does no more than stop the browser's own
  // submission.
  const option = options[optionIndex];
  const fields = option ? getInstallFields(option, t) : [];

  function submit(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    // Kept for later: React resets `currentTarget` after the handler, but the secrets are read
    // from the form only during the save.
    const form = event.currentTarget;
    if (!option) return;
    const texts = readInstallTexts(form);
    const found = findInstallErrors(option, fields, texts);
    setErrors(found);
    clearError();
    const [firstKey] = Object.keys(found);
    if (firstKey) {
      form.querySelector<HTMLElement>(`[name=${CSS.escape(firstKey)}]`)?.focus();
      return;
    }
    install(toServerToInstall(entry, option, fields, texts), () => readChosenSecrets(form, fields));
  }

  return {
    optionIndex,
    option,
    fields,
    errors,
    submit,
    choose: (index: number) => {
      setOptionIndex(index);
      setErrors({});
      clearError();
    },
    edit: (key: string) => {
      // Errors of other fields stay until the next submission.
      setErrors({ ...errors, [key]: undefined });
      clearError();
    },
  };
}
