/*
 * Renders the inputs for an MCP server that is reached over the network. The draft decides which
 * of them exist: its authMode picks the group of credentials and its type decides on the timeout.
 * Data takes two ways. The dropdowns are controlled, so a choice goes out through onChange and
 * shows once the parent passes a changed draft back. The text inputs only get a starting value and
 * report nothing here; what is typed stays in them, under their name attributes.
 */
import { useTranslation } from "react-i18next";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { REDACTED_MCP_SECRET_VALUE } from "#/utils/extensions/mcp-config.ts";
import type {
  McpAuthMode,
  McpClientAuthMethod,
  McpServerDraft,
} from "#/utils/extensions/mcp-server-form.ts";
import { Choice, type Choices, LinesField } from "./form-fields.tsx";

/**
 * Each key is a value of draft.authMode and decides what is mounted below: "bearer" one password
 * input, "header" one field of several lines, "oauth2" a second dropdown with three inputs, and
 * "none" nothing more.
 */
const AUTH_MODES: Choices<McpAuthMode> = [
  { key: "none", label: I18nKey.SETTINGS$MCP_AUTH_MODE_NONE },
  { key: "bearer", label: I18nKey.SETTINGS$MCP_AUTH_MODE_BEARER },
  { key: "header", label: I18nKey.SETTINGS$MCP_AUTH_MODE_HEADER },
  { key: "oauth2", label: I18nKey.SETTINGS$MCP_AUTH_MODE_OAUTH },
];

/**
 * Apart from "auto", the keys are spelled as OAuth itself names these methods, so they aren't free
 * to be reworded; the labels are. The choice doesn't change which inputs are shown: the one for
 * the client secret stays with "none" as well.
 */
const CLIENT_AUTH_METHODS: Choices<McpClientAuthMethod> = [
  { key: "auto", label: I18nKey.SETTINGS$MCP_OAUTH_CLIENT_AUTH_AUTO },
  { key: "none", label: I18nKey.SETTINGS$MCP_OAUTH_CLIENT_AUTH_NONE },
  { key: "client_secret_post", label: I18nKey.SETTINGS$MCP_OAUTH_CLIENT_AUTH_SECRET_POST },
  { key: "client_secret_basic", label: I18nKey.SETTINGS$MCP_OAUTH_CLIENT_AUTH_SECRET_BASIC },
  { key: "private_key_jwt", label: I18nKey.SETTINGS$MCP_OAUTH_CLIENT_AUTH_PRIVATE_KEY_JWT },
];

/** Of a server that is reached by its address. */
export function RemoteServerFields({
  draft: { type, authMode, clientAuthMethod, texts },
  onChange,
}: {
  /** Its texts are those that the fields begin with. */
  draft: McpServerDraft;
  /**
   * Gets just the field that changed, such as { authMode: "bearer" }, so the receiver has to merge
   * it into the draft and not replace the draft with it. Typing in a text input doesn't call it.
   */
  onChange: (change: Partial<McpServerDraft>) => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Fields of another mode are removed, not hidden. Going from "bearer" to "header" and back
  // mounts a new key input, which begins with texts.api_key again and not with what was typed
  // before, unless the parent has put that into the draft. The timeout exists only for "shttp".
  // Its limits are 1 and 3600, and step "any" admits fractions such as 2.5, which the default step
  // of a number input would count as invalid.
  return (
    <>
      <SettingsInput
        testId="server-name-input"
        name="name"
        label={t(I18nKey.SETTINGS$MCP_SERVER_NAME)}
        showOptionalTag
        autoComplete="off"
        placeholder="my_search_server"
        defaultValue={texts.name}
      />
      <SettingsInput
        testId="url-input"
        name="url"
        type="url"
        label={t(I18nKey.SETTINGS$MCP_URL)}
        placeholder="https://mcp.example.com/mcp"
        defaultValue={texts.url}
      />
      <Choice
        name="auth-mode"
        testId="auth-mode-dropdown"
        label={I18nKey.SETTINGS$MCP_AUTHENTICATION}
        choices={AUTH_MODES}
        selectedKey={authMode}
        placeholder={REDACTED_MCP_SECRET_VALUE}
        onChange={(next) => onChange({ authMode: next })}
      />
      {authMode === "bearer" && (
        <SettingsInput
          testId="api-key-input"
          name="api_key"
          type="password"
          autoComplete="new-password"
          label={t(I18nKey.SETTINGS$MCP_API_KEY)}
          placeholder={t(I18nKey.SETTINGS$MCP_API_KEY_PLACEHOLDER)}
          defaultValue={texts.api_key}
        />
      )}
      {authMode === "header" && (
        <LinesField
          testId="headers-input"
          name="headers"
          rows={4}
          label={I18nKey.SETTINGS$MCP_HEADERS}
          placeholder={t(I18nKey.SETTINGS$MCP_HEADERS_PLACEHOLDER)}
          defaultValue={texts.headers}
        />
      )}
      {authMode === "oauth2" && (
        <>
          <Choice
            name="oauth_client_auth_method"
            testId="oauth-client-auth-method-dropdown"
            label={I18nKey.SETTINGS$MCP_OAUTH_CLIENT_AUTH}
            choices={CLIENT_AUTH_METHODS}
            selectedKey={clientAuthMethod}
            onChange={(next) => onChange({ clientAuthMethod: next })}
          />
          <SettingsInput
            testId="oauth-client-id-input"
            name="oauth_client_id"
            label={t(I18nKey.SETTINGS$MCP_OAUTH_CLIENT_ID)}
            showOptionalTag
            autoComplete="off"
            placeholder={t(I18nKey.SETTINGS$MCP_OAUTH_CLIENT_ID_PLACEHOLDER)}
            defaultValue={texts.oauth_client_id}
          />
          <SettingsInput
            testId="oauth-client-secret-input"
            name="oauth_client_secret"
            type="password"
            autoComplete="new-password"
            label={t(I18nKey.SETTINGS$MCP_OAUTH_CLIENT_SECRET)}
            showOptionalTag
            placeholder={t(I18nKey.SETTINGS$MCP_OAUTH_CLIENT_SECRET_PLACEHOLDER)}
            defaultValue={texts.oauth_client_secret}
          />
          <SettingsInput
            testId="oauth-scopes-input"
            name="oauth_scopes"
            label={t(I18nKey.SETTINGS$MCP_OAUTH_SCOPES)}
            showOptionalTag
            autoComplete="off"
            placeholder={t(I18nKey.SETTINGS$MCP_OAUTH_SCOPES_PLACEHOLDER)}
            defaultValue={texts.oauth_scopes}
          />
        </>
      )}
      {type === "shttp" && (
        <SettingsInput
          testId="timeout-input"
          name="timeout"
          type="number"
          min={1}
          max={3600}
          step="any"
          label={t(I18nKey.SETTINGS$MCP_TIMEOUT_LABEL)}
          showOptionalTag
          placeholder="60"
          defaultValue={texts.timeout}
        />
      )}
    </>
  );
}
