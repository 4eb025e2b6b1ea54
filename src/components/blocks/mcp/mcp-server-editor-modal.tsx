/*
 * Joins the server form to the requests that test, add, update and delete a server. Both the test
 * button and submitting run the same test mutation, but only submitting attaches save as its
 * success callback. From there an update follows if a server was given, and an addition otherwise.
 * A successful save or deletion closes the dialog, while a failed request shows a toast and leaves
 * it open.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { TestedMcpServer } from "#/api/mcp/test-mcp-server.ts";
import { ConfirmationModal } from "#/components/shared/modals/confirmation-modal.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAddMcpServer } from "#/hooks/mcp/use-add-mcp-server.ts";
import { useDeleteMcpServer } from "#/hooks/mcp/use-delete-mcp-server.ts";
import { useTestMcpServer } from "#/hooks/mcp/use-test-mcp-server.ts";
import { useUpdateMcpServer } from "#/hooks/mcp/use-update-mcp-server.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { cn } from "#/utils/cn.ts";
import { makeMcpTestErrorMessage } from "#/utils/extensions/make-mcp-test-error-message.ts";
import type { InstalledMcpServer, OnMcpServerRenamed } from "#/utils/extensions/mcp-config.ts";
import { displayRequestErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";
import { McpServerForm } from "./mcp-server-form.tsx";

type McpServerEditorModalProps = {
  /** The one that is edited; none for a new one. */
  server?: InstalledMcpServer | undefined;
  existingServers: InstalledMcpServer[];
  onClose: () => void;
  onRenamed?: OnMcpServerRenamed | undefined;
};

/** Adds an MCP server that the user describes himself, or changes one. Each is tested before it is saved. */
export function McpServerEditorModal({
  server,
  existingServers,
  onClose,
  onRenamed,
}: McpServerEditorModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const isCloud = useActiveBackend().backend.kind === "cloud";
  const test = useTestMcpServer();
  const add = useAddMcpServer();
  const update = useUpdateMcpServer();
  const deletion = useDeleteMcpServer();
  // True from the press of the delete button until the user cancels or the deletion fails.
  const [isDeleting, setIsDeleting] = useState(false);
  const isSaving = add.isPending || update.isPending || deletion.isPending;
  // While this holds, neither the backdrop nor the close button closes the dialog. A running test
  // doesn't count, so the user can leave during one, and then nothing is saved.
  const isBlocked = isSaving || isDeleting;
  const title = t(server ? I18nKey.MCP$EDIT_CUSTOM_TITLE : I18nKey.MCP$ADD_CUSTOM_TITLE);
  const showError = (error: unknown) => displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC));

  // A failed test can arrive as a normal response with ok set to false, not as an error, so it has
  // to be stopped here.
  function save(tested: TestedMcpServer) {
    if (!tested.response.ok) return;
    const options = {
      onSuccess(saved: InstalledMcpServer) {
        // A new server has no former id to report. For an edit from "library" to "books", the
        // caller gets both ids, and only then does the dialog close.
        if (server && saved.id !== server.id) onRenamed?.(server.id, saved.id);
        onClose();
      },
      onError: showError,
    };
    // The id from before the edit says which server to change, as the tested one may already carry
    // a new name.
    if (server) update.mutate({ ...tested, serverId: server.id }, options);
    else add.mutate(tested, options);
  }

  function remove(removed: InstalledMcpServer) {
    deletion.mutate(removed, {
      onSuccess() {
        displaySuccessToast(t(I18nKey.MCP$REMOVE_SUCCESS));
        // Null in place of a new id says that the server is gone.
        onRenamed?.(removed.id, null);
        onClose();
      },
      onError(error) {
        showError(error);
        // Takes the confirmation away so that the form can be used again. After a success this
        // isn't needed, because the dialog closes.
        setIsDeleting(false);
      },
    });
  }

  // Turns the last test result into the message under the form, or into null when there is nothing
  // worth showing.
  function describeTest({ server: tested, response }: TestedMcpServer) {
    // A cloud doesn't start programs, so its answer says nothing.
    if (isCloud && tested.type === "stdio") return null;
    const text = response.ok
      ? t(I18nKey.MCP$TEST_SUCCESS, { count: response.tools.length })
      : makeMcpTestErrorMessage(t, response.error_kind, response.error, tested.type);
    // The type goes along so that the form can drop the message once the user picks another type.
    return { ok: response.ok, text, type: tested.type };
  }

  return (
    <ModalBackdrop aria-label={title} {...(!isBlocked && { onClose })}>
      <ModalBody
        testID="mcp-custom-editor"
        width="md"
        className={cn(
          MODAL_MAX_WIDTH_VIEWPORT,
          "relative max-h-[90dvh] items-stretch gap-4 overflow-y-auto",
        )}
      >
        <h2 className={cn(modalTitleClassName, "pe-8")}>{title}</h2>
        <ModalCloseButton testId="mcp-custom-editor-close" onClose={onClose} disabled={isBlocked} />
        <McpServerForm
          mode={server ? "edit" : "add"}
          {...(server && { server, onDelete: () => setIsDeleting(true) })}
          existingServers={existingServers}
          onCancel={onClose}
          onTest={(described) => test.mutate(described, { onError: showError })}
          // Nobody saves any more once the dialog has gone.
          onSubmit={(described) => test.mutate(described, { onSuccess: save, onError: showError })}
          isActionDisabled={isSaving}
          isTestPending={test.isPending}
          isStdioTestUnavailable={isCloud}
          testMessage={test.data ? describeTest(test.data) : null}
        />
      </ModalBody>
      {server && isDeleting && (
        <ConfirmationModal
          text={`${t(I18nKey.SETTINGS$MCP_CONFIRM_DELETE)} ${t(I18nKey.SETTINGS$SHARED_RESOURCE_DELETE_WARNING)}`}
          confirmText={t(I18nKey.BUTTON$DELETE)}
          isDestructive
          isConfirming={deletion.isPending}
          onConfirm={() => remove(server)}
          onCancel={() => setIsDeleting(false)}
        />
      )}
    </ModalBackdrop>
  );
}
