import { takeBackFirstMessage } from "#/hooks/sending/take-back-first-message.ts";
import type { ConversationLaunch } from "#/stores/conversation-launch-store.ts";
import { useEditedLaunchStore } from "#/stores/edited-launch-store.ts";
import { useGitlabRelayIntentStore } from "#/stores/gitlab-relay-intent-store.ts";

/** Gives the home page all that a failed start was made of, to be edited there. */
export function takeBackLaunch(launch: ConversationLaunch): void {
  takeBackFirstMessage(launch.id);
  useEditedLaunchStore.setState({ launch });
  if (launch.gitlabRelay) useGitlabRelayIntentStore.getState().handOff(launch.gitlabRelay);
}
