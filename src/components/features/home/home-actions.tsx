/*
 * Lets the user choose the workspace or repository, the workspace mode and the plugins for the
 * next conversation. The choices themselves are held by the place object from the parent; here
 * live only which dialog is open and whether something was chosen in it. Buttons open a dialog,
 * its confirmation writes to the place, and the row then shows a selection bar instead of the open
 * button. Once a dialog in which something was chosen has closed, the focus moves to the message
 * box.
 */
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { focusMessageBox } from "#/components/blocks/composer/text-box.ts";
import { PluginPickerButton } from "#/components/blocks/plugins/plugin-picker-button.tsx";
import { OpenWorkspaceButton } from "#/components/blocks/workspaces/open-workspace-button.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationWorkspace } from "#/hooks/conversations/use-conversation-workspace.ts";
import { useWorkspaceOptions } from "#/hooks/workspaces/use-workspace-options.ts";
import { useWorkspacesUnsupportedMessage } from "#/hooks/workspaces/use-workspaces-unsupported-message.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { WorkspaceMode } from "#/types/app-conversation.ts";
import { cn } from "#/utils/cn.ts";
import { HomeSelectionBar } from "./home-selection-bar.tsx";
import {
  OpenRepositoryDialog,
  OpenWorkspaceDialog,
  PluginPickerModal,
  WorkspaceModeSelector,
} from "./later-choices.ts";
import type { StartPlace } from "./use-start-place.ts";

/** Says that every conversation gets a place of its own, whatever folder was chosen before. */
function IsolatedNotice({ place, onClear }: { place: StartPlace; onClear: () => void }) {
  // With a folder chosen, the text says so and a button offers to clear it. Without one there is
  // nothing to clear, so only the text for a new place stands here.
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <p role="status" className="text-muted flex flex-wrap items-center gap-x-2 text-sm">
      {t(
        place.workspace
          ? I18nKey.HOME$ISOLATED_WORKSPACE_NOTICE
          : I18nKey.HOME$ISOLATED_WORKSPACE_NEW,
      )}
      {place.workspace && (
        <button type="button" onClick={onClear} className="text-contrast cursor-pointer underline">
          {t(I18nKey.HOME$CLEAR_HOST_WORKSPACE)}
        </button>
      )}
    </p>
  );
}

/** Under the home page's composer: where the conversation is to work, and what it begins with. */
export function HomeActions({
  place,
  disabled,
  onRepositoryChange,
}: {
  place: StartPlace;
  /**
   * Makes the row of buttons inert, so that it takes neither clicks nor focus, and dims it.
   */
  disabled: boolean;
  /**
   * Called when a repository is confirmed or cleared, even if the same one is picked again.
   * Choosing or clearing a workspace does not call it.
   */
  onRepositoryChange: () => void;
}) {
  // Decides what "place" means: a local backend opens the workspace dialog, a cloud one the
  // repository dialog.
  const { kind } = useActiveBackend().backend;
  const { isolated } = useConversationWorkspace();
  // Null as long as workspaces can be used. Otherwise the text disables the open button and
  // explains why in its tooltip.
  const unsupportedMessage = useWorkspacesUnsupportedMessage();
  // A single value, so that two dialogs can never be open at once.
  const [dialog, setDialog] = useState<"place" | "plugins" | null>(null);
  const { workspace, repository, workspaceMode } = place;
  // Without options no mode selector is shown.
  const { mode, options } = workspaceMode;
  const chooseMode = (chosen: WorkspaceMode) => workspaceMode.choose(chosen);
  const choosePlace = () => setDialog("place");
  const close = () => setDialog(null);
  // Read before the dialog opens, which then has its list at once.
  useWorkspaceOptions();

  /** Whoever has chosen goes on writing. The button would take his first blank for a press. */
  const hasChosen = useRef(false);
  // Runs when a dialog opens or closes. On the first render and after a cancelled dialog the ref
  // is false, so the focus is left alone.
  useEffect(() => {
    // Not before the dialog has given the focus back.
    if (dialog === null && hasChosen.current) focusMessageBox();
    // Also resets on opening, so that a choice made in an earlier dialog does not count for the
    // next one. A ref is enough, since nothing rendered depends on it.
    hasChosen.current = false;
  }, [dialog]);

  function clear(): void {
    // The button goes with the choice.
    focusMessageBox();
    // One press clears one thing, and the workspace goes first. The repository's callback is
    // skipped then, as no repository has changed.
    if (workspace) {
      place.setWorkspace(null);
      return;
    }
    place.clearRepository();
    onRepositoryChange();
  }

  return (
    <div className="flex flex-col gap-2">
      {isolated && <IsolatedNotice place={place} onClear={clear} />}
      <div
        inert={disabled}
        className={cn("flex min-h-7 flex-wrap items-center gap-1", disabled && "opacity-60")}
      >
        {workspace || repository ? (
          <HomeSelectionBar
            workspace={workspace}
            mode={mode}
            modeOptions={options}
            repository={repository}
            onWorkspacePress={choosePlace}
            onModeChange={chooseMode}
            onClear={clear}
          />
        ) : (
          <>
            <OpenWorkspaceButton
              kind={kind}
              onPress={choosePlace}
              disabled={unsupportedMessage !== null}
              disabledTooltip={unsupportedMessage}
            />
            {kind === "local" && options.length > 0 && (
              <WorkspaceModeSelector
                value={mode}
                options={options}
                backendKind={kind}
                onChange={chooseMode}
              />
            )}
          </>
        )}
        <PluginPickerButton count={place.plugins.length} onPress={() => setDialog("plugins")} />
      </div>
      {dialog === "place" && kind === "local" && (
        <OpenWorkspaceDialog
          isOpen
          onClose={close}
          onConfirm={(chosen) => {
            // Has to be set before the dialog closes, because the effect reads it as soon as the
            // dialog state is null again.
            hasChosen.current = true;
            place.setWorkspace(chosen);
          }}
        />
      )}
      {dialog === "place" && kind === "cloud" && (
        <OpenRepositoryDialog
          isOpen
          onClose={close}
          onConfirm={(choice) => {
            hasChosen.current = true;
            // The parent drops what it kept for the former repository before the new one is set.
            onRepositoryChange();
            place.setRepository(choice);
          }}
        />
      )}
      {dialog === "plugins" && (
        <PluginPickerModal
          selection={place.plugins}
          onChange={(plugins) => {
            // Any change of the selection counts as a choice, even one that is undone again before
            // closing.
            hasChosen.current = true;
            place.setPlugins(plugins);
          }}
          onClose={close}
        />
      )}
    </div>
  );
}
