/*
 * Lets the user log in to a cloud through the device flow and passes the result on as a backend.
 * The host is worked out on each render from the locked host, the typed address or the default, in
 * that order. DeviceFlowAuth runs the login against it, and on success the key it obtained goes to
 * onConnected with that host. Nothing is stored here; that is left to the receiver.
 */
import { ChevronDown } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { SvgVelquinLogoWhite } from "#/assets/branding/velquin-logo-white.tsx";
import { CollapsiblePanel } from "#/components/shared/collapsible-panel.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { DEFAULT_VELQUIN_CLOUD_HOST } from "#/constants/product-url.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { normalizeHost } from "#/utils/backends/backend-host.ts";
import { cn } from "#/utils/cn.ts";
import { DeviceFlowAuth } from "./device-flow-auth.tsx";
import type { OnBackendConnected } from "./on-backend-connected.ts";

type CloudLoginColumnProps = {
  /**
   * Gets the new backend, along with "cloud_login" as the way it was connected.
   */
  onConnected: OnBackendConnected;
  testIdRoot: string;
  /** The only cloud that the page may work with. */
  lockedHost?: string | null;
  analyticsSource?: string;
  /**
   * Turns off the logo and title where the surroundings already name the cloud; the login itself
   * stays the same.
   */
  showBranding?: boolean;
};

/** Connects to Velquin Cloud, or to a cloud of the same kind at another address. */
export function CloudLoginColumn({
  onConnected,
  testIdRoot,
  lockedHost,
  analyticsSource,
  showBranding = true,
}: CloudLoginColumnProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Shared by the toggle's aria-controls and the panel's id, which must stay equal for screen
  // readers to connect the two.
  const panelId = `${testIdRoot}-advanced-panel`;
  const [isAdvancedOpen, setIsAdvancedOpen] = useState(false);
  // Kept exactly as typed, so the field doesn't change under the user's hands; trimming and
  // normalising happen when the host is worked out. Closing the panel doesn't clear it, so the
  // address still counts.
  const [customHost, setCustomHost] = useState("");
  // A locked host wins over anything typed. Otherwise blank text has to fall back to the default,
  // which is why || is used there: "  " is trimmed to an empty string, and ?? would keep that.
  const host = normalizeHost(lockedHost ?? (customHost.trim() || DEFAULT_VELQUIN_CLOUD_HOST));

  // Built up front but handed to DeviceFlowAuth only without a locked host, since another address
  // would have no effect then.
  const advanced = (
    <div className="flex flex-col gap-2">
      <button
        type="button"
        data-testid={`${testIdRoot}-advanced-toggle`}
        aria-expanded={isAdvancedOpen}
        aria-controls={panelId}
        onClick={() => setIsAdvancedOpen(!isAdvancedOpen)}
        className="text-muted hover:text-contrast flex cursor-pointer items-center gap-1 self-start text-sm"
      >
        {t(I18nKey.BACKEND$ADVANCED)}
        <ChevronDown
          aria-hidden
          className={cn(
            "size-4 transition-transform duration-200 motion-reduce:transition-none",
            isAdvancedOpen && "rotate-180",
          )}
        />
      </button>
      <CollapsiblePanel id={panelId} isOpen={isAdvancedOpen}>
        <div className="flex flex-col gap-2 py-1">
          <SettingsInput
            testId={`${testIdRoot}-cloud-host`}
            name={`${testIdRoot}-cloud-host`}
            label={t(I18nKey.BACKEND$HOST_LABEL)}
            placeholder={DEFAULT_VELQUIN_CLOUD_HOST}
            value={customHost}
            onChange={setCustomHost}
          />
          <p className="text-muted text-xs">{t(I18nKey.BACKEND$LOGIN_CLOUD_HINT)}</p>
        </div>
      </CollapsiblePanel>
    </div>
  );

  return (
    <div className="flex w-full min-w-0 flex-col items-center gap-4">
      {showBranding && (
        <>
          <SvgVelquinLogoWhite
            width={56}
            height={56}
            aria-hidden
            className="[&_path:not([fill=transparent])]:fill-contrast"
          />
          <h3 data-testid={`${testIdRoot}-cloud-title`} className="text-contrast font-medium">
            {t(I18nKey.BACKEND$CLOUD_TITLE)}
          </h3>
        </>
      )}
      <DeviceFlowAuth
        host={host}
        testIdRoot={testIdRoot}
        analyticsSource={analyticsSource}
        buttonClassName="w-full"
        idleDescription={
          <p
            data-testid={`${testIdRoot}-cloud-description`}
            className="text-muted text-center text-sm"
          >
            {t(I18nKey.BACKEND$CLOUD_DESCRIPTION)}
          </p>
        }
        idleFooter={!lockedHost && advanced}
        onSuccess={(apiKey) =>
          onConnected({ name: "Velquin Cloud", host, apiKey, kind: "cloud" }, "cloud_login")
        }
      />
    </div>
  );
}
