/*
 * Shows the runtime section of the conversation settings, fitted to whether the server can run
 * Docker. Two facts steer it: whether Docker is missing, and whether it is the stored default. The
 * first hides fields, while both together decide between removing the Docker choice and warning
 * about it.
 */
import { useTranslation } from "react-i18next";
import { SdkSectionPage } from "#/components/blocks/settings-form/sdk-section-page.tsx";
import { useConversationWorkspace } from "#/hooks/conversations/use-conversation-workspace.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { statusToneBannerClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";

/**
 * Fields that are left out when Docker can't be selected.
 */
const DOCKER_ONLY_RUNTIME_KEYS = new Set([
  "container_memory",
  "container_cpus",
  "container_browser",
]);

export function RuntimeSettingsScreen() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { dockerSelectable, serverInfoLoading } = useConversationWorkspace();
  const { data: settings } = useSettings();
  // False while the server info is still loading, so nothing is hidden and no warning flashes up
  // before the answer is there.
  const isDockerMissing = !serverInfoLoading && !dockerSelectable;
  // What is stored stays visible, also when it doesn't work here.
  const isDockerStored = settings?.conversation_settings.default_runtime === "docker";
  // Say Docker is missing. With "docker" stored, the three container fields go, the choice stays
  // and the banner appears. With another runtime stored, the fields and the choice both go and
  // there is no banner. If Docker is available, both exclusions are undefined and the section is
  // shown whole.
  return (
    <SdkSectionPage
      testId="runtime-settings-screen"
      settingsSources={[
        {
          settingsSource: "conversation_settings",
          sectionKeys: ["runtime"],
          excludeKeys: isDockerMissing ? DOCKER_ONLY_RUNTIME_KEYS : undefined,
          excludeChoices:
            isDockerMissing && !isDockerStored ? { default_runtime: ["docker"] } : undefined,
        },
      ]}
      header={() =>
        isDockerMissing &&
        isDockerStored && (
          <p
            data-testid="runtime-docker-unavailable"
            className={cn(statusToneBannerClassName.warning, "rounded-md p-3 text-sm")}
          >
            {t(I18nKey.SETTINGS$RUNTIME_DOCKER_UNAVAILABLE)}
          </p>
        )
      }
    />
  );
}
