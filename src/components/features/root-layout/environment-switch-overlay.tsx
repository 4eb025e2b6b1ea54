/*
 * Lays a card with the logo and the target's name over the page while the environment is being
 * switched. Whether it shows, and for which target, comes from a store outside React, so whoever
 * makes the switch needs no link to this component. The layer lets pointer events through, so it
 * informs without blocking what lies beneath.
 */
import { useSyncExternalStore } from "react";
import { useTranslation } from "react-i18next";
import { SvgVelquinLogo } from "#/assets/branding/velquin-logo.tsx";
import { AppearancePortal } from "#/components/shared/appearance-portal.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  getEnvironmentSwitchSnapshot,
  subscribeEnvironmentSwitch,
} from "#/stores/environment-switch-store.ts";
import "./environment-switch.css";

/** Says where the page goes while its content is replaced. */
export function EnvironmentSwitchOverlay() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The third argument serves rendering on a server and hydration, and is the same reader here.
  const { visible, target } = useSyncExternalStore(
    subscribeEnvironmentSwitch,
    getEnvironmentSwitchSnapshot,
    getEnvironmentSwitchSnapshot,
  );
  // Leaves nothing mounted between switches, so the card is created anew each time it becomes
  // visible.
  if (!visible) return null;
  return (
    <AppearancePortal>
      <div
        role="status"
        aria-atomic
        data-testid="environment-switch-overlay"
        data-target={target}
        className="environment-switch-layer pointer-events-none fixed inset-0 flex items-center justify-center p-4"
      >
        <div
          // Another target has its own time to be read.
          key={target}
          className="environment-switch-card border-border bg-base-secondary text-foreground flex max-w-105 min-w-70 flex-col items-center gap-4 rounded-xl border px-6 py-5 text-center text-sm shadow-2xl"
        >
          <SvgVelquinLogo
            width={80}
            height={24}
            aria-hidden
            className="[&_path:not([fill=transparent])]:fill-current"
          />
          <p className="max-w-full wrap-break-word">
            {t(I18nKey.BACKEND$SWITCHING_TO, { environment: target })}
          </p>
        </div>
      </div>
    </AppearancePortal>
  );
}
