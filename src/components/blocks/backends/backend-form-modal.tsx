/*
 * Holds the dialogs that add or edit a backend, of which BackendFormModal picks one by its mode.
 * The add dialog has two panes under one flag: the ways to connect, and a provider's pane that is
 * reached from them. A connection made in the first pane ends in connect, which stores the
 * backend, tracks it, redirects and closes the dialog. The provider's pane is given onClose
 * directly instead.
 */
import { ExternalLink } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { DEPLOYMENT_OPTIONS_URL } from "#/constants/product-url.ts";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import { useBackendSwitchRedirect } from "#/hooks/backends/use-backend-switch-redirect.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { cn } from "#/utils/cn.ts";
import { AddBackendChooser } from "./add-backend-chooser.tsx";
import { AnimatedPanelHeight } from "./animated-panel-height.tsx";
import { BackendForm } from "./backend-form.tsx";
import { CloudLoginColumn } from "./cloud-login-column.tsx";
import type { OnBackendConnected } from "./on-backend-connected.ts";
import { ProviderPane } from "./provider-pane.tsx";
import type { ProviderChoice } from "./providers-panel.tsx";
import { SlidingPane } from "./sliding-pane.tsx";

type AddDialogProps = {
  onClose: () => void;
  /** The screen that opened it, for analytics. */
  source?: string;
  /** For a page that can't be used before it is connected. */
  hideCloseButton?: boolean;
};
/**
 * Told apart by mode: editing needs a backend, while source and hideCloseButton belong to adding.
 */
type BackendFormModalProps =
  ({ mode: "add" } & AddDialogProps) | { mode: "edit"; backend: Backend; onClose: () => void };

/** Adds a backend, which then is the tab's own, or changes one. */
export function BackendFormModal(props: BackendFormModalProps) {
  // These are two components, not branches of one, so a change of mode mounts a fresh dialog with
  // fresh state.
  return props.mode === "edit" ? <EditBackendDialog {...props} /> : <AddBackendDialog {...props} />;
}

/**
 * Adds with the defaults, which are a visible close button and "add_backend_modal" as the source.
 */
export function AddBackendModal({ onClose }: { onClose: () => void }) {
  return <BackendFormModal mode="add" onClose={onClose} />;
}

/**
 * Both dialogs use it. They grow to at most 90% of the window's height, and what is taller scrolls
 * inside them.
 */
const panelClassName = cn(
  MODAL_MAX_WIDTH_VIEWPORT,
  "relative max-h-[90dvh] items-stretch overflow-y-auto",
);

/**
 * Stores nothing itself: it hands the backend to the form and closes once that reports a
 * submission. Escape is switched off as a way out, which leaves the backdrop's onClose and the
 * close button.
 */
function EditBackendDialog({ backend, onClose }: { backend: Backend; onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const title = t(I18nKey.BACKEND$EDIT_TITLE);
  return (
    <ModalBackdrop aria-label={title} onClose={onClose} closeOnEscape={false}>
      <ModalBody testID="edit-backend-modal" width="md" className={panelClassName}>
        <h2 className={cn(modalTitleClassName, "pe-8")}>{title}</h2>
        <BackendForm mode="edit" backend={backend} onSubmitted={onClose} />
        <ModalCloseButton testId="edit-backend-close" onClose={onClose} />
      </ModalBody>
    </ModalBackdrop>
  );
}

/**
 * hideCloseButton does more than its name says. It also takes onClose from the backdrop, drops the
 * header and changes the test id to "onboarding-modal". onClose is still called after a
 * connection, so it has to work in that case too.
 */
function AddBackendDialog({
  onClose,
  source = "add_backend_modal",
  hideCloseButton = false,
}: AddDialogProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isAtProvider, setIsAtProvider] = useState(false);
  // Travels down with providerChoice, so that the button which opens the provider's pane can be
  // found again from here.
  const providerButtonRef = useRef<HTMLButtonElement>(null);
  // Gives the focus back to the provider button after a return from its pane, so keyboard users go
  // on where they left. It also runs on mount, but the chooser starts at the cloud then, the ref
  // is still null and nothing is focused.
  useEffect(() => {
    if (!isAtProvider) providerButtonRef.current?.focus();
  }, [isAtProvider]);
  // The first pane's content is rendered whichever pane is showing, while ProviderPane exists only
  // during a visit, so any state it holds is dropped on the way back.
  return (
    <ModalBackdrop
      aria-label={t(I18nKey.BACKEND$ADD_TITLE)}
      onClose={hideCloseButton ? undefined : onClose}
      closeOnEscape={false}
    >
      <ModalBody
        testID={hideCloseButton ? "onboarding-modal" : "add-backend-modal"}
        width="lg"
        className={panelClassName}
      >
        <AnimatedPanelHeight>
          <div className="relative">
            <SlidingPane isShown={!isAtProvider} side="start">
              {!hideCloseButton && <ChooserHeader />}
              <AddBackendConnectionOptions
                onClose={onClose}
                providerChoice={{
                  // One flag drives both panes, so setting it hides the chooser and shows the
                  // provider's pane in the same render.
                  onSelect: () => setIsAtProvider(true),
                  buttonRef: providerButtonRef,
                }}
                source={source}
              />
            </SlidingPane>
            <SlidingPane isShown={isAtProvider} side="end">
              {isAtProvider && (
                <ProviderPane onBack={() => setIsAtProvider(false)} onConnected={onClose} />
              )}
            </SlidingPane>
          </div>
        </AnimatedPanelHeight>
        {!hideCloseButton && <ModalCloseButton testId="add-backend-close" onClose={onClose} />}
      </ModalBody>
    </ModalBackdrop>
  );
}

/**
 * The link's aria-label takes the place of its visible words for screen readers, because those say
 * little when read out of context.
 */
function ChooserHeader() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div className="flex flex-col gap-2 pe-8">
      <h2 className={modalTitleClassName}>{t(I18nKey.BACKEND$CHOOSER_TITLE)}</h2>
      <p className="text-modal-description text-sm">
        {t(I18nKey.BACKEND$CHOOSER_DESCRIPTION)}{" "}
        <a
          href={DEPLOYMENT_OPTIONS_URL}
          target="_blank"
          rel="noopener noreferrer"
          aria-label={t(I18nKey.BACKEND$DEPLOYMENT_OPTIONS)}
          className="text-contrast inline-flex items-center gap-1 underline underline-offset-2"
        >
          {t(I18nKey.CTA$LEARN_MORE)}
          <ExternalLink aria-hidden className="size-3.5" />
        </a>
      </p>
    </div>
  );
}

function AddBackendConnectionOptions({
  onClose,
  providerChoice,
  source,
}: {
  onClose: () => void;
  providerChoice: ProviderChoice;
  source: string;
}) {
  const { addBackend } = useActiveBackendContext();
  const { trackBackendAdded } = useTracking();
  const leaveBackendPage = useBackendSwitchRedirect();
  // With a locked host the cloud login is the only way offered. The chooser isn't rendered then,
  // so nothing leads to the provider's pane.
  const lockedHost = getLockedCloudHost();

  // Takes connections from the chooser and from the locked cloud login alike. Analytics learn
  // whether there is an API key, not the key itself: "" gives hasApiKey false. The server's
  // version stays undefined for a method that passes no result.
  const connect: OnBackendConnected = (backend, connectionMethod, result) => {
    addBackend(backend);
    trackBackendAdded({
      backendKind: backend.kind,
      connectionMethod,
      hasApiKey: backend.apiKey !== "",
      source,
      agentServerVersion: result?.agentServerVersion,
    });
    // Comes after addBackend, so the new backend has been handed to the context before the page
    // changes.
    leaveBackendPage();
    // Stays last, since the parent may unmount this dialog in response.
    onClose();
  };
  return lockedHost ? (
    <CloudLoginColumn
      onConnected={connect}
      testIdRoot="add-backend"
      lockedHost={lockedHost}
      analyticsSource={source}
    />
  ) : (
    <AddBackendChooser onConnected={connect} providerChoice={providerChoice} source={source} />
  );
}
