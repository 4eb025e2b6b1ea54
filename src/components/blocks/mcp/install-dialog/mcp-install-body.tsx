/*
 * Lays out the MCP side of the dialog: the hint, the link to the docs, tabs if there are several
 * ways to connect, the fields of the chosen way, the last error and the buttons. It holds no state
 * of its own: the choice and the field errors come from `form`, the progress and the failure from
 * `installation`. The submit button has no click handler; it relies on standing inside the
 * parent's `<form>`, whose submit handler does the work.
 */
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { TabButton } from "#/components/shared/tab-button.tsx";
import { TabList } from "#/components/shared/tab-list.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isWebAddress } from "#/utils/data/is-web-address.ts";
import type { McpConnectionOption } from "#/utils/extensions/mcp-connection-options.ts";
import { InstallFields } from "./install-fields.tsx";
import { ScrollingFields } from "../scrolling-fields.tsx";
import type { useInstallForm } from "./use-install-form.ts";
import type { useInstallMcpServer } from "./use-install-mcp-server.ts";

/**
 * The login counts before the transport: a `stdio` server with an `api_key` is labelled by its
 * key, not as local. The transport decides only for the remaining strategies. Two options can get
 * the same label, for instance one with `api_key` and one with `bearer`, so the label can't serve
 * to tell them apart.
 */
function getOptionLabel({ transport, auth }: McpConnectionOption): I18nKey {
  if (auth.strategy === "oauth2") return I18nKey.MCP$OPTION_OAUTH;
  if (auth.strategy === "api_key" || auth.strategy === "bearer") return I18nKey.MCP$OPTION_API_KEY;
  return transport.kind === "stdio" ? I18nKey.MCP$OPTION_LOCAL : I18nKey.MCP$OPTION_REMOTE;
}

type McpInstallBodyProps = {
  entry: IntegrationCatalogEntry;
  /**
   * May be empty: then a notice stands in place of the fields and the submit button stays
   * disabled. A single option shows its fields without tabs.
   */
  options: McpConnectionOption[];
  form: ReturnType<typeof useInstallForm>;
  installation: ReturnType<typeof useInstallMcpServer>;
  /** Where the cloud's own connection stands beside it. */
  showsHeading: boolean;
  /**
   * The parent turns this off when `onInstall` takes the server, since that path ends before any
   * secrets are saved.
   */
  offersSecrets: boolean;
  /**
   * Can be reached during a test but not during a save, as the button is disabled by `isSaving`
   * alone.
   */
  onCancel: () => void;
};

/** The ways in which a service connects as an MCP server, and the fields of the chosen one. */
export function McpInstallBody({
  entry: { name, installHint, docsUrl },
  options,
  form,
  installation: { isTesting, isSaving, error },
  showsHeading,
  offersSecrets,
  onCancel,
}: McpInstallBodyProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { option, optionIndex, fields, errors, choose, edit } = form;
  // Locks the option tabs and the submit button through both phases. The chosen secrets are read
  // from the form only after the server has been added, so a change of option in between would
  // have replaced the inputs that they come from.
  const isBusy = isTesting || isSaving;
  // The label for the time outside a test. The button asks for `isTesting` first, so a successful
  // run reads verifying, then saving.
  const restLabel = isSaving ? I18nKey.SETTINGS$SAVING : I18nKey.MCP$INSTALL_BUTTON;
  return (
    <>
      <ScrollingFields>
        {showsHeading && (
          <div className="flex flex-col gap-1 text-sm">
            <h3 className="font-medium">{t(I18nKey.MCP$MCP_TAB, { name })}</h3>
            <p className="text-muted">{t(I18nKey.MCP$MCP_DESCRIPTION, { name })}</p>
          </div>
        )}
        {installHint && <p className="text-sm">{installHint}</p>}
        {/* An entry may come from anybody's marketplace. */}
        {isWebAddress(docsUrl) && (
          <a
            href={docsUrl}
            target="_blank"
            rel="noreferrer noopener"
            className="self-start text-sm underline underline-offset-2"
          >
            {t(I18nKey.MCP$VIEW_DOCS)}
          </a>
        )}
        {options.length > 1 && (
          <TabList
            aria-label={t(I18nKey.MCP$CONNECTION_METHOD)}
            data-testid="mcp-install-options"
            className="border-divider flex flex-wrap border-b text-sm"
          >
            {options.map((choice, index) => (
              <TabButton
                key={choice.id}
                isActive={index === optionIndex}
                disabled={isBusy}
                onClick={() => choose(index)}
              >
                <span data-testid={`mcp-install-option-${choice.id}`}>
                  {t(getOptionLabel(choice))}
                </span>
              </TabButton>
            ))}
          </TabList>
        )}
        {option ? (
          <InstallFields
            key={option.id}
            option={option}
            fields={fields}
            errors={errors}
            onEdit={edit}
            offersSecrets={offersSecrets}
          />
        ) : (
          <p data-testid="mcp-install-unavailable" className="text-muted text-sm">
            {t(I18nKey.MCP$INSTALL_UNAVAILABLE, { name })}
          </p>
        )}
      </ScrollingFields>
      {error && (
        <ErrorAlert
          testId="mcp-install-modal-error"
          className="custom-scrollbar max-h-[25dvh] shrink-0 overflow-y-auto"
        >
          {error}
        </ErrorAlert>
      )}
      <div className="flex flex-wrap justify-end gap-2">
        <BrandButton
          type="button"
          variant="secondary"
          testId="mcp-install-cancel"
          isDisabled={isSaving}
          onClick={onCancel}
        >
          {t(I18nKey.BUTTON$CANCEL)}
        </BrandButton>
        <BrandButton
          type="submit"
          variant="primary"
          testId="mcp-install-submit"
          isDisabled={isBusy || !option}
        >
          {t(isTesting ? I18nKey.MCP$VERIFYING : restLabel)}
        </BrandButton>
      </div>
    </>
  );
}
