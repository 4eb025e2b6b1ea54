/*
 * Switches a plugin on or off by name, without a success toast.
 */
import { usePluginChange } from "./use-plugin-change.ts";

export const useSetPluginEnabled = () =>
  usePluginChange((service, { name, enabled }: { name: string; enabled: boolean }) =>
    service.setPluginEnabled(name, enabled),
  );
