/*
 * Lets the user pick an agent from radio buttons and, on submit, writes the choice to the settings
 * if it belongs there, then moves on. The choice itself lives in the parent, which passes it in
 * and hears of changes through a callback. A failed save keeps the user on this step; a successful
 * or unneeded one leads to the next. The options depend on the kind of the active backend, and a
 * choice that they lack is set back to the default.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import type { AgentSettings } from "@velquin/agent-server-client";
import { Check } from "lucide-react";
import { type FormEvent, useEffect, useId } from "react";
import { useTranslation } from "react-i18next";
import { connect } from "#/api/connect.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { AgentBrandIcon } from "#/components/shared/agent-brand-icon.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { SETTINGS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { buildAcpAgentSettingsDiff } from "#/utils/acp/agent-settings-diff.ts";
import { displayRequestErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";
import { getAgentOptionIcon, getAgentOptions } from "./agent-options.ts";
import { OnboardingStep } from "./onboarding-step.tsx";

/**
 * The box has a fixed width, so the labels line up although the icons differ in size: 16 for
 * "velquin", 18 for the others.
 */
function AgentOptionIcon({ id }: { id: string }) {
  const kind = getAgentOptionIcon(id);
  return (
    // The product's logo is wider than the marks of the others.
    <span className="flex w-6 shrink-0 justify-center">
      <AgentBrandIcon
        kind={kind}
        size={kind === "velquin" ? 16 : 18}
        data-testid={`onboarding-agent-icon-${kind}`}
      />
    </span>
  );
}

/**
 * Unlike a form, it takes nothing from the settings that are there: so it can also save when those
 * could not be read at first.
 */
function useSaveAgent() {
  const queryClient = useQueryClient();
  const active = useActiveBackend();
  // The caller reports a failure with a toast of its own, hence the flag in the meta data.
  return useMutation({
    mutationFn: (agent_settings_diff: AgentSettings) =>
      connect(active, SettingsService).saveSettings({ agent_settings_diff }),
    // The promise is returned so that the mutation waits for it: the step stays in its saving
    // state until the active settings queries have been fetched again, and the next step doesn't
    // open on the old ones.
    onSuccess: () => queryClient.invalidateQueries({ queryKey: SETTINGS_QUERY_KEYS.personal() }),
    meta: { disableToast: true },
  });
}

type ChooseAgentStepProps = {
  selectedAgentId: string;
  /**
   * Should keep its identity between renderings, as the state setter of the parent does: an effect
   * of the step depends on it.
   */
  onSelect: (id: string) => void;
  /**
   * Left out when no step comes before this one. The back button is then not rendered, and the
   * automatic margin keeps the next button on the right.
   */
  onBack?: (() => void) | undefined;
  onNext: () => void;
};

export function ChooseAgentStep({
  selectedAgentId,
  onSelect,
  onBack,
  onNext,
}: ChooseAgentStepProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Links the submit button to the form, since the button is rendered in the footer outside of it.
  // It also serves as the name that makes the radio buttons one group.
  const formId = useId();
  const { backend } = useActiveBackend();
  const { mutateAsync: saveAgent, isPending: isSaving } = useSaveAgent();
  const options = getAgentOptions(backend.kind);

  // A cloud doesn't have all agents that a machine of the user's own can run.
  const isOffered = options.some(({ id }) => id === selectedAgentId);
  // The backend can change while the dialog is open. If an agent was picked from one list and the
  // new list lacks it, no radio button would be checked and a submit would still save the old id.
  useEffect(() => {
    if (!isOffered) onSelect("velquin");
  }, [isOffered, onSelect]);

  async function save(): Promise<void> {
    // An agent server takes an external agent from its profile, which the next step makes.
    const isInSettings = backend.kind === "cloud" || selectedAgentId === "velquin";
    // Null means that there is nothing to write. With an external agent on a local backend, for
    // example, no request is sent and no toast appears, and the user goes straight on.
    const agent_settings_diff = isInSettings ? buildAcpAgentSettingsDiff(selectedAgentId) : null;
    if (agent_settings_diff) {
      try {
        await saveAgent(agent_settings_diff);
      } catch (error) {
        displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC));
        // Leaves before the call of onNext, so the user stays here with the choice intact and can
        // submit again.
        return;
      }
      displaySuccessToast(t(I18nKey.SETTINGS$SAVED));
    }
    onNext();
  }

  function handleSubmit(event: FormEvent) {
    event.preventDefault();
    // Ignores a submit while a save is running. The promise can be dropped because save() catches
    // a failed request itself.
    if (!isSaving) void save();
  }

  return (
    <OnboardingStep
      testId="onboarding-step-choose-agent"
      title={t(I18nKey.ONBOARDING$AGENT_TITLE)}
      subtitle={t(I18nKey.ONBOARDING$AGENT_SUBTITLE)}
      actions={
        <>
          {onBack && (
            <BrandButton
              testId="onboarding-agent-back"
              type="button"
              variant="secondary"
              isDisabled={isSaving}
              onClick={onBack}
            >
              {t(I18nKey.ONBOARDING$BACK)}
            </BrandButton>
          )}
          <BrandButton
            testId="onboarding-agent-next"
            type="submit"
            form={formId}
            variant="primary"
            isDisabled={isSaving}
            className="ms-auto"
          >
            {t(isSaving ? I18nKey.SETTINGS$SAVING : I18nKey.ONBOARDING$NEXT)}
          </BrandButton>
        </>
      }
    >
      <form id={formId} onSubmit={handleSubmit}>
        <div
          role="radiogroup"
          aria-label={t(I18nKey.ONBOARDING$AGENT_TITLE)}
          className="flex flex-col gap-2"
        >
          {options.map(({ id, label, descriptionKey }) => (
            <label
              key={id}
              data-testid={`onboarding-agent-option-${id}`}
              data-selected={id === selectedAgentId}
              className="border-border has-checked:border-contrast has-checked:bg-surface-raised hover:bg-interactive-hover-low has-focus-visible:outline-focus relative flex cursor-pointer items-center gap-3 rounded-lg border p-3 has-focus-visible:outline-2"
            >
              <input
                type="radio"
                name={formId}
                value={id}
                checked={id === selectedAgentId}
                onChange={() => onSelect(id)}
                className="peer absolute opacity-0"
              />
              <AgentOptionIcon id={id} />
              <span className="flex min-w-0 flex-1 flex-col">
                <span className="text-sm font-medium">{label}</span>
                {descriptionKey && <span className="text-muted text-xs">{t(descriptionKey)}</span>}
              </span>
              <Check aria-hidden className="size-4 shrink-0 opacity-0 peer-checked:opacity-100" />
            </label>
          ))}
        </div>
      </form>
    </OnboardingStep>
  );
}
