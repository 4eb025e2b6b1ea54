/*
 * Finds skill installs among a conversation's events and offers to open a new conversation in the
 * folder they went to. The hook takes the events from the store, drops the installs that were
 * dismissed, and hands the rest to the banner with a way to dismiss them. From the newest install
 * and the stored metadata the banner works out the folder and the workspace mode, then passes both
 * on with the repository. Dismissals live in a store outside the component, so they outlast a
 * remount but not a page reload.
 */
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { create } from "zustand";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useOpenNewConversation } from "#/hooks/launch/use-open-new-conversation.ts";
import { useIsCreatingConversation } from "#/hooks/use-is-creating-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatList } from "#/i18n/format-list.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { bannerActionClassName, ChatBanner } from "./chat-banner.tsx";
import { findSkillInstalls } from "./find-skill-installs.ts";

/** By the events that tell of the installs. */
const useDismissedInstalls = create<{ eventIds: ReadonlySet<string> }>()(() => ({
  eventIds: new Set(),
}));

function useSkillInstalls(conversationId: string) {
  const isLoaded = useEventStore((store) => store.loadedConversationId === conversationId);
  const events = useEventStore((store) => store.events);
  const dismissed = useDismissedInstalls((store) => store.eventIds);
  // While the store still holds the events of another conversation, the result is empty, or that
  // one's installs would be offered here. The scan of the events is kept until they change.
  const found = useMemo(() => (isLoaded ? findSkillInstalls(events) : []), [isLoaded, events]);
  const installs = found.filter(({ eventId }) => !dismissed.has(eventId));
  // A new set is built because the store tells its readers of a change by identity. Adding to the
  // old set would leave the banner standing.
  const dismissAll = () =>
    useDismissedInstalls.setState({
      eventIds: new Set([...dismissed, ...installs.map(({ eventId }) => eventId)]),
    });
  return { installs, dismissAll };
}

/** Skills load when a conversation starts, so new ones need a new conversation. */
export function SkillInstallRestartBanner({ conversationId }: { conversationId: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const isLocal = useActiveBackend().backend.kind === "local";
  const { installs, dismissAll } = useSkillInstalls(conversationId);
  const { data: record } = useConversationRecord();
  const openNewConversation = useOpenNewConversation();
  const isCreating = useIsCreatingConversation();

  const isContainer =
    getStoredConversationMetadata(conversationId)?.workspace_mode === "docker_container";
  const latest = installs.at(-1);
  // In container mode the folder comes from the conversation's record, and the banner stays hidden
  // until that has loaded. Otherwise it is the folder of the newest install.
  const workingDir = isContainer ? record?.selected_workspace : latest?.workspacePath;
  if (!isLocal || !latest || !workingDir) return null;

  // One new conversation opens one folder, so only installs into the newest one's folder are
  // named. With a in /p, b in /q and c in /p, the message names a and c. Closing the banner
  // dismisses all three.
  const skills = installs
    .filter(({ workspacePath }) => workspacePath === latest.workspacePath)
    .map(({ skillName }) => skillName);
  // The repository is passed on only with both a name and a provider. A branch of null becomes
  // undefined.
  const { selected_repository: name, git_provider: gitProvider, selected_branch } = record ?? {};

  const start = () =>
    openNewConversation({
      workingDir,
      workspaceMode: isContainer ? "docker_container" : "local_repo",
      ...(name &&
        gitProvider && {
          repository: { name, gitProvider, branch: selected_branch ?? undefined },
        }),
      entryPoint: "skill_install_restart_banner",
    });
  return (
    <ChatBanner
      role="status"
      testId="skill-install-banner"
      onClose={dismissAll}
      actions={
        <button
          type="button"
          disabled={isCreating}
          onClick={() => void start()}
          className={bannerActionClassName}
        >
          {t(I18nKey.SKILLS$INSTALL_BANNER_ACTION)}
        </button>
      }
    >
      {t(I18nKey.SKILLS$INSTALL_BANNER_MESSAGE, { skills: formatList(skills) })}
      {/* Whatever a command prints can name the folder: the user sees where the agent would work. */}
      <bdi dir="ltr" className="text-muted block font-mono text-xs break-all">
        {workingDir}
      </bdi>
    </ChatBanner>
  );
}
