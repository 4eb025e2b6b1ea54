/*
 * Shows the list of backends in a modal, from which the user switches, adds, edits, removes or
 * signs in again, and swaps the whole modal for the hosted agents on request. The backends and the
 * active one live in the active-backend context; this code holds just which view and which dialog
 * is open. A choice in a row goes through select, which changes the active backend and closes the
 * modal, while a new key goes through storeKey and leaves it open.
 */
import { Plus } from "lucide-react";
import { lazy, Suspense, useState } from "react";
import { useTranslation } from "react-i18next";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { isSameCloudHost } from "#/api/backend-registry/cloud-host.ts";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { getDravBridge } from "#/api/drav/get-drav-bridge.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ConfirmationModal } from "#/components/shared/modals/confirmation-modal.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import { useFeaturePolicy } from "#/hooks/page/feature-policy-context.tsx";
import { useBackendSwitchRedirect } from "#/hooks/backends/use-backend-switch-redirect.ts";
import { useBackendsHealth } from "#/hooks/backends/use-backends-health.ts";
import { useAllCloudOrganizations } from "#/hooks/cloud/use-all-cloud-organizations.ts";
import { useCloudCurrentUserId } from "#/hooks/cloud/use-cloud-current-user-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { cn } from "#/utils/cn.ts";
import { BackendFormModal } from "./backend-form-modal.tsx";
import { BackendRow } from "./backend-row.tsx";
import { DeviceFlowAuth } from "./device-flow-auth.tsx";
import { resolveBackendOrgLabel } from "./organization-labels.ts";

/**
 * Goes to both the add form and the reconnect sign-in, so that they name the same screen.
 */
const SOURCE = "manage_backends_modal";

// Most people have no hosted agents.
const ManagedAgentsModal = lazy(async () => {
  // React's lazy wants a module with a default export, so the named one is wrapped in such an
  // object.
  const { ManagedAgentsModal } = await import("../managed-agents/view/managed-agents-modal.tsx");
  return { default: ManagedAgentsModal };
});
/**
 * Fetched when the user first asks to remove a backend that has a dravSessionId.
 */
const DravBackendRemovalModal = lazy(async () => {
  const { DravBackendRemovalModal } =
    await import("../managed-agents/drav-backend-removal-modal.tsx");
  return { default: DravBackendRemovalModal };
});

type BackendListModalProps = {
  /**
   * Also runs after the user picks a backend from the list, in recovery mode too.
   */
  onClose: () => void;
  /** Leads to the hosted agents, where the user also signs in to their provider. */
  onManageAgents: () => void;
  /** Nothing else is on the page, since its backend can't be used. */
  recoveryMode?: boolean;
};

type ManageBackendsModalProps = Omit<BackendListModalProps, "onManageAgents"> & {
  /** Begins with the hosted agents, where the page has any. */
  showsManagedAgents?: boolean;
};

/** Where the page works, and what it can work with. */
export function ManageBackendsModal({
  showsManagedAgents = false,
  ...props
}: ManageBackendsModalProps) {
  // Starting at the hosted agents takes a bridge and a page that is not locked to one cloud host.
  const canShow = getDravBridge() !== null && getLockedCloudHost() === null;
  // The initial value counts for the first render alone: a later change of showsManagedAgents does
  // not move the user to another view.
  const [isAtAgents, setIsAtAgents] = useState(showsManagedAgents && canShow);
  // The two views replace each other. Going to the agents unmounts the list along with its open
  // dialog, and coming back starts a fresh list with none.
  if (!isAtAgents)
    return <BackendListModal {...props} onManageAgents={() => setIsAtAgents(true)} />;
  // Without a fallback, nothing shows here until the modal's code has loaded.
  return (
    <Suspense>
      <ManagedAgentsModal onBack={() => setIsAtAgents(false)} onClose={props.onClose} />
    </Suspense>
  );
}

/** What lies over the list. */
type OpenDialog =
  { kind: "add" } | { kind: "edit"; backend: Backend } | { kind: "remove"; backend: Backend };

/** All backends: how each is, and what the user can do about it. */
function BackendListModal({
  onClose,
  onManageAgents,
  recoveryMode = false,
}: BackendListModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backends, active, setActive, updateBackend, removeBackend } = useActiveBackendContext();
  const canAdd = useFeaturePolicy().isEnabled("backends.add");
  const leaveDetailPage = useBackendSwitchRedirect();
  const health = useBackendsHealth(backends, { probeDisabledOnce: true });
  const organizations = useAllCloudOrganizations();
  const currentUsers = useCloudCurrentUserId();
  // A single value, so two dialogs can't be open at once. Edit and remove keep the backend object
  // they were opened with, even when the list renders again with a newer one.
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  const closeDialog = () => setDialog(null);

  const lockedHost = getLockedCloudHost();
  // On a page locked to a cloud host, the title speaks of reconnecting, unless the active backend
  // signs in by cookie and so has no key to renew.
  const canReconnect = lockedHost !== null && active.backend.authMode !== "cookie";
  const title = t(
    canReconnect ? I18nKey.BACKEND$RECONNECT_CLOUD_TITLE : I18nKey.BACKEND$MANAGE_TITLE,
  );
  // The key from the sign-in is stored in this backend, so it has to be the active one and sit at
  // the locked host. If the page is locked to one host and the active backend is at another, this
  // is null and no sign-in button shows.
  const lockedBackend =
    canReconnect && isSameCloudHost(active.backend.host, lockedHost) ? active.backend : null;
  // Someone who can't add a backend must not remove the last one, as there would be no way here to
  // get another. With adding off, two backends can each be removed, but the one that remains
  // cannot.
  const canRemove = canAdd || backends.length > 1;

  function select({ id }: Backend) {
    // Picking the backend that is already active just closes the modal. If an organization is
    // chosen within it, though, the backend is set anew by its id alone, and the user leaves the
    // detail page as with any other switch.
    if (id !== active.backend.id || active.orgId) {
      leaveDetailPage();
      setActive(id);
    }
    onClose();
  }

  /** With the host that gave it: another tab may have changed that since. */
  function storeKey({ id, host }: Backend, apiKey: string) {
    updateBackend(id, { host, apiKey });
  }

  // Recovery mode takes away the ways to dismiss the modal: the backdrop gets no onClose, and the
  // done and close buttons are left out. Picking a backend still closes it. The dialogs are
  // siblings of the backdrop, not children of the modal body.
  return (
    <>
      <ModalBackdrop aria-label={title} onClose={recoveryMode ? undefined : onClose}>
        <ModalBody
          testID="manage-backends-modal"
          width="lg"
          className={cn(MODAL_MAX_WIDTH_VIEWPORT, "relative max-h-[90dvh] items-stretch gap-4")}
        >
          <h2 className={cn(modalTitleClassName, "pe-8")}>{title}</h2>
          {backends.length === 0 ? (
            <p className="text-muted text-sm">{t(I18nKey.BACKEND$MANAGE_EMPTY)}</p>
          ) : (
            <ul
              data-testid="manage-backends-list"
              className="custom-scrollbar flex min-h-0 flex-col gap-1 overflow-y-auto"
            >
              {backends.map((backend) => (
                <BackendRow
                  key={backend.id}
                  backend={backend}
                  isActive={backend.id === active.backend.id}
                  health={health[backend.id]}
                  orgLabel={resolveBackendOrgLabel(
                    backend,
                    organizations,
                    currentUsers,
                    t(I18nKey.BACKEND$PERSONAL_WORKSPACE),
                  )}
                  onSelect={() => select(backend)}
                  onEdit={() => setDialog({ kind: "edit", backend })}
                  onRemove={canRemove ? () => setDialog({ kind: "remove", backend }) : undefined}
                  onManageAgents={onManageAgents}
                  onLogin={
                    backend.authMode === "cookie"
                      ? undefined
                      : (apiKey) => storeKey(backend, apiKey)
                  }
                />
              ))}
            </ul>
          )}
          <div className="flex flex-wrap justify-end gap-2 empty:hidden">
            {lockedBackend && (
              <DeviceFlowAuth
                host={lockedBackend.host}
                onSuccess={(apiKey) => storeKey(lockedBackend, apiKey)}
                testIdRoot="manage-backends-reconnect-cloud"
                idleButtonLabel={t(I18nKey.BACKEND$RECONNECT_CLOUD)}
                className="sm:w-auto"
                statusDisplay="modal"
                analyticsSource={SOURCE}
              />
            )}
            {lockedHost === null && canAdd && (
              <BrandButton
                type="button"
                testId="manage-backends-add"
                variant={recoveryMode ? "primary" : "secondary"}
                startContent={<Plus className="size-4" aria-hidden />}
                onClick={() => setDialog({ kind: "add" })}
              >
                {t(I18nKey.BACKEND$ADD)}
              </BrandButton>
            )}
            {!recoveryMode && (
              <BrandButton
                type="button"
                testId="manage-backends-done"
                variant="primary"
                onClick={onClose}
              >
                {t(I18nKey.HOME$DONE)}
              </BrandButton>
            )}
          </div>
          {!recoveryMode && (
            <ModalCloseButton testId="close-manage-backends-modal" onClose={onClose} />
          )}
        </ModalBody>
      </ModalBackdrop>
      {dialog?.kind === "add" && (
        <BackendFormModal mode="add" source={SOURCE} onClose={closeDialog} />
      )}
      {dialog?.kind === "edit" && (
        <BackendFormModal mode="edit" backend={dialog.backend} onClose={closeDialog} />
      )}
      {dialog?.kind === "remove" && (
        <RemovalDialog
          backend={dialog.backend}
          onRemove={() => {
            removeBackend(dialog.backend.id);
            // Nothing else resets the dialog when its backend goes, so without this it would keep
            // asking about one that is no longer in the list.
            closeDialog();
          }}
          onCancel={closeDialog}
        />
      )}
    </>
  );
}

/**
 * Asks before a backend is removed. It removes nothing itself: both variants report back through
 * the same two handlers, and the list does the rest.
 */
function RemovalDialog({
  backend: { name, dravSessionId },
  ...handlers
}: {
  backend: Backend;
  onRemove: () => void;
  onCancel: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  if (dravSessionId) {
    // The boundary is here so that loading the dialog's code doesn't suspend the list behind it.
    // Until then, no dialog shows.
    return (
      <Suspense>
        <DravBackendRemovalModal name={name} sessionId={dravSessionId} {...handlers} />
      </Suspense>
    );
  }
  return (
    <ConfirmationModal
      text={t(I18nKey.BACKEND$REMOVE_CONFIRMATION, { name })}
      onCancel={handlers.onCancel}
      onConfirm={handlers.onRemove}
    />
  );
}
