import type { InstallField, InstallTexts } from "#/utils/extensions/mcp-install-form.ts";

/** No field has such a name. */
export const getToggleName = (key: string): string => `secret:${key}`;

export const readInstallTexts = (form: HTMLFormElement): InstallTexts =>
  Object.fromEntries(
    [...new FormData(form)].map(([name, value]) => [
      name,
      typeof value === "string" ? value.trim() : "",
    ]),
  );

/** The values that the user wants to keep as secrets, too, by the name of the secret. */
export function readChosenSecrets(form: HTMLFormElement, fields: readonly InstallField[]) {
  const texts = readInstallTexts(form);
  return fields.flatMap(({ key, secret }) => {
    const value = texts[key];
    return secret && value && texts[getToggleName(key)]
      ? [{ name: secret.name, description: secret.description, value }]
      : [];
  });
}
