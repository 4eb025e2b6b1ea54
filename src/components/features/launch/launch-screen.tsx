/*
 * Reads the launch link and decides which screen answers it: an error, an automation to install, a
 * question about plugins or one about a message. Both questions lead to the same start function,
 * which creates the conversation and then goes to it. A failed creation replaces the question with
 * the error screen, whose second try reloads the page and so begins with fresh state.
 */
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useCreateConversation } from "#/hooks/launch/use-create-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { hasAutomationInterface } from "#/manifests/automation-interface.ts";
import type { LaunchPlugin } from "#/types/app-conversation.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { AutomationLaunch } from "./automation-launch.tsx";
import { LaunchErrorScreen } from "./launch-error-screen.tsx";
import { MessageLaunchModal } from "./message-launch-modal.tsx";
import { parseLaunchLink } from "./parse-launch-link.ts";
import { PluginLaunchModal } from "./plugin-launch-modal.tsx";

/** Anyone can write a link, so nothing happens before the user has seen and allowed what it asks for. */
export function LaunchScreen({ search }: { search: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const { backend } = useActiveBackend();
  // Its failure is what this screen then shows.
  const create = useCreateConversation({ disableToast: true });
  // The mutation tells a moment late that it is pending: a second click would start another one.
  const [isStarted, setIsStarted] = useState(false);
  const link = useMemo(() => parseLaunchLink(search), [search]);
  const goHome = () => void navigate("/conversations");

  // The parser returns either the name of an error or an object, so this check also narrows the
  // type for what follows. It must stay below the hooks, which React needs in the same order at
  // every render.
  if (typeof link === "string") return <LaunchErrorScreen errorType={link} onGoHome={goHome} />;
  if (create.isError) {
    return (
      <LaunchErrorScreen
        errorType="creation_failed"
        detail={getRequestErrorMessage(create.error, t(I18nKey.LAUNCH$ERROR_CREATION_UNKNOWN))}
        onGoHome={goHome}
        onTryAgain={() => window.location.reload()}
      />
    );
  }

  const { message } = link;
  const [onlyPlugin, ...otherPlugins] = link.plugins;
  const wantsAutomation = new URLSearchParams(search).get("mode") === "automation";
  // An automation holds exactly one plugin. With two of them, or with a message alone, the mode is
  // ignored and the link starts an ordinary conversation.
  if (wantsAutomation && hasAutomationInterface() && onlyPlugin && otherPlugins.length === 0) {
    return <AutomationLaunch plugin={onlyPlugin} message={message} onClose={goHome} />;
  }
  function start(plugins?: LaunchPlugin[]): void {
    // Never set back here, since success leaves the screen and failure shows the error instead.
    setIsStarted(true);
    create.mutate(
      { plugins, query: message || undefined, entryPoint: "launch_deeplink" },
      {
        onSuccess: ({ conversation_id: id }) =>
          // Back must not lead to the question again.
          void navigate(`/conversations/${encodePathSegment(id)}`, { replace: true }),
      },
    );
  }
  // The modal also hands over a trigger, which is null without an installation, so only the
  // plugins are passed on.
  return link.plugins.length > 0 ? (
    <PluginLaunchModal
      plugins={link.plugins}
      message={message}
      areParametersSupported={backend.kind !== "local"}
      isBusy={isStarted}
      onStart={(plugins) => start(plugins)}
      onClose={goHome}
    />
  ) : (
    <MessageLaunchModal
      message={message}
      isBusy={isStarted}
      onStart={() => start()}
      onClose={goHome}
    />
  );
}
