import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { displayRequestErrorToast, showErrorToast } from "#/utils/toasts.tsx";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import type { ProjectStart } from "./begin-project.ts";

/** Says what is missing of a project that is there already, and else that there is none. */
export function displayProjectStartError(
  error: unknown,
  start: ProjectStart,
  noProject: I18nKey,
): void {
  const step = start.getMissingStep();
  if (step === "project" || !step) return displayRequestErrorToast(error, i18n.t(noProject));
  const words = i18n.t(
    step === "message"
      ? I18nKey.CHAT_INTERFACE$FAILED_TO_SEND_MESSAGE
      : I18nKey.PROJECTS$UPDATE_FAILED,
  );
  const reason = getRequestErrorMessage(error, "");
  showErrorToast(reason ? `${words} (${reason})` : words);
}
