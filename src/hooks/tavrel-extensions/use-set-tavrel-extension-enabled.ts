import type { TavrelExtensionConsent } from "@velquin/agent-server-client";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { forgetHungStart } from "#/stores/extension-starts.ts";
import { useTavrelExtensionChange } from "./use-tavrel-extension-change.ts";

type EnabledChange = {
  name: string;
  enabled: boolean;
  /** For an app with a backend of its own. */
  consent?: TavrelExtensionConsent | undefined;
};

/** Nothing but the user's own answer to the question whether he trusts the app may enable it. */
export const useSetTavrelExtensionEnabled = () =>
  useTavrelExtensionChange(async (service, { name, enabled, consent }: EnabledChange) => {
    await service.setEnabled(name, enabled, consent);
    if (enabled) forgetHungStart(getActiveBackend(), name);
  });
