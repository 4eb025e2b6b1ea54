/*
 * Lets the user pick a workspace folder and passes it to onConfirm when the form is submitted. The
 * choice is held as a path in state and in session storage, and the workspace itself is looked up
 * in the current options at each render. Loading, scan errors and lack of support decide what is
 * disabled and which status text shows. The dialogs for adding and managing folders sit beside the
 * form, and a newly added path goes through the same select function as a choice in the dropdown.
 */
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useUserProviders } from "#/hooks/settings/use-user-providers.ts";
import { useWorkspaceOptions } from "#/hooks/workspaces/use-workspace-options.ts";
import { useWorkspacesUnsupportedMessage } from "#/hooks/workspaces/use-workspaces-unsupported-message.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Workspace } from "#/types/workspace.ts";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import { type WorkspaceDialogName, WorkspaceDialogs } from "./workspace-dialogs.tsx";
import { WorkspaceDropdown } from "./workspace-dropdown.tsx";

/** Kept in the tab: another one may be about other work. */
const SELECTED_WORKSPACE_PATH_KEY = "vq:home-selected-workspace-path";

export function WorkspaceLaunchForm({ onConfirm }: { onConfirm: (workspace: Workspace) => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { isLoadingSettings } = useUserProviders();
  const { workspaces, parents, isLoading, isError } = useWorkspaceOptions();
  const unsupportedMessage = useWorkspacesUnsupportedMessage();
  const [dialog, setDialog] = useState<WorkspaceDialogName | null>(null);
  // The function form reads the storage only on the first render; after that the state leads and
  // the storage follows.
  const [selectedPath, setSelectedPath] = useState(() =>
    readBrowserStorage("sessionStorage", SELECTED_WORKSPACE_PATH_KEY),
  );
  // A path that isn't among the options gives null here but stays in the state, so it becomes
  // selected as soon as the options contain it.
  const selected = workspaces.find(({ path }) => path === selectedPath) ?? null;

  // State and storage are written together here, so a choice survives a reload of the tab; null
  // clears both.
  function select(path: string | null) {
    setSelectedPath(path);
    writeBrowserStorage("sessionStorage", SELECTED_WORKSPACE_PATH_KEY, path);
  }

  // While a folder can't be looked for, nobody knows that it is gone.
  const isGone =
    selectedPath !== null && !selected && !isLoading && !isError && !unsupportedMessage;
  // Only the stored copy is cleared. The state keeps the path, so the folder is chosen again if it
  // comes back while the form is mounted.
  useEffect(() => {
    if (isGone) writeBrowserStorage("sessionStorage", SELECTED_WORKSPACE_PATH_KEY, null);
  }, [isGone]);

  // Loading blocks the dropdown only while there is nothing to list; with some workspaces known it
  // stays usable during a further scan.
  const isWaiting = isLoadingSettings || (isLoading && workspaces.length === 0);
  const isDisabled = unsupportedMessage !== null || isWaiting;

  function describeState(): string | null {
    // The order matters: lack of support hides the other states, and a running scan hides an
    // error. Loading is mentioned only when there are parent folders.
    if (unsupportedMessage) return unsupportedMessage;
    if (isLoading && parents.length > 0) return t(I18nKey.HOME$LOADING);
    return isError ? t(I18nKey.HOME$WORKSPACE_SCAN_ERROR) : null;
  }
  const state = describeState();

  return (
    <>
      {/* Enter in the field of a chosen folder confirms it. */}
      <form
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and reload the page.
          event.preventDefault();
          // A remembered path alone is not enough; the workspace has to be in the current options.
          if (selected) onConfirm(selected);
        }}
        className="flex flex-col gap-3"
      >
        <WorkspaceDropdown
          workspaces={workspaces}
          parents={parents}
          value={selected}
          disabled={isDisabled}
          disabledTooltip={unsupportedMessage}
          {...(isDisabled && {
            placeholder: t(
              unsupportedMessage
                ? I18nKey.HOME$WORKSPACES_UNSUPPORTED_PLACEHOLDER
                : I18nKey.HOME$LOADING,
            ),
          })}
          isManageShown={workspaces.length + parents.length > 0}
          onChange={(workspace) => select(workspace?.path ?? null)}
          onAdd={() => setDialog("add")}
          onManage={() => setDialog("manage")}
        />
        {state && (
          <p role="status" className="text-muted text-xs">
            {state}
          </p>
        )}
        <BrandButton
          type="submit"
          variant="primary"
          className="w-full"
          isDisabled={!selected || unsupportedMessage !== null || isLoadingSettings}
        >
          {t(I18nKey.BUTTON$CONFIRM)}
        </BrandButton>
      </form>
      <WorkspaceDialogs name={dialog} onClose={() => setDialog(null)} onAdded={select} />
    </>
  );
}
