import type {
  AppBackendSession,
  AppBackendViewClient,
} from "#/api/tavrel-extensions/app-backend-view-client.ts";

export type AppBackendViewLabels = {
  /** Whose view it is. */
  title: string;
  loading: string;
  unavailable: string;
  retry: string;
  openInNewTab: string;
};

const LOAD_TIMEOUT_MS = 15_000;

/** What a frame may be allowed. With more it could leave the place that it is shown in. */
const SANDBOX_TOKENS = [
  "allow-forms",
  "allow-modals",
  "allow-popups",
  "allow-same-origin",
  "allow-scripts",
];

/** With the page's own origin, "allow-same-origin" would open the page to the frame. */
function checkSession({ url, iframeSandbox }: AppBackendSession) {
  const address = new URL(url);
  const tokens = iframeSandbox.split(/\s+/).filter(Boolean);
  const isValid =
    /^https?:$/.test(address.protocol) &&
    !address.username &&
    !address.password &&
    address.origin !== window.location.origin &&
    tokens.length > 0 &&
    tokens.every((token) => SANDBOX_TOKENS.includes(token));
  if (!isValid) throw new Error("Tavrel App backend session is invalid.");
  return { url: address.href, sandbox: tokens.join(" ") };
}

function createElement<Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  attributes: Record<string, string>,
  ...children: (Node | string)[]
) {
  const element = document.createElement(name);
  for (const [attribute, value] of Object.entries(attributes)) {
    element.setAttribute(attribute, value);
  }
  element.append(...children);
  return element;
}

const ACTION_CLASS =
  "rounded-lg border border-control px-3 py-1.5 text-sm text-contrast hover:bg-surface-raised focus-visible:outline-2 focus-visible:outline-focus";

/**
 * Shows what an app's own backend serves, in an element of the app. Made of plain elements, since
 * nobody but the app says when that element goes. Returns what removes the view.
 */
export function mountAppBackendView(
  container: HTMLElement,
  labels: AppBackendViewLabels,
  {
    createSession,
    revokeSession,
    watchRestarts,
  }: Pick<AppBackendViewClient, "createSession" | "revokeSession" | "watchRestarts">,
): () => void {
  let isDisposed = false;
  // What tells of the loading lies over the frame that loads.
  const root = createElement("div", { class: "grid size-full *:[grid-area:1/1]" });
  container.classList.add("size-full");
  container.replaceChildren(root);

  function showFailure(url?: string): void {
    const retryButton = createElement(
      "button",
      { type: "button", class: ACTION_CLASS },
      labels.retry,
    );
    retryButton.addEventListener("click", retry);
    const actions = createElement(
      "div",
      { class: "flex flex-wrap justify-center gap-2" },
      retryButton,
    );
    if (url) {
      const link = { href: url, target: "_blank", rel: "noopener noreferrer" };
      actions.append(createElement("a", { ...link, class: ACTION_CLASS }, labels.openInNewTab));
    }
    const panel = createElement(
      "div",
      {
        role: "alert",
        class: "flex flex-col items-center justify-center gap-4 p-6 text-center text-sm",
      },
      createElement("p", {}, labels.unavailable),
      actions,
    );
    root.replaceChildren(panel);
  }

  /** Returns what ends it, and with it the session. */
  function load(): () => Promise<void> {
    const ending = new AbortController();
    const { signal } = ending;
    const session = createSession(signal);
    let revocation: Promise<void> | undefined;
    const revoke = () =>
      (revocation ??= session.then(
        () =>
          revokeSession().catch((error: unknown) => {
            console.error("Tavrel App view session cleanup failed", error);
          }),
        () => {},
      ));

    async function show(): Promise<void> {
      const status = createElement(
        "p",
        { role: "status", class: "m-auto p-6 text-sm text-muted" },
        labels.loading,
      );
      root.replaceChildren(status);
      try {
        const { url, sandbox } = checkSession(await session);
        if (signal.aborted) return;
        const frame = createElement("iframe", {
          src: url,
          sandbox,
          title: labels.title,
          class: "size-full border-0",
        });
        const timer = setTimeout(() => showFailure(url), LOAD_TIMEOUT_MS);
        signal.addEventListener("abort", () => clearTimeout(timer));
        frame.addEventListener("load", () => {
          clearTimeout(timer);
          status.remove();
        });
        root.prepend(frame);
      } catch {
        void revoke();
        if (!signal.aborted) showFailure();
      }
    }

    void show();
    return () => {
      ending.abort();
      return revoke();
    };
  }

  let end = load();
  let lastReload = Promise.resolve();

  function retry(): void {
    void end();
    // Another one may have been begun by a second press.
    lastReload = lastReload.then(async () => {
      await end();
      if (!isDisposed) end = load();
    });
  }

  const endWatch = watchRestarts(retry);

  return () => {
    if (isDisposed) return;
    isDisposed = true;
    endWatch();
    void end();
    root.remove();
  };
}
