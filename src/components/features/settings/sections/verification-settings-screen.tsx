/*
 * Shows the verification settings, which are spread over the agent settings and the conversation
 * settings. Keys found in both are taken out of the agent part, so that each appears once and is
 * saved where it counts. Backends that offer profiles only get a variant that also leaves out what
 * each profile decides for itself; the others get the plain one.
 */
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { SdkSectionPage } from "#/components/blocks/settings-form/sdk-section-page.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAgentSettingsSchema } from "#/hooks/settings/use-settings-schema.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getProfileBehaviorFieldKeys } from "#/utils/settings-schema/profile-behavior.ts";

/**
 * Both variants use the same id, so it doesn't tell them apart.
 */
const TEST_ID = "verification-settings-screen";

/** The conversation settings have these too, and theirs count. */
const CONVERSATION_VERIFICATION_KEYS = [
  "verification.confirmation_mode",
  "verification.security_analyzer",
];

const CONVERSATION_SOURCE = {
  settingsSource: "conversation_settings",
  sectionKeys: ["verification"],
  // Else whoever saves a key in the basic view would let the agent act without asking.
  keepsHiddenFields: true,
} as const;

/**
 * Spread into a new object by both variants, which add their own excludeKeys; the constant itself
 * stays unchanged. "as const" keeps the source name a literal type instead of a plain string.
 */
const AGENT_SOURCE = { settingsSource: "agent_settings", sectionKeys: ["verification"] } as const;

/** Shows the fields that only count while the critic is on: each profile decides on that. */
const VERIFICATION_INITIAL_OVERRIDES = { "verification.critic_enabled": true };

/**
 * The variants are separate components, so the settings and schema hooks of the local one don't
 * run for a cloud.
 */
export function VerificationSettingsScreen() {
  const { backend } = useActiveBackend();
  return offers(backend, "profilesOnly") ? (
    <LocalVerificationSettings />
  ) : (
    <CloudVerificationSettings />
  );
}

function CloudVerificationSettings() {
  // Only the agent part is filtered. Filtering the conversation part as well would remove
  // confirmation mode and the security analyzer from the page altogether.
  const excludeKeys = new Set(CONVERSATION_VERIFICATION_KEYS);
  return (
    <SdkSectionPage
      testId={TEST_ID}
      settingsSources={[CONVERSATION_SOURCE, { ...AGENT_SOURCE, excludeKeys }]}
    />
  );
}

function LocalVerificationSettings() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: settings } = useSettings();
  const { data: schema } = useAgentSettingsSchema(settings?.agent_settings_schema);
  // These keys come from the schema, not from a fixed list. If it yields just
  // "verification.critic_enabled", three keys are excluded and the note about profiles appears; if
  // it yields none, only the two shared keys are excluded and there is no note.
  const profileKeys = getProfileBehaviorFieldKeys(schema, "verification");
  const excludeKeys = new Set([...CONVERSATION_VERIFICATION_KEYS, ...profileKeys]);
  // The critic override serves the display only. It isn't marked as dirty, so that opening the
  // page doesn't count as a change made by the user.
  return (
    <div className="flex flex-col gap-6">
      {profileKeys.length > 0 && (
        <p data-testid="verification-critic-per-profile-note" className="text-muted text-sm">
          {t(I18nKey.SETTINGS$VERIFICATION_CRITIC_PER_PROFILE)}
        </p>
      )}
      <SdkSectionPage
        testId={TEST_ID}
        settingsSources={[{ ...AGENT_SOURCE, excludeKeys }, CONVERSATION_SOURCE]}
        initialValueOverrides={VERIFICATION_INITIAL_OVERRIDES}
        markInitialOverridesDirty={false}
      />
    </div>
  );
}
