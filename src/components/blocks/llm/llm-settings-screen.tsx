/*
 * Shows the generic settings page narrowed to the "llm" section of the agent settings, with its
 * own header, payload builder and choice of first view. The screen reads the settings of the given
 * scope, then the schema found through them, and passes both on when the payload is built. It
 * works standalone or embedded in another form: embedded, the caller says whether a key is stored
 * and may fill the fields through overrides.
 */
import type { ComponentProps } from "react";
import type { Settings } from "#/api/settings/settings.ts";
import { DEFAULT_SETTINGS } from "#/api/settings/settings.ts";
import { SdkSectionPage } from "#/components/blocks/settings-form/sdk-section-page.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAgentSettingsSchema } from "#/hooks/settings/use-settings-schema.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { useDefaultModel } from "#/stores/free-models-store.ts";
import { LLM_PROVIDER_CONNECTION_KEY } from "#/utils/profiles/llm-profile-form.ts";
import { isProviderDefaultBaseUrl } from "#/utils/profiles/provider-base-url.ts";
import type { MaybeSchema, SettingsView } from "#/utils/settings-schema/settings-fields.ts";
import {
  inferInitialView,
  SPECIALLY_RENDERED_KEYS,
} from "#/utils/settings-schema/settings-form.ts";
import { buildLlmSettingsPayload } from "./build-llm-settings-payload.ts";
import { LlmSettingsHeader } from "./llm-settings-header.tsx";

/** Drawn by the header, but for "stream", which is always on. */
const LLM_EXCLUDED_KEYS: ReadonlySet<string> = new Set([
  ...SPECIALLY_RENDERED_KEYS,
  LLM_PROVIDER_CONNECTION_KEY,
  "llm.stream",
]);

/**
 * Built once, outside the component, so the page gets the same array on every render.
 */
const SETTINGS_SOURCES = [
  {
    settingsSource: "agent_settings",
    sectionKeys: ["llm"],
    excludeKeys: LLM_EXCLUDED_KEYS,
  },
] as const;

/** The stored key is masked: what the user types would land behind it. */
const EMPTY_KEY_FIELD = { "llm.api_key": "" };

/** Shows an address of the user's own from the start: the basic view would drop it unseen. */
function getInitialView(settings: Settings, schema: MaybeSchema): SettingsView {
  // Only "basic" is ever changed. An address that is empty, blank or the provider's default for
  // this model keeps the inferred view; another one turns "basic" into "all".
  const view = inferInitialView(settings, schema);
  const { llm_model, llm_base_url } = settings;
  const hasOwnAddress =
    llm_base_url.trim() !== "" && !isProviderDefaultBaseUrl(llm_model, llm_base_url);
  return view === "basic" && hasOwnAddress ? "all" : view;
}

type LlmSettingsScreenProps = Pick<
  ComponentProps<typeof SdkSectionPage>,
  | "scope"
  | "onSaveSuccess"
  | "initialValueOverrides"
  | "markInitialOverridesDirty"
  | "embedded"
  | "hideSaveButton"
  | "suppressSuccessToast"
  | "onSaveControlChange"
> & {
  /** Whether the profile that an embedded form edits has a key. */
  isKeyStored?: boolean;
  showProviderConnection?: boolean;
};

/** The form of a language model: of the settings' own, or embedded, of a profile. */
export function LlmSettingsScreen({
  isKeyStored = false,
  showProviderConnection = false,
  initialValueOverrides,
  markInitialOverridesDirty,
  ...props
}: LlmSettingsScreenProps) {
  const { backend } = useActiveBackend();
  const { data: settings } = useSettings(props.scope);
  // Until the settings have loaded, this hook is called with undefined.
  const { data: schema } = useAgentSettingsSchema(settings?.agent_settings_schema);
  const defaultModel = useDefaultModel() ?? DEFAULT_SETTINGS.llm_model;
  // An embedded form edits a profile, so the flag in the settings would tell of a different key.
  // Without loaded settings, no key is assumed.
  const hasKey = props.embedded ? isKeyStored : (settings?.llm_api_key_set ?? false);
  // The spread comes first, so the props set after it win. Without overrides from the caller only
  // the key field is emptied, and that isn't marked dirty: opening the form must not count as a
  // change to the key. Overrides from the caller are marked dirty unless it passes false.
  return (
    <SdkSectionPage
      {...props}
      settingsSources={SETTINGS_SOURCES}
      header={(header) => (
        <LlmSettingsHeader
          {...header}
          defaultModel={defaultModel}
          isKeyStored={hasKey}
          showProviderConnection={showProviderConnection}
        />
      )}
      buildPayload={(payload, form) =>
        buildLlmSettingsPayload(payload, form, {
          schema,
          isCloud: backend.kind === "cloud",
          stored: settings?.agent_settings.llm ?? {},
        })
      }
      getInitialView={getInitialView}
      initialValueOverrides={initialValueOverrides ?? EMPTY_KEY_FIELD}
      markInitialOverridesDirty={
        initialValueOverrides ? (markInitialOverridesDirty ?? true) : false
      }
      forceShowAdvancedView
    />
  );
}
