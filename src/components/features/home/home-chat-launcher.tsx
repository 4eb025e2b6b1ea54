/*
 * Puts together what is needed to start a conversation: the composer for the text, the actions for
 * its place, the mode toggle and the opt-in for the GitLab relay. The place feeds both the relay
 * choice and the launch hook, and the relay choice goes into the launch as well. A submitted text
 * first passes the slash command hook and, if it is meant as a message, goes on to the launch,
 * which reports its id to the parent through onLaunch.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { ChatComposer } from "#/components/blocks/composer/chat-composer.tsx";
import { useModelSlashCommand } from "#/components/blocks/composer/slash/use-model-slash-command.ts";
import { HOME_PROMPT_DRAFT_KEY } from "#/components/blocks/composer/use-composer-draft.ts";
import { useChatFileUpload } from "#/components/blocks/composer/use-chat-file-upload.ts";
import { GitlabRelayOptIn } from "#/components/blocks/git/gitlab-relay-opt-in.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";
import { writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import { HomeActions, HomeModeToggle } from "./later-parts.ts";
import { useGitlabRelayChoice } from "./use-gitlab-relay-choice.ts";
import { useHomeLaunch } from "./use-home-launch.ts";
import { useStartPlace } from "./use-start-place.ts";

function HomeHeader() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <header className="flex flex-col gap-2 text-center text-balance">
      <Typography.H1 className="tracking-heading">{t(I18nKey.HOME$WHAT_TO_WORK_ON)}</Typography.H1>
      <p className="text-muted text-sm">{t(I18nKey.HOME$ENGINEERING_TASKS_SUBHEADER)}</p>
    </header>
  );
}

/** Where the user says what the next conversation is about. */
export function HomeChatLauncher({
  isLaunching,
  onLaunch,
}: {
  /** What the box shows is sent. Whatever was added to it would be left behind. */
  isLaunching: boolean;
  onLaunch: (launchId: string) => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // One object shared by the launch and the actions below, so that what the user picks there is
  // what gets submitted.
  const place = useStartPlace();
  const canAutomate = offers(useActiveBackend().backend, "automations");
  const [wantsToAutomate, setWantsToAutomate] = useState(false);
  // Derived, not stored: if the user has switched to automating and then changes to a backend
  // without automations, this turns false at once. The wish is kept and counts again when a
  // backend with automations is back.
  const isAutomating = canAutomate && wantsToAutomate;
  // Bound to the chosen repository. Its forget function goes to the actions below, which call it
  // when the repository is confirmed or cleared.
  const relay = useGitlabRelayChoice(place.repository);
  const { submit, isDisabled, isCreating } = useHomeLaunch({
    place: place.request,
    relay,
    isAutomating,
    onLaunch,
  });
  // Reports true at once, without waiting for the launch. The submit handler below removes the
  // stored draft when this function's result is false, so the value matters.
  const sendText = useModelSlashCommand(null, (text) => {
    submit(text);
    return true;
  });
  // Only pasted files are wired up here.
  const { handleUpload } = useChatFileUpload();
  // Covers both stretches of a start: the creating known to the launch hook, and the launching
  // known to the parent. During either one, and also while automating, the actions and the relay
  // opt-in are locked, since a change would no longer reach the conversation or has no part in it.
  const isBusy = isCreating || isLaunching;
  return (
    <section className="flex w-full flex-col gap-8">
      <HomeHeader />
      {canAutomate && (
        <div className="flex h-6 justify-center">
          <HomeModeToggle isAutomating={isAutomating} onChange={setWantsToAutomate} />
        </div>
      )}
      <div className="flex flex-col gap-2">
        <ChatComposer
          disabled={isDisabled}
          isNewConversationPending={isLaunching}
          placeholder={t(
            isAutomating
              ? I18nKey.HOME$AUTOMATE_PROMPT_PLACEHOLDER
              : I18nKey.SUGGESTIONS$WHAT_TO_BUILD,
          )}
          onSubmit={(text) => {
            // A command is no draft of a message.
            if (!sendText(text)) writeBrowserStorage("sessionStorage", HOME_PROMPT_DRAFT_KEY, null);
          }}
          onFilesPaste={handleUpload}
        />
        <HomeActions
          fallback={<div className="h-7" />}
          place={place}
          disabled={isBusy || isAutomating}
          onRepositoryChange={relay.forget}
        />
        {relay.isShown && (
          <div className="px-1.5">
            <GitlabRelayOptIn
              useRelay={relay.choice !== null}
              allowPush={relay.choice?.access === "read_write"}
              invalid={relay.choice?.blocked === true}
              disabled={isBusy || isAutomating}
              onUseChange={relay.setUse}
              onAllowPushChange={relay.setAllowPush}
            />
          </div>
        )}
      </div>
    </section>
  );
}
