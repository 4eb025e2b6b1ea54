/*
 * Shows a conversation that has been asked for but isn't ready, and moves on to the real one as
 * soon as its id is known. The id in the route picks a launch from the launch store; one that is
 * missing there, or belongs to another backend or org, leads to a notice with a way back. Until a
 * target id arrives, the page shows the pending messages, the progress and a disabled composer. If
 * the launch carries an error, the progress gets handlers to edit or retry it, and both work on
 * the launch in the store.
 */
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { CompactAgentStatusContext } from "#/components/blocks/agent-status/compact-agent-status-context.ts";
import { ConversationStartupProgress } from "./list/conversation-startup-progress.tsx";
import { InteractiveChatBox } from "#/components/blocks/composer/interactive-chat-box.tsx";
import { useStartLaunch } from "#/components/blocks/launch/use-start-launch.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { takeBackLaunch } from "#/hooks/launch/take-back-launch.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  type ConversationLaunch,
  useConversationLaunchStore,
} from "#/stores/conversation-launch-store.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { GitControlBarRoom } from "./git-control-bar/git-control-bar-room.tsx";
import { PendingMessages } from "./pending-messages.tsx";

/** The start as this tab knows it, if it belongs to where the user is now. */
function useLaunch(launchId: string): ConversationLaunch | undefined {
  const { backend, orgId } = useActiveBackend();
  const launch = useConversationLaunchStore(({ launches }) => launches[launchId]);
  return launch?.backendId === backend.id && launch.orgId === orgId ? launch : undefined;
}

function UnknownLaunch() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  return (
    <div className="flex h-full flex-col items-center justify-center gap-4 p-6 text-center">
      <p role="status" className="text-muted max-w-md text-sm text-balance">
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

/** What the user can do about a start that has failed. */
function useSecondChance(launch: ConversationLaunch) {
  const { id } = launch;
  const { navigate } = useNavigation();
  const start = useStartLaunch();
  // A ref rather than state: only the cleanup below reads it, and setting it needs no new render.
  const isEdited = useRef(false);
  // The effect does nothing on mount. Its cleanup runs when the page goes away or turns to another
  // id, so an edited launch stays in the store until then, and one that wasn't edited is left
  // there.
  useEffect(
    () => () => {
      // Not before: this page would say that it doesn't know the start.
      if (isEdited.current) useConversationLaunchStore.getState().remove(id);
    },
    [id],
  );
  return {
    onEdit() {
      isEdited.current = true;
      void takeBackLaunch(launch).then(navigate);
    },
    // The store is read at the moment of the click, because `launch` comes from the last render
    // and may still carry an error that the store no longer holds.
    onRetry() {
      // Not a second time for a second click.
      if (useConversationLaunchStore.getState().launches[id]?.error) void start(id);
    },
  };
}

/** Looks like the conversation that takes its place. */
function Launch({ launch }: { launch: ConversationLaunch }) {
  const secondChance = useSecondChance(launch);
  return (
    <div className="flex h-full flex-col">
      <div className="min-h-0 flex-1 [scrollbar-gutter:stable_both-edges] overflow-y-auto">
        <div className="mx-auto flex w-full max-w-3xl flex-col px-4 pt-4 pb-6">
          <PendingMessages showPendingStatus={false} />
          <ConversationStartupProgress error={launch.error} {...secondChance} />
        </div>
      </div>
      <div className="mx-auto flex w-full max-w-3xl flex-col gap-2 px-4 pb-3">
        <CompactAgentStatusContext value={true}>
          <InteractiveChatBox onSubmit={() => {}} disabled persistDraft={false} />
        </CompactAgentStatusContext>
        <GitControlBarRoom hasFolder={Boolean(launch.request.workingDir)} />
      </div>
    </div>
  );
}

/** A start that the backend hasn't answered yet: the user's message, and how it goes. */
export function ConversationLaunchView() {
  const { conversationId: launchId } = useConversationId();
  const launch = useLaunch(launchId);
  const { navigate, currentPath } = useNavigation();
  const targetId = launch?.targetId;
  // The home page shows this before the router has got here.
  const isArrived = currentPath === `/conversations/${launchId}`;

  // Moves only when the target is known and the router is at this launch. With launch "a1" and
  // target "b2", /conversations/a1 becomes /conversations/b2. Replacing the history entry matters:
  // otherwise Back would return to the launch's address, and this effect would send the user
  // forward again.
  useEffect(() => {
    if (!targetId || !isArrived) return;
    void navigate(`/conversations/${encodePathSegment(targetId)}`, { replace: true });
  }, [targetId, isArrived, navigate]);

  return launch ? <Launch launch={launch} /> : <UnknownLaunch />;
}
