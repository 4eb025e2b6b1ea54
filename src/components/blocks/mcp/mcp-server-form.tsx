/*
 * Draws the fields for one MCP server and turns them into a server object for the caller. The
 * draft state holds the choices that decide which fields appear, while texts typed into the fields
 * are read from the form element only when the user tests or submits. Both ways go through finish,
 * which reads, checks and converts, and reports a server only if no error was found. Changing the
 * type swaps the fields and clears the error.
 */
import { type FormEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgUDelete } from "#/icons/u-delete.tsx";
import { cn } from "#/utils/cn.ts";
import type { InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";
import {
  findMcpServerError,
  type McpServerDraft,
  toInstalledMcpServer,
  toMcpServerDraft,
} from "#/utils/extensions/mcp-server-form.ts";
import { readFormTexts } from "#/utils/browser/read-form-texts.ts";
import { Choice, type Choices, LinesField } from "./form-fields.tsx";
import { RemoteServerFields } from "./remote-server-fields.tsx";
import { ScrollingFields } from "./scrolling-fields.tsx";

const TYPES: Choices<InstalledMcpServer["type"]> = [
  { key: "sse", label: I18nKey.SETTINGS$MCP_SERVER_TYPE_SSE },
  { key: "stdio", label: I18nKey.SETTINGS$MCP_SERVER_TYPE_STDIO },
  { key: "shttp", label: I18nKey.SETTINGS$MCP_SERVER_TYPE_SHTTP },
];

/**
 * Reads the texts of the fields that are in the form right now; those of another type aren't
 * mounted.
 */
function readTexts(form: HTMLFormElement): McpServerDraft["texts"] {
  const texts: McpServerDraft["texts"] = readFormTexts(form);
  // The browser keeps a text that is no number to itself, as if the field were empty.
  const timeout = form.elements.namedItem("timeout");
  // The stdio fields have no timeout, so namedItem gives null there and the instanceof check lets
  // the texts through unchanged.
  const isUnreadable = timeout instanceof HTMLInputElement && timeout.validity.badInput;
  // With a lone minus sign in a number field, the browser reports an empty value and sets
  // badInput. The "?" keeps that apart from a field that was left empty.
  return isUnreadable ? { ...texts, timeout: "?" } : texts;
}

type McpServerFormProps = {
  mode: "add" | "edit";
  /** The one that is edited. */
  server?: InstalledMcpServer;
  /** Those that the server must differ from. */
  existingServers?: InstalledMcpServer[];
  onSubmit: (server: InstalledMcpServer) => void;
  onCancel: () => void;
  onDelete?: () => void;
  onTest?: (server: InstalledMcpServer) => void;
  /**
   * Locks all the buttons, whereas isTestPending locks only testing and submitting, so cancelling
   * and deleting stay possible during a test.
   */
  isActionDisabled?: boolean;
  isTestPending?: boolean;
  /**
   * Shown only while there is no form error and its type is the chosen one. A result for "sse"
   * disappears when the user switches to "stdio".
   */
  testMessage?: { ok: boolean; text: string; type: InstalledMcpServer["type"] } | null;
  isStdioTestUnavailable?: boolean;
  /** For a server that one running conversation gets. */
  runtimeOnly?: boolean;
};

/** Describes one MCP server. Testing and saving it is up to the caller. */
export function McpServerForm({
  mode,
  server,
  existingServers,
  onSubmit,
  onCancel,
  onDelete,
  onTest,
  isActionDisabled = false,
  isTestPending = false,
  testMessage,
  isStdioTestUnavailable = false,
  runtimeOnly = false,
}: McpServerFormProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The test button isn't a submit button and brings no form event, so finish reaches the fields
  // through this.
  const formRef = useRef<HTMLFormElement>(null);
  // The initial draft is made once, on mount; a different server passed later doesn't refill the
  // form. A new draft starts as "sse", but as "shttp" with runtimeOnly, since "sse" is then
  // missing from the choices.
  const [draft, setDraft] = useState<McpServerDraft>(() =>
    server
      ? toMcpServerDraft(server)
      : {
          type: runtimeOnly ? "shttp" : "sse",
          authMode: "none",
          clientAuthMethod: "auto",
          texts: {},
        },
  );
  const [error, setError] = useState<I18nKey>();
  const { type, texts } = draft;
  // Merges into the draft of the current render, so changes that belong together must go in one
  // call.
  const change = (changes: Partial<McpServerDraft>) => setDraft({ ...draft, ...changes });

  // The shared path of testing and submitting; report is the callback that gets the finished
  // server.
  function finish(report: (finished: InstalledMcpServer) => void) {
    if (!formRef.current) return;
    const filled = { ...draft, texts: readTexts(formRef.current) };
    // The existing servers may include the edited one, so that one is also passed by itself.
    const found = findMcpServerError(filled, { existing: existingServers, edited: server });
    // Also runs when nothing was found, which clears the error of an earlier attempt.
    setError(found);
    if (!found) report(toInstalledMcpServer(filled, server));
  }

  function handleSubmit(event: FormEvent) {
    // Keeps the browser from sending the form itself and loading a new page.
    event.preventDefault();
    // The same condition that disables the submit button, repeated for submit events that don't
    // come from it.
    if (!isActionDisabled && !isTestPending) finish(onSubmit);
  }

  // Decides only whether the test button appears; submitting stays possible. With onTest given,
  // type "stdio" and isStdioTestUnavailable set, the button is left out.
  const canTest = onTest && !(type === "stdio" && isStdioTestUnavailable);
  // With noValidate the browser's own checks don't hold back a submit, so errors come from finish
  // and appear in one place.
  return (
    <form
      ref={formRef}
      noValidate
      data-testid={`${mode}-mcp-server-form`}
      onSubmit={handleSubmit}
      className="flex min-h-0 w-full min-w-0 flex-col gap-5"
    >
      <ScrollingFields>
        {mode === "add" && (
          <Choice
            name="server-type"
            testId="server-type-dropdown"
            label={I18nKey.SETTINGS$MCP_SERVER_TYPE}
            choices={runtimeOnly ? TYPES.filter(({ key }) => key !== "sse") : TYPES}
            selectedKey={type}
            onChange={(next) => {
              change({ type: next });
              // The error was found for the fields of the former type, which are being replaced.
              setError(undefined);
            }}
          />
        )}
        {type !== "stdio" ? (
          <RemoteServerFields draft={draft} onChange={change} />
        ) : (
          <>
            <SettingsInput
              testId="name-input"
              name="name"
              label={t(I18nKey.SETTINGS$MCP_NAME)}
              autoComplete="off"
              placeholder="my_mcp_server"
              defaultValue={texts.name}
            />
            <SettingsInput
              testId="command-input"
              name="command"
              label={t(I18nKey.SETTINGS$MCP_COMMAND)}
              autoComplete="off"
              placeholder="npx"
              defaultValue={texts.command}
            />
            <LinesField
              testId="args-input"
              name="args"
              rows={3}
              label={I18nKey.SETTINGS$MCP_COMMAND_ARGUMENTS}
              help={I18nKey.SETTINGS$MCP_COMMAND_ARGUMENTS_HELP}
              isOptional
              placeholder={"argument1\nargument2\nargument3"}
              defaultValue={texts.args}
            />
            <LinesField
              testId="env-input"
              name="env"
              rows={4}
              label={I18nKey.SETTINGS$MCP_ENVIRONMENT_VARIABLES}
              isOptional
              placeholder={"KEY1=value1\nKEY2=value2"}
              defaultValue={texts.env}
            />
          </>
        )}
      </ScrollingFields>
      {error && <ErrorAlert>{t(error)}</ErrorAlert>}
      {!error && testMessage?.type === type && (
        <p
          role="status"
          data-testid="mcp-test-message"
          className={cn(
            "custom-scrollbar max-h-[25dvh] shrink-0 overflow-y-auto text-sm wrap-anywhere whitespace-pre-wrap",
            testMessage.ok ? "text-success" : "text-danger",
          )}
        >
          {testMessage.text}
        </p>
      )}
      <div className="flex flex-wrap justify-end gap-2">
        {onDelete && (
          <BrandButton
            type="button"
            variant="danger"
            testId="mcp-custom-editor-delete"
            isDisabled={isActionDisabled}
            startContent={<SvgUDelete aria-hidden className="size-4" />}
            onClick={onDelete}
            className="me-auto"
          >
            {t(I18nKey.BUTTON$DELETE)}
          </BrandButton>
        )}
        <BrandButton
          type="button"
          variant="secondary"
          testId="cancel-button"
          isDisabled={isActionDisabled}
          onClick={onCancel}
        >
          {t(I18nKey.BUTTON$CANCEL)}
        </BrandButton>
        {canTest && (
          <BrandButton
            type="button"
            variant="secondary"
            testId="mcp-test-connection"
            isDisabled={isActionDisabled || isTestPending}
            onClick={() => finish(onTest)}
          >
            {t(isTestPending ? I18nKey.MCP$VERIFYING : I18nKey.MCP$TEST_BUTTON)}
          </BrandButton>
        )}
        <BrandButton
          type="submit"
          variant="primary"
          testId="submit-button"
          isDisabled={isActionDisabled || isTestPending}
        >
          {t(mode === "add" ? I18nKey.SETTINGS$MCP_ADD_SERVER : I18nKey.SETTINGS$MCP_SAVE_SERVER)}
        </BrandButton>
      </div>
    </form>
  );
}
