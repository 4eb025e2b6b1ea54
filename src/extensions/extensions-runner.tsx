import { useEffect } from "react";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useInstalledTavrelExtensions } from "#/hooks/tavrel-extensions/use-installed-tavrel-extensions.ts";
import { useTavrelExtensionsSupport } from "#/hooks/tavrel-extensions/use-tavrel-extensions-support.ts";
import { useExtensionPagesStore } from "#/stores/extension-pages-store.ts";
import type { RunningExtension } from "#/types/tavrel-extension-context.ts";

/** Runs the apps that are on for the active backend. */
export function ExtensionsRunner() {
  const scope = getBackendScopeKey(useActiveBackend());
  const { navigate } = useNavigation();
  const { isLoading: isSupportUnknown } = useTavrelExtensionsSupport();
  const { data: installed = [], isLoading } = useInstalledTavrelExtensions();
  const attempt = useExtensionPagesStore((state) => state.attempt);
  const isUnknown = isSupportUnknown || isLoading;
  // As a text, so that a list that says the same leaves them running.
  const enabled = JSON.stringify(
    installed
      .filter((extension) => extension.isOn)
      .map(({ name, version, resolved_ref, installed_at, manifest }): RunningExtension => ({
        name,
        version,
        resolved_ref,
        installed_at,
        manifest,
      })),
  );

  useEffect(() => {
    const extensions: RunningExtension[] = JSON.parse(enabled);
    useExtensionPagesStore.setState({ isStarting: isUnknown || extensions.length > 0, errors: {} });
    if (extensions.length === 0) return;
    let isWanted = true;
    let stop = () => {};
    // Most people have no apps.
    import("./run-extensions.ts").then(
      ({ runExtensions }) => {
        if (isWanted) stop = runExtensions(extensions, getActiveBackend(), navigate);
      },
      (error: unknown) => {
        console.error("The apps could not be started:", error);
        useExtensionPagesStore.setState({ isStarting: false });
      },
    );
    return () => {
      isWanted = false;
      stop();
    };
  }, [scope, enabled, isUnknown, attempt, navigate]);

  return null;
}
