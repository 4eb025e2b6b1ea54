/*
 * Shows the dialog for one catalogue entry, with up to two routes: the cloud's own connection and
 * an MCP server. It first settles which connection options and which native integration there are,
 * then joins `useInstallMcpServer`, which tests and saves, with `useInstallForm`, which checks the
 * fields. A submission goes through the form to the installation. Success on either route ends in
 * `finish`, which tells the caller and then closes the dialog.
 */
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { McpLogoBadge } from "#/components/blocks/mcp/mcp-logo-badge.tsx";
import { BrandBadge } from "#/components/shared/badge.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { getTabbableElements } from "#/components/shared/modals/tabbable-elements.ts";
import { TabButton } from "#/components/shared/tab-button.tsx";
import { TabList } from "#/components/shared/tab-list.tsx";
import {
  isNativeGitCandidate,
  useNativeGitIntegrations,
} from "#/hooks/cloud/use-native-git-integrations.ts";
import type { MarketplaceTarget } from "#/hooks/mcp/use-add-mcp-server.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { cn } from "#/utils/cn.ts";
import type { InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";
import { getInstallableMcpConnectionOptions } from "#/utils/extensions/mcp-connection-options.ts";
import { McpInstallBody } from "./mcp-install-body.tsx";
import { NativeIntegrationPanel } from "./native-integration-panel.tsx";
import { useInstallForm } from "./use-install-form.ts";
import { useInstallMcpServer } from "./use-install-mcp-server.ts";

type InstallServerModalProps = {
  entry: IntegrationCatalogEntry;
  /**
   * Serves the cancel button, the close button, the backdrop and a successful end alike, so a call
   * says nothing about the outcome. That is what `onSuccess` is for.
   */
  onClose: () => void;
  /** Called before the dialog closes. */
  onSuccess?: (entry: IntegrationCatalogEntry) => void;
  /** Takes the tested server, which is then not saved in the settings. */
  onInstall?: (server: InstalledMcpServer) => Promise<unknown>;
  /** Never offers the cloud's own connection in place of an MCP server. */
  mcpOnly?: boolean;
  /** Where the agent server installs it from; otherwise it is written into the settings. */
  marketplaceTarget?: MarketplaceTarget;
};

/** Installs a service of the catalogue as an MCP server, or leads to the cloud's own connection. */
export function InstallServerModal({
  entry,
  onClose,
  onSuccess,
  onInstall,
  mcpOnly = false,
  marketplaceTarget,
}: InstallServerModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { id, name, description } = entry;
  // A running conversation takes no servers of the old kind.
  const options = getInstallableMcpConnectionOptions(entry).filter(
    ({ transport }) => !onInstall || transport.kind !== "sse",
  );
  const hasOption = options.length > 0;

  // Called even where no native connection is offered, since hooks have to run in the same order
  // at each render.
  const integrations = useNativeGitIntegrations();
  // An entry without a usable option still gets the native connection, even with `mcpOnly` or
  // `onInstall`, as there is no MCP server to prefer. With one option and `mcpOnly` this is false;
  // with no option and `mcpOnly` it is true.
  const offersNative = !hasOption || !(mcpOnly || onInstall);
  // Waits only where the answer could change the dialog. An entry that is no candidate shows its
  // fields at once, even while the integrations are loading.
  const isResolving = offersNative && integrations.isLoading && isNativeGitCandidate(id);
  // Stays null while the answer is open, so neither the tabs nor the panel appear before it is
  // known.
  const native = offersNative && !isResolving ? integrations.getNativeIntegration(id) : null;
  const [isMcpChosen, setIsMcpChosen] = useState(false);
  // The native side is in front until the user picks the other tab, and that pick counts only if
  // there is an option to show. A native integration with two options gives true at first and
  // false after the click; with no option it stays true.
  const showsNative = native !== null && !(hasOption && isMcpChosen);

  function finish() {
    onSuccess?.(entry);
    onClose();
  }
  // Stands before the form, because `useInstallForm` takes `install` and `clearError` from it.
  const installation = useInstallMcpServer({ onInstall, marketplaceTarget, onInstalled: finish });
  const form = useInstallForm(entry, options, installation);
  // Locks the tab of the native side during a test and a save. The close button is locked by
  // `isSaving` alone, so a running test can still be abandoned.
  const isBusy = installation.isTesting || installation.isSaving;

  const formRef = useRef<HTMLFormElement>(null);
  useEffect(() => {
    // While the integrations are resolving, the fields are not rendered yet. The effect therefore
    // runs again when `isResolving` changes, and later renders leave the focus where the user put
    // it.
    if (isResolving || !formRef.current) return;
    const controls = getTabbableElements(formRef.current);
    // An input is preferred to a tab or link that stands before it. Without an input the first
    // tabbable element gets the focus, and if there is none, nothing happens.
    (controls.find(({ tagName }) => tagName === "INPUT") ?? controls[0])?.focus();
  }, [isResolving]);

  return (
    <ModalBackdrop aria-label={name} onClose={onClose}>
      <ModalBody
        width="md"
        className={cn(MODAL_MAX_WIDTH_VIEWPORT, "relative max-h-[85dvh] items-stretch p-0")}
      >
        <form
          ref={formRef}
          noValidate
          data-testid="mcp-install-modal"
          data-marketplace-id={id}
          onSubmit={form.submit}
          className="custom-scrollbar flex min-h-0 flex-col gap-5 overflow-y-auto p-6"
        >
          <div className="flex items-start gap-3 pe-8">
            <McpLogoBadge entry={entry} />
            <div className="flex min-w-0 flex-col gap-1">
              <h2 className={modalTitleClassName}>{name}</h2>
              <p className="text-modal-description text-sm">{description}</p>
            </div>
          </div>
          {isResolving && (
            <p data-testid="mcp-install-resolving" className="text-muted text-sm">
              {t(I18nKey.HOME$LOADING)}
            </p>
          )}
          {native && hasOption && (
            <TabList className="border-divider flex border-b text-sm">
              <TabButton
                isActive={showsNative}
                disabled={isBusy}
                onClick={() => setIsMcpChosen(false)}
              >
                <span data-testid="mcp-install-tab-native">
                  {t(I18nKey.MCP$NATIVE_TAB, { name })}
                </span>{" "}
                <BrandBadge className="px-2 text-xs">
                  {t(I18nKey.SETTINGS$SKILLS_RECOMMENDED)}
                </BrandBadge>
              </TabButton>
              <TabButton isActive={!showsNative} onClick={() => setIsMcpChosen(true)}>
                <span data-testid="mcp-install-tab-mcp">{t(I18nKey.MCP$MCP_TAB, { name })}</span>
              </TabButton>
            </TabList>
          )}
          {showsNative && (
            <NativeIntegrationPanel entry={entry} native={native} onConnected={finish} />
          )}
          {!isResolving && (
            // Keeps what was typed while the user looks at the other tab.
            <div hidden={showsNative} className="flex min-h-0 flex-col gap-5">
              <McpInstallBody
                entry={entry}
                options={options}
                form={form}
                installation={installation}
                showsHeading={native !== null}
                offersSecrets={!onInstall}
                onCancel={onClose}
              />
            </div>
          )}
        </form>
        {/* After the fields: the keyboard begins there. */}
        <ModalCloseButton
          testId="mcp-install-modal-close"
          onClose={onClose}
          disabled={installation.isSaving}
        />
      </ModalBody>
    </ModalBackdrop>
  );
}
