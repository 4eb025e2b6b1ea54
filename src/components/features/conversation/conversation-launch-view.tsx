/*
 * Shows a conversation that is still being started, under the id of its launch instead of a
 * conversation's. The launch is read from a store; once it has a targetId, the page is replaced by
 * that of the real conversation. If the start is to be edited, the user goes back to the home
 * page, and the message and attachments are put into the composer there. A launch that isn't
 * found, or belongs to another backend or organization, gets a short notice with a way back.
 */
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { ConversationStartupProgress } from "#/components/features/chat/list/conversation-startup-progress.tsx";
import { ChatMessage } from "#/components/features/chat/messages/chat-message.tsx";
import { markUploadedAsFile } from "#/components/features/chat/restore-message.ts";
import { InteractiveChatBox } from "#/components/features/composer/interactive-chat-box.tsx";
import { BrandButton } from "#/components/features/settings/brand-button.tsx";
import { useNavigation } from "#/context/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  type ConversationLaunch,
  useConversationLaunchStore,
} from "#/stores/conversation-launch-store.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";

/** The start as this tab knows it, if it belongs to where the user is now. */
function useLaunch(launchId: string): ConversationLaunch | undefined {
  const { backend, orgId } = useActiveBackend();
  // Selects a single launch, so changes to others don't render this view again. An unknown id
  // gives undefined.
  const launch = useConversationLaunchStore(({ launches }) => launches[launchId]);
  // Both must match: after a switch of backend or organization, the launch is treated as unknown
  // although it is still in the store.
  return launch?.backendId === backend.id && launch.orgId === orgId ? launch : undefined;
}

/**
 * What is left to show when there is no launch for the id, with a button to the list of
 * conversations.
 */
function UnknownLaunch() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  return (
    <div className="flex h-full flex-col items-center justify-center gap-4 p-6 text-center">
      <p role="status" className="text-muted max-w-md text-sm">
        {t(I18nKey.CONVERSATION$START_NOT_IN_TAB)}
      </p>
      <BrandButton
        type="button"
        variant="secondary"
        onClick={() => void navigate("/conversations")}
      >
        {t(I18nKey.COMMON$BACK)}
      </BrandButton>
    </div>
  );
}

/** Gives the home page's composer back what the start was made of. */
function takeBack({ id, message, attachments }: ConversationLaunch): void {
  // Read through getState since this runs from a timer, outside rendering, where hooks can't be
  // used.
  const store = useConversationStore.getState();
  store.setMessageToSend(message, "home");
  if (attachments) {
    store.addImages(attachments.images);
    store.addFiles(attachments.files);
    markUploadedAsFile(attachments.imagesMarkedUploadAsFile);
  }
  // Comes last, when everything has been handed over. From then on the launch's own address leads
  // to the notice for unknown launches.
  useConversationLaunchStore.getState().remove(id);
}

/** A start that the backend hasn't answered yet: the user's message, and how it goes. */
export function ConversationLaunchView() {
  // On this page the id in the route is that of the launch, not yet of a conversation.
  const { conversationId: launchId } = useConversationId();
  const launch = useLaunch(launchId);
  const { navigate, currentPath } = useNavigation();
  const targetId = launch?.targetId;

  useEffect(() => {
    // The path is checked so that a user who has already gone elsewhere isn't pulled along when
    // the answer arrives.
    if (targetId && currentPath === `/conversations/${launchId}`) {
      // Replaces the history entry: with launch "a" and target "b", Back from /conversations/b
      // skips /conversations/a, which would only redirect forward again.
      void navigate(`/conversations/${targetId}`, { replace: true });
    }
  }, [targetId, currentPath, launchId, navigate]);

  // Has to stay below the hooks, which must run in the same order on every render.
  if (!launch) return <UnknownLaunch />;
  return (
    <div className="flex h-full flex-col">
      <div className="min-h-0 flex-1 overflow-y-auto">
        <div className="mx-auto flex w-full max-w-3xl flex-col gap-4 px-4 py-6">
          <ChatMessage type="user" message={launch.message}>
            {launch.files.length > 0 && (
              <ul className="text-muted text-xs">
                {launch.files.map(({ name }) => (
                  <li key={name}>{name}</li>
                ))}
              </ul>
            )}
          </ChatMessage>
          <ConversationStartupProgress
            error={launch.error}
            onEdit={() => {
              // Leaves first and restores afterwards. The timer still has the launch it was given,
              // even if this view is gone by then.
              void navigate("/conversations");
              // The composer of this page empties the attachments when it goes.
              setTimeout(() => takeBack(launch));
            }}
          />
        </div>
      </div>
      <div className="mx-auto w-full max-w-3xl px-4 pb-3">
        <InteractiveChatBox onSubmit={() => {}} disabled persistDraft={false} />
      </div>
    </div>
  );
}
