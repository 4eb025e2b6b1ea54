/*
 * Draws the fields that decide which model answers and how the user authenticates for it. The
 * values belong to the caller, and each edit goes back through onChange under its settings key.
 * Only the last model of each authentication is kept here, in a ref. The authentication selects
 * one of two sets of controls. In the set for API keys, the view, the kind of backend, the model's
 * provider and a linked connection decide further which fields appear.
 */
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import type { SettingsHeaderProps } from "#/components/blocks/settings-form/sdk-section-page.tsx";
import { HelpLink } from "#/components/shared/help-link.tsx";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { API_KEY_GUIDE_URL } from "#/constants/product-url.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useOpenAISubscriptionModels } from "#/hooks/llm-profiles/use-openai-subscription.ts";
import { useProviderConnections } from "#/hooks/llm-profiles/use-provider-connections.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useFreeModels } from "#/stores/free-models-store.ts";
import { ofType } from "#/utils/data/of-type.ts";
import { isVelquinProviderModel } from "#/utils/profiles/is-velquin-provider-model.ts";
import {
  LLM_AUTH_TYPE_API_KEY,
  LLM_AUTH_TYPE_SUBSCRIPTION,
  OPENAI_SUBSCRIPTION_VENDOR,
  resolveLlmAuthType,
} from "#/utils/profiles/llm-auth-type.ts";
import { LLM_PROVIDER_CONNECTION_KEY } from "#/utils/profiles/llm-profile-form.ts";
import { extractModelAndProvider, isFreeVelquinModel } from "#/utils/profiles/model-id.ts";
import { REHEARSAL_PROVIDER } from "#/utils/profiles/providers.ts";
import {
  LLM_AUTH_TYPE_KEY,
  LLM_SUBSCRIPTION_VENDOR_KEY,
} from "#/utils/settings-schema/llm-subscription-fields.ts";
import { FreeVelquinModelsNote } from "./free-velquin-models-note.tsx";
import { KeyStatusIcon } from "./key-status-icon.tsx";
import { ModelSelector } from "./model-selector.tsx";
import { OpenAISubscriptionAuthCard } from "./openai-subscription-auth-card.tsx";
import { VelquinApiKeyHelp } from "./velquin-api-key-help.tsx";

/**
 * Serves as a placeholder only and is never sent as a value.
 */
const BASE_URL_EXAMPLE = "https://api.openai.com";

/** No connection has this id. */
const NO_PROVIDER_CONNECTION = "__none__";

type LlmSettingsHeaderProps = Omit<SettingsHeaderProps, "isDisabled"> & {
  /** Named where the user has chosen none. */
  defaultModel: string;
  /** There is a key that the field doesn't show. */
  isKeyStored: boolean;
  /**
   * Permits the field, but doesn't force it: with no connections and none chosen,
   * ProviderConnectionInput still draws nothing.
   */
  showProviderConnection: boolean;
};

type ControlProps = Pick<LlmSettingsHeaderProps, "onChange"> & { model: string };

/** The fields without which no model answers. */
export function LlmSettingsHeader(props: LlmSettingsHeaderProps) {
  const { values, onChange, defaultModel } = props;
  // A value that isn't a string counts as no model, so the controls below can rely on text.
  const model = ofType("string", values["llm.model"]) ?? "";
  const authType = resolveLlmAuthType(values[LLM_AUTH_TYPE_KEY]);
  const isSubscription = authType === LLM_AUTH_TYPE_SUBSCRIPTION;
  // Fetched only under a subscription. Until data is there the list is empty, which changeAuthType
  // has to reckon with.
  const { data: subscriptionModels = [] } = useOpenAISubscriptionModels({
    enabled: isSubscription,
  });
  /** The model that was there when the user left an authentication. */
  const lastModels = useRef({ [LLM_AUTH_TYPE_API_KEY]: "", [LLM_AUTH_TYPE_SUBSCRIPTION]: "" });

  // Changes the authentication and the model together, since a model of one may not exist in the
  // other. Leaving the API key with "openai/a" in the field notes that name, and coming back
  // restores it in place of the default.
  function changeAuthType(key: string | null) {
    const chosen = resolveLlmAuthType(key);
    // Choosing the current authentication again must do nothing: going on would replace an emptied
    // model with the default one.
    if (key === null || chosen === authType) return;
    // Still the authentication of this render, which is the one being left.
    lastModels.current[authType] = model;
    onChange(LLM_AUTH_TYPE_KEY, chosen);
    const isNowSubscription = chosen === LLM_AUTH_TYPE_SUBSCRIPTION;
    // Nothing resets the vendor on the way back here. buildLlmSettingsPayload sends null for it
    // when the authentication was changed to an API key.
    if (isNowSubscription) onChange(LLM_SUBSCRIPTION_VENDOR_KEY, OPENAI_SUBSCRIPTION_VENDOR);
    // The list may not be loaded at the first change to a subscription. The model is then empty
    // until the user picks or types one.
    const firstModel = isNowSubscription ? (subscriptionModels[0] ?? "") : defaultModel;
    // Uses || because the notes start as empty strings, which here mean that nothing was noted.
    onChange("llm.model", lastModels.current[chosen] || firstModel);
  }

  return (
    <div className="flex flex-col gap-6">
      <AuthTypeInput authType={authType} onChange={changeAuthType} />
      {isSubscription ? (
        <>
          <SubscriptionModelInput model={model} models={subscriptionModels} onChange={onChange} />
          <OpenAISubscriptionAuthCard />
        </>
      ) : (
        <ApiKeyControls {...props} model={model} />
      )}
    </div>
  );
}

/**
 * Passes a null selection on as it comes, since changeAuthType ignores it.
 */
function AuthTypeInput(props: { authType: string; onChange: (key: string | null) => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <SettingsDropdownInput
      testId={LLM_AUTH_TYPE_KEY}
      name={LLM_AUTH_TYPE_KEY}
      label={t(I18nKey.SETTINGS$LLM_AUTH_TYPE)}
      items={[
        { key: LLM_AUTH_TYPE_API_KEY, label: t(I18nKey.SETTINGS$LLM_AUTH_TYPE_API_KEY) },
        { key: LLM_AUTH_TYPE_SUBSCRIPTION, label: t(I18nKey.SETTINGS$LLM_AUTH_TYPE_SUBSCRIPTION) },
      ]}
      selectedKey={props.authType}
      onSelectionChange={props.onChange}
      isClearable={false}
      required
    />
  );
}

/**
 * Takes a listed model or free text. With "a" and "b" listed and "c" typed, no item is selected,
 * but "c" stays visible as the input's text and is already stored under "llm.model".
 */
function SubscriptionModelInput({ model, models, onChange }: ControlProps & { models: string[] }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <SettingsDropdownInput
      testId="llm.subscription_model"
      name="llm.subscription_model"
      label={t(I18nKey.SETTINGS$SUBSCRIPTION_MODEL)}
      items={models.map((name) => ({ key: name, label: name }))}
      selectedKey={models.includes(model) ? model : null}
      inputValue={model}
      onInputChange={(text) => onChange("llm.model", text)}
      onSelectionChange={(name) => {
        // Passing null on would overwrite the typed name, which has no item of its own.
        if (name !== null) onChange("llm.model", name);
      }}
      allowsCustomValue
      isClearable={false}
      required
    />
  );
}

/**
 * Shows the fields for use with an API key. A linked connection hides address and key in every
 * view, while the basic view hides the address alone and swaps the free model text for a selector.
 */
function ApiKeyControls(props: LlmSettingsHeaderProps & ControlProps) {
  const { values, view, onChange, model, defaultModel, isKeyStored, showProviderConnection } =
    props;
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend } = useActiveBackend();
  const freeModels = useFreeModels();
  // Missing, empty and non-string values all come to the same: no connection is linked.
  const connectionId = ofType("string", values[LLM_PROVIDER_CONNECTION_KEY]) ?? "";
  const isLinked = connectionId !== "";
  const isVelquinModel = isVelquinProviderModel(model);
  // In these cases a key typed here would not be the one in use, so neither key nor address is
  // asked for. The cloud case matches the rule in buildLlmSettingsPayload, which drops both on
  // saving, so the two have to change together.
  const hasKeyElsewhere =
    isLinked ||
    // A cloud has its own key for the product's own models.
    (backend.kind === "cloud" && isVelquinModel) ||
    extractModelAndProvider(model).provider === REHEARSAL_PROVIDER;
  const isBasic = view === "basic";
  // The selector gives provider and name apart, and they are stored joined: "openai" and "a"
  // become "openai/a". If either is missing, the model is emptied, and a save then fails for want
  // of one.
  return (
    <>
      {isBasic ? (
        <ModelSelector
          currentModel={model || undefined}
          // Another provider without a model: the old model is no longer what the screen shows.
          onChange={(provider, name) =>
            onChange("llm.model", provider && name ? `${provider}/${name}` : "")
          }
          wrapperClassName="gap-6 md:flex-col"
        />
      ) : (
        <SettingsInput
          testId="llm-custom-model-input"
          type="text"
          label={t(I18nKey.SETTINGS$CUSTOM_MODEL)}
          placeholder={defaultModel}
          value={model}
          onChange={(text) => onChange("llm.model", text)}
        />
      )}
      {!isBasic && !isLinked && isVelquinModel && isFreeVelquinModel(model, freeModels) && (
        <FreeVelquinModelsNote modelIds={[...freeModels]} />
      )}
      {showProviderConnection && (
        <ProviderConnectionInput connectionId={connectionId} onChange={onChange} />
      )}
      {!hasKeyElsewhere && !isBasic && (
        <SettingsInput
          testId="base-url-input"
          type="text"
          label={t(I18nKey.SETTINGS$BASE_URL)}
          placeholder={BASE_URL_EXAMPLE}
          value={ofType("string", values["llm.base_url"]) ?? ""}
          onChange={(text) => onChange("llm.base_url", text)}
        />
      )}
      {!hasKeyElsewhere && (
        <ApiKeyInput
          apiKey={ofType("string", values["llm.api_key"]) ?? ""}
          isKeyStored={isKeyStored}
          isVelquinModel={isVelquinModel}
          onChange={onChange}
        />
      )}
    </>
  );
}

/** Nothing as long as there is nothing to choose. */
function ProviderConnectionInput({
  connectionId,
  onChange,
}: Pick<ControlProps, "onChange"> & { connectionId: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Empty while loading, so a linked connection goes by its bare id until the list arrives.
  const { data: connections = [] } = useProviderConnections();
  // A linked id keeps the field on screen even if the list is empty, as the user could not unlink
  // it otherwise.
  if (connections.length === 0 && !connectionId) return null;
  // With "c2" linked and only "c1" listed, "c2" is added as an item labelled with its own id. The
  // dropdown so has an item for its selected key, and the link stays visible.
  const isOrphaned = connectionId !== "" && !connections.some(({ id }) => id === connectionId);
  // An empty id can't be told from no selection in a list, so a placeholder key takes its place.
  // It is turned back into an empty string on change, as is null, and never reaches the settings.
  return (
    <SettingsDropdownInput
      testId={LLM_PROVIDER_CONNECTION_KEY}
      name={LLM_PROVIDER_CONNECTION_KEY}
      label={t(I18nKey.SETTINGS$PROVIDER_CONNECTION_SELECT_LABEL)}
      items={[
        { key: NO_PROVIDER_CONNECTION, label: t(I18nKey.SETTINGS$MCP_AUTH_MODE_NONE) },
        ...connections.map(({ id, display_name }) => ({ key: id, label: display_name })),
        ...(isOrphaned ? [{ key: connectionId, label: connectionId }] : []),
      ]}
      selectedKey={connectionId || NO_PROVIDER_CONNECTION}
      onSelectionChange={(id) =>
        onChange(LLM_PROVIDER_CONNECTION_KEY, id === NO_PROVIDER_CONNECTION ? "" : (id ?? ""))
      }
      isClearable={false}
    />
  );
}

/**
 * Shows that a key exists without showing the key: a stored one leaves the field empty and appears
 * only through the icon and the "<hidden>" placeholder.
 */
function ApiKeyInput({
  apiKey,
  isKeyStored,
  isVelquinModel,
  onChange,
}: Pick<ControlProps, "onChange"> & {
  /**
   * What the form holds at present, empty when the user has typed nothing.
   */
  apiKey: string;
  isKeyStored: boolean;
  isVelquinModel: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Either is enough, so the icon appears with the first typed character, before anything is
  // saved.
  const isSet = isKeyStored || apiKey !== "";
  // The icon is drawn only for a key that is set, so its other state doesn't occur here. The
  // product's own models get their own help, and the rest get the link to the general guide.
  return (
    <div className="flex flex-col gap-2.5">
      <SettingsInput
        testId="llm-api-key-input"
        type="password"
        label={t(I18nKey.SETTINGS_FORM$API_KEY)}
        startContent={isSet && <KeyStatusIcon isSet />}
        placeholder={isSet ? "<hidden>" : undefined}
        value={apiKey}
        onChange={(text) => onChange("llm.api_key", text)}
      />
      {isVelquinModel ? (
        <VelquinApiKeyHelp testId="velquin-api-key-help" />
      ) : (
        <HelpLink
          testId="llm-api-key-help-anchor"
          text={t(I18nKey.SETTINGS$DONT_KNOW_API_KEY)}
          linkText={t(I18nKey.SETTINGS$CLICK_FOR_INSTRUCTIONS)}
          href={API_KEY_GUIDE_URL}
          size="settings"
          linkColor="white"
        />
      )}
    </div>
  );
}
