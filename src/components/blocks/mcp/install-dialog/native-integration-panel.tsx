/*
 * Offers the cloud's own connection to a git host. The user opens the cloud's page in a new tab,
 * connects there and comes back to continue, whereupon the settings are fetched afresh and
 * searched for the provider. If it is found, `onConnected` runs; if not, an error appears and the
 * user can try again. Where the connection exists already, continuing needs no check.
 */
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import { useMutation } from "@tanstack/react-query";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { BrandBadge } from "#/components/shared/badge.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import type { NativeGitIntegration } from "#/hooks/cloud/use-native-git-integrations.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgCheckmark } from "#/icons/checkmark.tsx";
import { cloudIntegrationsUrl } from "#/utils/git/cloud-integrations-url.ts";
import { convertRawProvidersToList } from "#/utils/git/convert-raw-providers-to-list.ts";

/**
 * A provider with `null` gets no line about mentions, so `github` shows two features and
 * `bitbucket` one.
 */
const MENTIONS = {
  github: I18nKey.MCP$NATIVE_FEATURE_MENTIONS_GITHUB,
  gitlab: I18nKey.MCP$NATIVE_FEATURE_MENTIONS_GITLAB,
  bitbucket: null,
};

/** Leads to the page where a cloud connects a git host by itself. */
export function NativeIntegrationPanel({
  entry: { name },
  native: { provider, isConnected },
  onConnected,
}: {
  entry: IntegrationCatalogEntry;
  native: NativeGitIntegration;
  onConnected: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend, orgId } = useActiveBackend();
  const { refetch } = useSettings();
  // Tells only that the page was requested, not that anything was connected. It reveals the
  // continue button and makes the install button secondary.
  const [isPageOpened, setIsPageOpened] = useState(false);
  // Yields whether the provider is connected now. `data` is undefined until a check has ended, so
  // the error below compares with `false`; a mere falsy test would show it from the start.
  const check = useMutation({
    async mutationFn() {
      // Has to come before `refetch`, which could otherwise be answered with settings cached
      // before the user's visit to the cloud.
      SettingsService.invalidateCache();
      const { data } = await refetch();
      return convertRawProvidersToList(data?.provider_tokens_set).includes(provider);
    },
  });

  function openCloudPage() {
    // With `noopener` the call returns null, so the panel has no handle on the new tab and can't
    // notice when the user is done. Hence the button to continue.
    window.open(cloudIntegrationsUrl(backend, orgId), "_blank", "noopener,noreferrer");
    setIsPageOpened(true);
  }

  // The success handler is given to `mutate`, so it is dropped once the panel has gone, for
  // instance when the user picks the MCP tab during the check.
  function goOn() {
    if (isConnected) onConnected();
    else check.mutate(undefined, { onSuccess: (isDone) => isDone && onConnected() });
  }

  const mentions = MENTIONS[provider];
  const features = [I18nKey.MCP$NATIVE_FEATURE_REPOS, ...(mentions ? [mentions] : [])];
  return (
    <section data-testid="mcp-native-panel" className="flex flex-col gap-4 text-sm">
      <h3 className="flex flex-wrap items-center gap-2 font-medium">
        {t(I18nKey.MCP$NATIVE_TAB, { name })}
        <BrandBadge className="px-2">{t(I18nKey.SETTINGS$SKILLS_RECOMMENDED)}</BrandBadge>
      </h3>
      <p className="text-muted">{t(I18nKey.MCP$NATIVE_DESCRIPTION, { name })}</p>
      <ul className="flex flex-col gap-2">
        {features.map((feature) => (
          <li key={feature} className="flex gap-2">
            <SvgCheckmark className="text-success mt-1 size-3.5 shrink-0" aria-hidden />
            {t(feature, { name })}
          </li>
        ))}
      </ul>
      <p className="text-muted">
        {t(isConnected ? I18nKey.MCP$NATIVE_CONNECTED : I18nKey.MCP$NATIVE_CONNECT_HINT, { name })}
      </p>
      {check.data === false && (
        <ErrorAlert testId="mcp-native-error">
          {t(I18nKey.MCP$NATIVE_NOT_CONNECTED_YET, { name })}
        </ErrorAlert>
      )}
      <div className="flex flex-wrap justify-end gap-2">
        {!isConnected && (
          <BrandButton
            type="button"
            testId="mcp-native-install"
            variant={isPageOpened ? "secondary" : "primary"}
            onClick={openCloudPage}
          >
            {t(I18nKey.MCP$INSTALL_BUTTON)}
          </BrandButton>
        )}
        {(isConnected || isPageOpened) && (
          <BrandButton
            type="button"
            testId="mcp-native-continue"
            variant="primary"
            isDisabled={check.isPending}
            onClick={goOn}
          >
            {t(I18nKey.BUTTON$CONTINUE)}
          </BrandButton>
        )}
      </div>
    </section>
  );
}
