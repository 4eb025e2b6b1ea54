import { servesPage } from "#/api/agent-server-config.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { TavrelExtensionsService } from "#/api/tavrel-extensions/tavrel-extensions-service.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { disallowExtension, getAllowedDigest } from "#/stores/allowed-extensions.ts";
import { watchExtensionStart } from "#/stores/extension-starts.ts";
import type {
  RegisteredExtensionPage,
  RunningExtension,
  TavrelExtensionContext,
} from "#/types/tavrel-extension-context.ts";
import { digestText } from "#/utils/data/digest-text.ts";
import { loadExtensionModule } from "./load-extension-module.ts";
import { mountAppBackendView } from "./mount-app-backend-view.ts";
import { registerExtensionPage } from "./register-extension-page.ts";

export type ExtensionHost = {
  active: ActiveBackend;
  navigate: (address: string) => void;
  /** Aborted when the apps are to end. */
  signal: AbortSignal;
  /** Is done when the apps end, the last addition first. */
  addCleanup: (cleanup: () => unknown) => void;
};

/** Lets an app show its backend, where there is one to be shown. Returns what removes its views. */
async function openBackendViews({ name, manifest }: RunningExtension, { active }: ExtensionHost) {
  const client = await connect(active, TavrelExtensionsService)
    .createAppBackendViewClient(name)
    .catch(() => null);
  if (!client) return { close() {} };
  const removers = new Set<() => void>();
  const appBackendView: TavrelExtensionContext["appBackendView"] = {
    mount({ container }) {
      const labels = {
        title: manifest.display_name || name,
        loading: i18n.t(I18nKey.SETTINGS$APPS_VIEW_LOADING),
        unavailable: i18n.t(I18nKey.SETTINGS$APPS_VIEW_UNAVAILABLE),
        retry: i18n.t(I18nKey.SETTINGS$APPS_VIEW_RETRY),
        openInNewTab: i18n.t(I18nKey.SETTINGS$APPS_VIEW_OPEN_NEW_TAB),
      };
      const removeView = mountAppBackendView(container, labels, client);
      removers.add(removeView);
      return () => {
        removers.delete(removeView);
        removeView();
      };
    },
  };
  return {
    appBackendView,
    close() {
      for (const removeView of removers) removeView();
      client.dispose();
    },
  };
}

/** Runs the code of an app, and answers the pages that it brings. */
export async function activateExtension(
  extension: RunningExtension,
  host: ExtensionHost,
): Promise<RegisteredExtensionPage[]> {
  const { active, navigate, signal, addCleanup } = host;
  const { backend, orgId } = active;
  const { name, version, resolved_ref } = extension;
  const service = connect(active, TavrelExtensionsService);
  const text = await service.fetchBundle(name);
  signal.throwIfAborted();
  if (!servesPage(backend) && getAllowedDigest(active, name) !== digestText(text)) {
    // The user's word was for another text, so the switch goes off.
    disallowExtension(active, name);
    throw new Error(i18n.t(I18nKey.SETTINGS$APPS_PAGE_UNAVAILABLE));
  }

  const endWatch = watchExtensionStart(active, extension);
  try {
    const { activate } = await loadExtensionModule(text);
    signal.throwIfAborted();
    const views = await openBackendViews(extension, host);
    const pages = new Map<string, RegisteredExtensionPage>();
    const context: TavrelExtensionContext = {
      apiVersion: "1",
      extension: Object.freeze({ name, version, resolvedRef: resolved_ref ?? null }),
      backend: Object.freeze({ id: backend.id, kind: backend.kind, orgId }),
      registerPage(id, mount) {
        if (pages.has(id)) {
          throw new Error(`Extension ${name} registered page "${id}" more than once.`);
        }
        pages.set(id, registerExtensionPage(extension, id, mount));
        return () => void pages.delete(id);
      },
      navigate,
      agentServer: { request: (request) => service.requestAgentServer(request) },
      ...(views.appBackendView && { appBackendView: views.appBackendView }),
    };
    try {
      signal.throwIfAborted();
      addCleanup(() => views.close());
      const deactivate = await activate(context);
      if (typeof deactivate === "function") addCleanup(() => deactivate() as unknown);
      signal.throwIfAborted();
    } catch (error) {
      views.close();
      throw error;
    }
    return [...pages.values()];
  } finally {
    endWatch();
  }
}
