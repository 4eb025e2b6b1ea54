/*
 * Lays out the prompt, the parallel tool calls, the tools and two groups of schema fields in one
 * collapsible section. The first three read the form's state and write back through update, each
 * replacing only its own key. The schema groups work differently: they start from what is stored
 * and hand a save control to the form, under their section's key. Parts that the backend or the
 * schema doesn't offer are not rendered.
 */
import { useTranslation } from "react-i18next";
import {
  supportsProfileSystemPrompt,
  supportsProfileToolCatalog,
} from "#/api/backend-registry/profile-capabilities.ts";
import { SchemaField } from "#/components/blocks/settings-form/schema-field.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { MaybeSchema } from "#/utils/settings-schema/settings-fields.ts";
import { AgentSettingsSection } from "../agent-settings-section.tsx";
import type { useAgentSettingsForm } from "../use-agent-settings-form.ts";
import { ProfileBehaviorFields } from "./profile-behavior-fields.tsx";
import { SystemPromptField } from "./system-prompt-field.tsx";
import { ToolsField } from "./tools-field.tsx";

/**
 * The keys must match the section keys mapped over in the render, which look their title up here.
 */
const TITLES = {
  condenser: I18nKey.SETTINGS$NAV_CONDENSER,
  verification: I18nKey.SETTINGS$NAV_VERIFICATION,
};

/** How the product's own agent works. */
export function BehaviorSection({
  form: { state, update, concurrency, tools, stored, setBehaviorControl },
  schema,
  isDisabled,
}: {
  /**
   * Tied to the hook's return type, imported as a type only, so that a change to the hook shows up
   * here when types are checked.
   */
  form: ReturnType<typeof useAgentSettingsForm>;
  /**
   * Without a schema both the condenser and the verification groups are missing, while the other
   * fields don't depend on it.
   */
  schema: MaybeSchema;
  isDisabled: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <AgentSettingsSection
      testId="agent-behavior-section"
      title={t(I18nKey.SETTINGS$AGENT_PROFILE_BEHAVIOR)}
    >
      {supportsProfileSystemPrompt() && (
        <SystemPromptField
          value={state.systemPrompt}
          onChange={(systemPrompt) => update({ systemPrompt })}
          isDisabled={isDisabled}
        />
      )}
      {concurrency && (
        <SchemaField
          field={concurrency.field}
          value={concurrency.text}
          isDisabled={isDisabled}
          onChange={(text) => update({ toolConcurrency: String(text) })}
        />
      )}
      {supportsProfileToolCatalog() && (
        <ToolsField
          mode={state.tools.mode}
          tools={tools}
          onChange={(choice) => update({ tools: choice })}
          isDisabled={isDisabled}
        />
      )}
      {schema &&
        (["condenser", "verification"] as const).map((key) => (
          <ProfileBehaviorFields
            key={key}
            sectionKey={key}
            title={t(TITLES[key])}
            schema={schema}
            stored={stored[key]}
            onSaveControlChange={(control) => setBehaviorControl(key, control)}
          />
        ))}
    </AgentSettingsSection>
  );
}
