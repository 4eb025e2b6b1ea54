/*
 * Asks the user to confirm an automation's plugin, installs it and leads to the automation's page.
 * The install mutation decides what is shown: the modal until there is an answer, an error screen
 * when it fails, or a notice when the automation was there already. A newly created one is opened
 * straight away. The preflight's result feeds both the modal and the install request.
 */
import { CircleCheck } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { MessageScreen } from "#/components/shared/message-screen.tsx";
import { useInstallPluginAutomation } from "#/hooks/automations/automation-changes.ts";
import { usePluginPreflight } from "#/hooks/automations/use-plugin-preflight.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { automationDetailPath } from "#/manifests/automation-routes.ts";
import type { LaunchPlugin } from "#/types/app-conversation.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { buildInstallRequest } from "./build-install-request.ts";
import { LaunchErrorScreen } from "./launch-error-screen.tsx";
import { PluginLaunchModal } from "./plugin-launch-modal.tsx";

/**
 * `onClose` serves the modal as well as the buttons that lead home from the other two screens.
 */
type AutomationLaunchProps = { plugin: LaunchPlugin; message: string; onClose: () => void };

/** Installs the automation that a link asks for. */
export function AutomationLaunch({ plugin, message, onClose }: AutomationLaunchProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  // Null stands for a preflight that hasn't answered or has failed; `isPending` lets the modal
  // tell the two apart.
  const { data: preflight = null, isPending } = usePluginPreflight(plugin);
  const install = useInstallPluginAutomation();
  // The mutation tells a moment late that it is pending: a second click would install it again.
  const [isStarted, setIsStarted] = useState(false);
  // Back must not lead to the question again.
  const open = (id: string) => void navigate(automationDetailPath(id), { replace: true });

  if (install.isError) {
    return (
      <LaunchErrorScreen
        errorType="install_failed"
        detail={getRequestErrorMessage(install.error, "")}
        onGoHome={onClose}
        onTryAgain={() => window.location.reload()}
      />
    );
  }
  // Compared with false, because `data` is undefined before the answer and the modal must stay
  // then. With `created` true it stays as well, busy, until the navigation replaces it.
  if (install.data?.created === false) {
    const { id } = install.data.automation;
    return (
      <MessageScreen
        testId="launch-already-installed"
        icon={CircleCheck}
        title={t(I18nKey.LAUNCH$ALREADY_INSTALLED_TITLE)}
        message={<span role="status">{t(I18nKey.LAUNCH$ALREADY_INSTALLED_BODY)}</span>}
      >
        <BrandButton type="button" variant="secondary" onClick={onClose}>
          {t(I18nKey.LAUNCH$GO_HOME)}
        </BrandButton>
        <BrandButton type="button" variant="primary" onClick={() => open(id)}>
          {t(I18nKey.LAUNCH$OPEN_TO_EDIT)}
        </BrandButton>
      </MessageScreen>
    );
  }
  return (
    <PluginLaunchModal
      plugins={[plugin]}
      message={message}
      areParametersSupported
      installation={{ preflight, isLoading: isPending }}
      isBusy={isStarted}
      onStart={([chosen = plugin], trigger) => {
        // Nothing sets this back: each answer leads away from the modal, and trying again after a
        // failure reloads the page.
        setIsStarted(true);
        // The modal hands over a list, of which only the first plugin counts; an empty list falls
        // back to the link's plugin. Callbacks given to `mutate` don't run once the component is
        // unmounted, so a user who has left isn't pulled to the automation's page.
        install.mutate(buildInstallRequest(chosen, preflight, trigger), {
          onSuccess: ({ automation, created }) => created && open(automation.id),
        });
      }}
      onClose={onClose}
    />
  );
}
