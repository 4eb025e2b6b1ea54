/*
 * Picks what to show for the result of opening a form: an error with a retry, a loading line, or
 * the panel itself.
 */
import { useTranslation } from "react-i18next";
import { AutomationsErrorState } from "#/components/blocks/automations/automation-notices.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { AutomationSetupPanel } from "./automation-setup-panel.tsx";
import type { OpenedForm } from "./use-opened-form.ts";

type OpenedSetupProps = {
  opened: OpenedForm;
  toolbar: HTMLElement | null;
  onAskAgent: (text: string) => void;
};

/** The form, once it is known what stands in it. */
export function OpenedSetup({ opened, ...panel }: OpenedSetupProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { formId, isDraft, error, retry } = opened;
  // This has to come before the check of the id: `formId` is null after an error too, and the
  // loading line would hide it.
  if (error) {
    const title = getApiErrorMessage(error, t(I18nKey.ERROR$GENERIC));
    return <AutomationsErrorState title={title} onRetry={retry} />;
  }
  if (!formId) {
    return (
      <p role="status" className="text-muted p-6 text-center text-sm">
        {t(isDraft ? I18nKey.AUTOMATION_SETUP$LOADING_DRAFT : I18nKey.HOME$LOADING)}
      </p>
    );
  }
  // The key mounts a new panel for another form, so that local state, such as whether the runs are
  // shown, doesn't carry over.
  return <AutomationSetupPanel key={formId} sessionId={formId} {...panel} />;
}
