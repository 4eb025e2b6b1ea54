/*
 * Runs a page that an installed app has registered, inside an element that React owns.
 * ExtensionPage finds the page by the address, ShownPage renders an empty element for it, and
 * `beginVisit` lets the app mount there and returns what ends the visit. A mount may be
 * asynchronous and outlive the element, so `isOver` and `cleanUp` are shared by starting and
 * ending. Failures end in UnavailablePage, which offers a retry if a reason is known.
 */
import { useCallback, useState } from "react";
import { useTranslation } from "react-i18next";
import { useParams } from "react-router";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { MessageScreen } from "#/components/shared/message-screen.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgExclamationCircle } from "#/icons/exclamation-circle.tsx";
import { useExtensionPagesStore } from "#/stores/extension-pages-store.ts";
import { startExtensionAnew, watchExtensionStart } from "#/stores/extension-starts.ts";
import type { RegisteredExtensionPage } from "#/types/tavrel-extension-context.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { findExtensionPage } from "#/utils/extensions/find-extension-page.ts";

type Visit = { page: RegisteredExtensionPage; path: string; navigate: (address: string) => void };

/** Lets an app fill the element. Returns what ends the visit. */
function beginVisit(
  container: HTMLElement,
  { page, path, navigate }: Visit,
  onFailure: (reason: string) => void,
): () => void {
  let isOver = false;
  let cleanUp: unknown;

  // Does nothing while no cleanup function has arrived. Errors are caught here because callers
  // don't wait for this or handle its failure.
  async function leave() {
    try {
      if (typeof cleanUp === "function") await cleanUp();
    } catch (error) {
      console.error("Tavrel Extension page cleanup failed", error);
    }
  }

  async function mount() {
    // The watch covers only the synchronous part of the app's `mount`: it ends as soon as that
    // call returns, before its answer is awaited. The catch ends it too, for a call that throws at
    // once.
    const endWatch = watchExtensionStart(getActiveBackend(), page.extension);
    try {
      const answer = page.mount({ container, path, navigate });
      endWatch();
      cleanUp = await answer;
      // If the visit ended while the mount was pending, `leave` had no cleanup to call then, so it
      // is made up for here. In both orders the app's cleanup runs once.
      if (isOver) await leave();
    } catch (error) {
      endWatch();
      // A failure after the end concerns nobody any more and is dropped.
      if (!isOver) onFailure(error instanceof Error ? error.message : "Extension page failed.");
    }
  }

  // React may take the element away again before anybody has seen it.
  queueMicrotask(() => {
    if (!isOver) void mount();
  });
  // `isOver` must be set first, so that a waiting microtask or a pending mount sees it. The
  // element is emptied without waiting for an asynchronous cleanup.
  return () => {
    isOver = true;
    void leave();
    container.replaceChildren();
  };
}

/**
 * A known reason brings the retry button, which starts the extension anew. Without one there is
 * only a general text.
 */
function UnavailablePage({ name, reason }: { name: string; reason: string | undefined }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <MessageScreen
      testId="extension-page-unavailable"
      icon={SvgExclamationCircle}
      title={t(I18nKey.SETUP$UNAVAILABLE_TITLE)}
      message={reason ?? t(I18nKey.SETTINGS$APPS_PAGE_UNAVAILABLE)}
    >
      {reason !== undefined && (
        <BrandButton type="button" variant="secondary" onClick={() => startExtensionAnew(name)}>
          {t(I18nKey.BUTTON$RETRY)}
        </BrandButton>
      )}
    </MessageScreen>
  );
}

function ShownPage({ page, path }: Pick<Visit, "page" | "path">) {
  const { navigate } = useNavigation();
  const [failure, setFailure] = useState<string>();
  // React calls this ref with the element and later calls the function it returned. The callback
  // has to stay the same between renders, or each render would end the visit and begin another.
  const showIn = useCallback(
    (container: HTMLDivElement) => beginVisit(container, { page, path, navigate }, setFailure),
    [page, path, navigate],
  );
  if (failure !== undefined) {
    return <UnavailablePage name={page.extension.name} reason={failure} />;
  }
  return (
    <section aria-label={page.contribution.title} className="h-full overflow-auto">
      <div ref={showIn} className="min-h-full" />
    </section>
  );
}

/** A page that an app has brought. */
export function ExtensionPage() {
  const { extensionName: name = "", "*": rest = "" } = useParams();
  const { pages, isStarting, errors } = useExtensionPagesStore();
  const page = findExtensionPage(pages, name, rest);
  if (page) {
    // The app gets what follows its own path, without leading slashes: for a page at "board", the
    // rest "board/items/7" becomes "items/7".
    const path = rest.slice(page.contribution.path.length).replace(/^\/+/, "");
    // The key makes each address a new visit, which also clears an earlier failure.
    return <ShownPage key={rest} page={page} path={path} />;
  }
  const reason = getOwn(errors, name);
  // A recorded error ends the waiting for this app even while others are still starting.
  if (isStarting && reason === undefined) {
    return (
      <div className="flex h-full">
        <LoadingSpinner size="large" className="m-auto" />
      </div>
    );
  }
  return <UnavailablePage name={name} reason={reason} />;
}
