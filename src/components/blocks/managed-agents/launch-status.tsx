import { useTranslation } from "react-i18next";
import type { DravLauncher } from "#/hooks/drav/use-launch-drav-session.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { STAGE_LABEL_KEY } from "./use-session-meta.ts";

/** What is being created, launched or connected, in words; null while nothing is. */
export function useLaunchProgress(launcher: DravLauncher): string | null {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { connecting, launchingConfigId, isCreatingAgent } = launcher;
  if (isCreatingAgent) return t(I18nKey.DO_AGENTS$CREATING_AGENT);
  if (launchingConfigId !== null) return t(I18nKey.BACKEND$DIGITALOCEAN_CREATING_SESSION);
  return connecting && t(STAGE_LABEL_KEY[connecting.stage]);
}

/** Tells screen readers what the rows show. Stays on the page, since they miss what comes with its text. */
export function LaunchStatus({ launcher }: { launcher: DravLauncher }) {
  return (
    <p role="status" className="sr-only">
      {useLaunchProgress(launcher)}
    </p>
  );
}
