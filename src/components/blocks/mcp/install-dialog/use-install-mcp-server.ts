/*
 * Installs a server in two steps, a test and then a save, and reports them through `isTesting`,
 * `isSaving` and a single `error` text. The save either hands the tested server to `onInstall` or
 * adds it and then stores the chosen secrets. `onInstalled` follows a successful save.
 */
import { useMutation } from "@tanstack/react-query";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { TestedMcpServer } from "#/api/mcp/test-mcp-server.ts";
import { type MarketplaceTarget, useAddMcpServer } from "#/hooks/mcp/use-add-mcp-server.ts";
import { useSaveFieldsAsSecrets } from "#/hooks/mcp/use-save-fields-as-secrets.ts";
import { useTestMcpServer } from "#/hooks/mcp/use-test-mcp-server.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { makeMcpTestErrorMessage } from "#/utils/extensions/make-mcp-test-error-message.ts";
import type { InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";
import { redactMcpSecrets } from "#/utils/extensions/redact-mcp-secrets.ts";
import { displaySuccessToast } from "#/utils/toasts.tsx";

type Secrets = Parameters<ReturnType<typeof useSaveFieldsAsSecrets>>[1];

type InstallOptions = {
  /** Takes the tested server in place of the settings. */
  onInstall?: ((server: InstalledMcpServer) => Promise<unknown>) | undefined;
  marketplaceTarget?: MarketplaceTarget | undefined;
  onInstalled: () => void;
};

/**
 * Tests a server, and then saves it. What is handed to `mutate` is called no more once the dialog has
 * gone: then no save begins, but one that has begun still takes the secrets along.
 */
export function useInstallMcpServer({ onInstall, marketplaceTarget, onInstalled }: InstallOptions) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [error, setError] = useState<string | null>(null);
  const { mutateAsync: add } = useAddMcpServer(marketplaceTarget);
  const saveSecrets = useSaveFieldsAsSecrets();
  const { mutate: test, isPending: isTesting } = useTestMcpServer();
  const { mutate: save, isPending: isSaving } = useMutation({
    async mutationFn(options: { tested: TestedMcpServer; readSecrets: () => Secrets }) {
      const { tested, readSecrets } = options;
      // Ends the save here: `readSecrets` is not called, and this hook shows no toast.
      if (onInstall) return onInstall(tested.server);
      // Comes first, because a failure here must leave neither a success toast nor secrets behind.
      await add(tested);
      displaySuccessToast(t(I18nKey.MCP$INSTALL_SUCCESS));
      // The form may have left the page by now, but `readSecrets` still holds its element and can
      // read the values.
      return saveSecrets(tested.environment, readSecrets());
    },
    meta: { disableToast: true },
  });

  function install(server: InstalledMcpServer, readSecrets: () => Secrets) {
    // The server goes along to `redactMcpSecrets`, since the message of a failed request could
    // repeat a credential from it.
    const fail = (reason: unknown, fallback: I18nKey) =>
      setError(redactMcpSecrets(getRequestErrorMessage(reason, t(fallback)), server));
    setError(null);
    test(server, {
      onError: (reason) => fail(reason, I18nKey.ERROR$GENERIC),
      onSuccess(tested) {
        const { response } = tested;
        // A request that succeeds can still report a failed test. A wrong key arrives here with
        // `ok` false, while `onError` handles a test call that itself failed.
        if (!response.ok) {
          const { error_kind, error: reason } = response;
          return setError(makeMcpTestErrorMessage(t, error_kind, reason, server.type));
        }
        const fallback = onInstall
          ? I18nKey.CHAT$CONVERSATION_CONFIGURATION_FAILED
          : I18nKey.ERROR$GENERIC;
        return save(
          { tested, readSecrets },
          { onSuccess: onInstalled, onError: (reason) => fail(reason, fallback) },
        );
      },
    });
  }

  return { install, isTesting, isSaving, error, clearError: () => setError(null) };
}
