/*
 * Draws the inputs for one connection option: first the command or the address, depending on the
 * transport, then a block for each field, and a note on the login where the strategy is OAuth. The
 * texts stay in the inputs themselves, and the surrounding form finds them by their `name` at
 * submission. Errors come in from the parent by key, and the key of an edited field goes back
 * through `onEdit`.
 */
import { useTranslation } from "react-i18next";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { McpConnectionOption } from "#/utils/extensions/mcp-connection-options.ts";
import { type InstallField, URL_FIELD } from "#/utils/extensions/mcp-install-form.ts";
import { HelperText } from "./helper-text.tsx";
import { getToggleName } from "./read-install-form.ts";
import { SaveAsSecretToggle } from "./save-as-secret-toggle.tsx";

/**
 * The parent gives the fields a React `key` with the id of the option, so another option starts
 * with fresh inputs.
 */
type InstallFieldsProps = {
  option: McpConnectionOption;
  fields: readonly InstallField[];
  /**
   * By the key of the field. The address of a remote server has its error under `URL_FIELD`.
   */
  errors: Readonly<Record<string, I18nKey | undefined>>;
  /** Called with the key of the field. */
  onEdit: (key: string) => void;
  /**
   * When false, a field with a secret gets no switch either. The form then has no entry under its
   * toggle name, and `readChosenSecrets` leaves the field out.
   */
  offersSecrets: boolean;
};

/** What the user fills in for one way to connect. */
export function InstallFields({
  option: { transport, auth },
  fields,
  errors,
  onEdit,
  offersSecrets,
}: InstallFieldsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Errors are kept as translation keys and turned into text at each render. A key that is absent,
  // or was set to undefined by an edit, gives undefined.
  const getError = (key: string) => errors[key] && t(errors[key]);
  return (
    <>
      {transport.kind === "stdio" ? (
        <SettingsInput
          testId="mcp-install-field-command-readonly"
          label={t(I18nKey.MCP$COMMAND_LABEL)}
          value={[transport.command, ...transport.args].join(" ")}
          isDisabled
          inputClassName="font-mono"
        />
      ) : (
        <SettingsInput
          testId="mcp-install-field-url"
          name={URL_FIELD}
          type="url"
          label={t(I18nKey.SETTINGS$MCP_URL)}
          defaultValue={transport.url}
          isDisabled={!transport.urlEditable}
          error={getError(URL_FIELD)}
          onChange={() => onEdit(URL_FIELD)}
        />
      )}
      {fields.map(({ key, type, label, placeholder, required, helperText, secret }) => (
        <div key={key} className="flex flex-col gap-2">
          <SettingsInput
            testId={`mcp-install-field-${key}`}
            name={key}
            type={type === "password" ? "password" : "text"}
            // Else the browser offers the user's own password.
            autoComplete={type === "password" ? "new-password" : "off"}
            label={label}
            placeholder={placeholder}
            showRequiredTag={required}
            showOptionalTag={!required}
            error={getError(key)}
            ariaDescribedBy={helperText && `mcp-install-help-${key}`}
            onChange={() => onEdit(key)}
          />
          {helperText && <HelperText id={`mcp-install-help-${key}`} text={helperText} />}
          {secret && offersSecrets && (
            <SaveAsSecretToggle
              name={getToggleName(key)}
              secretName={secret.name}
              defaultChecked={secret.isSavedByDefault}
            />
          )}
        </div>
      ))}
      {auth.strategy === "oauth2" && (
        <div
          data-testid="mcp-install-oauth-info"
          className="border-border bg-surface-raised flex flex-col gap-1 rounded-lg border p-3 text-sm"
        >
          <p>{t(I18nKey.MCP$OAUTH_CONNECT_INFO)}</p>
          <p className="text-muted text-xs">{t(I18nKey.MCP$OAUTH_CONNECT_HINT)}</p>
        </div>
      )}
    </>
  );
}
