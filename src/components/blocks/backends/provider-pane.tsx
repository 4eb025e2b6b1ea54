/*
 * Shows the provider the user has picked, with a way back above the panel that connects to it. The
 * panel's code loads on demand behind a spinner, while the heading and the back button are there
 * at once. Both outcomes go to the caller: onBack when the user returns, onConnected when the
 * panel has connected.
 */
import { lazy, Suspense, useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { BackNavButton } from "#/components/shared/buttons/back-nav-button.tsx";
import { SvgDigitaloceanLogo } from "#/components/shared/digitalocean-logo.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";

const DigitalOceanConnectPanel = lazy(async () => {
  const { DigitalOceanConnectPanel } =
    await import("../managed-agents/connect/digitalocean-connect-panel.tsx");
  return { default: DigitalOceanConnectPanel };
});

type ProviderPaneProps = {
  onBack: () => void;
  /** The page is in one of the provider's sessions, which is a backend now. */
  onConnected: () => void;
};

/** The provider that the user has picked. */
export function ProviderPane({ onBack, onConnected }: ProviderPaneProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const paneRef = useRef<HTMLDivElement>(null);
  // Runs once after mounting and focuses the first button in the pane, so keyboard users land in
  // the new content. Back comes first in the markup, so this doesn't have to wait for the lazy
  // panel.
  useEffect(() => paneRef.current?.querySelector("button")?.focus(), []);
  return (
    <div ref={paneRef} className="flex flex-col gap-4">
      <BackNavButton testId="add-backend-providers-back" onClick={onBack}>
        {t(I18nKey.BUTTON$BACK)}
      </BackNavButton>
      <div className="flex items-center gap-3">
        <SvgDigitaloceanLogo />
        <h2 className={modalTitleClassName}>{t(I18nKey.DO_AGENTS$BADGE)}</h2>
      </div>
      <Suspense fallback={<LoadingSpinner size="large" className="mx-auto" />}>
        <DigitalOceanConnectPanel onConnected={onConnected} />
      </Suspense>
    </div>
  );
}
