/*
 * Collects what an external agent signs in with, saves it and sets up an agent profile. The kind
 * of the backend and the agent's sign-in status decide whether credentials are required; one
 * derived flag then governs both the next button and the submit. Going on has a fixed order:
 * credentials, profile, next step. If the credentials are not saved, the other two don't happen.
 */
import { type FormEvent, useId, useState } from "react";
import { useTranslation } from "react-i18next";
import type { BackendKind } from "#/api/backend-registry/backend.ts";
import { AcpCredentialFields } from "#/components/blocks/acp/acp-credential-fields.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAcpAuthStatus } from "#/hooks/acp/use-acp-auth-status.ts";
import { useAcpCredentialForm } from "#/hooks/acp/use-acp-credential-form.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AcpAuthStatus } from "#/utils/acp/auth-status.ts";
import { getAcpPreferredDefaultModel, getAcpProviderDisplayName } from "#/utils/acp/providers.ts";
import { OnboardingStep } from "./onboarding-step.tsx";
import { useApplyOnboardingAgentProfile } from "./use-apply-onboarding-agent-profile.ts";

/** An agent that can't be asked may well be signed in, but never in a cloud. */
function backendRequiresAcpCredentials(kind: BackendKind, status: AcpAuthStatus): boolean {
  // A status that is neither of the two named here makes the difference: it requires credentials
  // in a cloud and leaves them optional elsewhere.
  return kind === "cloud" ? status !== "authenticated" : status === "unauthenticated";
}

type SetupAcpSecretsStepProps = {
  /**
   * Also stands in for the name in the texts when the provider has no display name.
   */
  providerKey: string;
  /** The user is at this step. Asking an agent for its sign-in takes a while. */
  isActive: boolean;
  onBack: () => void;
  onNext: () => void;
};

/** Where an external agent gets what it signs in with. */
export function SetupAcpSecretsStep({
  providerKey,
  isActive,
  onBack,
  onNext,
}: SetupAcpSecretsStepProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const formId = useId();
  const { backend } = useActiveBackend();
  const { status, isChecking } = useAcpAuthStatus(providerKey, { enabled: isActive });
  const form = useAcpCredentialForm(providerKey);
  const applyAgentProfile = useApplyOnboardingAgentProfile();
  // Covers the saving of the credentials and of the profile as one stretch, so the buttons don't
  // come back between the two.
  const [isSaving, setIsSaving] = useState(false);

  const provider = getAcpProviderDisplayName(providerKey) ?? providerKey;
  const isSignedIn = status === "authenticated";
  const isRequired = backendRequiresAcpCredentials(backend.kind, status);
  // An existing sign-in is enough, and so is a value in one of the secret fields. A value in a
  // field that isn't secret doesn't count.
  const isGiven =
    isSignedIn || form.fields.some(({ name, secret }) => secret && form.hasValueFor(name));
  const isBlocked = isRequired && !isGiven;
  // A running check holds the user back only while nothing is given. With optional credentials and
  // empty fields the button waits for the check; once a key is typed, it is enabled at once.
  const canGoOn = !isSaving && !isBlocked && (!isChecking || isGiven);

  async function goOn(): Promise<void> {
    setIsSaving(true);
    try {
      // Stops before the profile, so the agent is not set up with credentials that were not saved.
      // The user stays on this step.
      if (!(await form.save())) return;
      const acp_model = getAcpPreferredDefaultModel(providerKey);
      // The model is left out altogether when the provider has no preferred default, instead of
      // being sent as undefined.
      await applyAgentProfile({
        agent_kind: "acp",
        acp_server: providerKey,
        ...(acp_model && { acp_model }),
      });
      onNext();
    } finally {
      // Also reached by the early return and by an error, so the buttons are never left disabled
      // after an attempt.
      setIsSaving(false);
    }
  }

  function handleSubmit(event: FormEvent) {
    event.preventDefault();
    // Repeats the condition of the button, so that pressing Enter in a field is held to it as
    // well.
    if (canGoOn) void goOn();
  }

  return (
    <OnboardingStep
      testId="onboarding-step-setup-acp-secrets"
      title={t(I18nKey.ONBOARDING$ACP_SECRETS_TITLE)}
      subtitle={t(I18nKey.ONBOARDING$ACP_SECRETS_SUBTITLE, { provider })}
      actions={
        <>
          <BrandButton
            testId="onboarding-acp-back"
            type="button"
            variant="secondary"
            isDisabled={isSaving}
            onClick={onBack}
          >
            {t(I18nKey.ONBOARDING$BACK)}
          </BrandButton>
          <BrandButton
            testId="onboarding-acp-next"
            type="submit"
            form={formId}
            variant="primary"
            isDisabled={!canGoOn}
          >
            {t(isSaving ? I18nKey.SETTINGS$SAVING : I18nKey.ONBOARDING$NEXT)}
          </BrandButton>
        </>
      }
    >
      <form id={formId} onSubmit={handleSubmit} className="flex flex-col gap-5">
        {!isSignedIn && (
          <p className="text-sm">
            {isRequired
              ? t(I18nKey.ONBOARDING$ACP_SECRETS_REQUIRED_NOTE, { provider })
              : t(I18nKey.ONBOARDING$ACP_SECRETS_SUBSCRIPTION_NOTE)}
          </p>
        )}
        <AcpCredentialFields
          form={form}
          status={status}
          isChecking={isChecking}
          providerName={provider}
          testIdPrefix="onboarding-acp"
        />
        {isBlocked && (
          <p className="text-warning text-sm">
            {t(I18nKey.ONBOARDING$ACP_SECRETS_REQUIRED_BLOCKED)}
          </p>
        )}
      </form>
    </OnboardingStep>
  );
}
