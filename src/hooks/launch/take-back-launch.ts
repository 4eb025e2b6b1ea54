import { takeBackFirstMessage } from "#/hooks/sending/take-back-first-message.ts";
import { automationDraftPath, automationEditPath } from "#/manifests/automation-routes.ts";
import type { ConversationLaunch } from "#/stores/conversation-launch-store.ts";
import { useEditedLaunchStore } from "#/stores/edited-launch-store.ts";
import { useGitlabRelayIntentStore } from "#/stores/gitlab-relay-intent-store.ts";

/** Gives back all that a failed start was made of. Returns the page on which it can be edited. */
export async function takeBackLaunch(launch: ConversationLaunch): Promise<string> {
  takeBackFirstMessage(launch.id);
  if (launch.automationSetupDraft) {
    const { addPageForm } = await import("#/stores/automation-form-sessions.ts");
    addPageForm(launch.automationSetupDraft);
    // The page takes only the form of what its address names.
    const { editingAutomationId, serverDraftId } = launch.automationSetupDraft;
    if (editingAutomationId) return automationEditPath(editingAutomationId);
    return serverDraftId ? automationDraftPath(serverDraftId) : "/automations/setup";
  }
  useEditedLaunchStore.setState({ launch });
  if (launch.gitlabRelay) useGitlabRelayIntentStore.getState().handOff(launch.gitlabRelay);
  return "/conversations";
}
