/*
 * Lets the user choose a provider and then one of its models, and reports each step to the caller.
 * The selection is kept here as a pair and starts from `currentModel`; a different, non-empty
 * `currentModel` replaces it later. The provider in the pair decides which models are fetched, and
 * these are sorted into verified and other ones for the dropdown. User picks go through one
 * function, which updates the pair and then calls `onChange`, while models set from outside are
 * reported through `onDefaultValuesChanged`.
 */
import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import type { ModelItem } from "#/api/llm-profiles/config-service.ts";
import { HelpLink } from "#/components/shared/help-link.tsx";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { PRODUCT_URL } from "#/constants/distribution.ts";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import { useProviderModels } from "#/hooks/llm-profiles/use-provider-models.ts";
import { useSearchProviders } from "#/hooks/llm-profiles/use-search-providers.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { extractModelAndProvider } from "#/utils/profiles/model-id.ts";
import { REHEARSAL_MODEL_NAME, REHEARSAL_PROVIDER } from "#/utils/profiles/providers.ts";
import { toCatalogSections } from "./catalog-sections.ts";
import { FreeModelBadge } from "./free-model-badge.tsx";
import { FreeVelquinModelsNote } from "./free-velquin-models-note.tsx";
import { ProviderInput } from "./provider-input.tsx";

/**
 * A model without a provider is possible, as for the id "local". A provider without a model is the
 * state between the two picks.
 */
type Selection = { provider: string | null; model: string | null };

type ModelSelectorProps = {
  isDisabled?: boolean;
  /** A model id. */
  currentModel?: string | null;
  /** The model is null after the user has picked or emptied the provider: nothing is chosen yet. */
  onChange?: (provider: string | null, model: string | null) => void;
  /** Told whenever another `currentModel` is shown. */
  onDefaultValuesChanged?: (provider: string | null, model: string | null) => void;
  wrapperClassName?: string;
  labelClassName?: string;
};

/**
 * One shared array, because a new empty one on each render would make the memoized sections below
 * be computed again every time.
 */
const NO_MODELS: ModelItem[] = [];

/**
 * Turns empty parts into null, so that "nothing chosen" has a single form: "openai/own/x" gives
 * "openai" and "own/x", while "local" gives null and "local".
 */
function toSelection(modelId: string | null | undefined): Selection {
  const { provider, model } = extractModelAndProvider(modelId ?? "");
  return { provider: provider || null, model: model || null };
}

/** For a user who has no LLM profile yet, and may have no key either. */
function RehearsalOffer({
  isDisabled,
  onAccept,
}: {
  isDisabled: boolean | undefined;
  onAccept: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // While the profiles load this compares undefined with 0 and is false, so the offer doesn't
  // flash up for a user who has profiles.
  const isNew = useLlmProfiles().data?.profiles.length === 0;
  const { data: providers } = useSearchProviders();
  if (!isNew || !providers?.some(({ name }) => name === REHEARSAL_PROVIDER)) return null;
  return (
    <button
      type="button"
      data-testid="choose-rehearsal"
      disabled={isDisabled}
      onClick={onAccept}
      className="self-start text-start text-xs underline underline-offset-2"
    >
      {t(I18nKey.SETTINGS$REHEARSAL_OFFER)}
    </button>
  );
}

/**
 * Chooses a language model: first the provider, then one of its models. A plain form around it submits
 * the provider's label as "llm-provider-input" and the model's name as "llm-model-input".
 */
export function ModelSelector({
  isDisabled,
  currentModel,
  onChange,
  onDefaultValuesChanged,
  wrapperClassName,
  labelClassName,
}: ModelSelectorProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [shownModel, setShownModel] = useState(currentModel);
  const [{ provider, model }, setSelection] = useState(() => toSelection(currentModel));
  // Setting state during render makes React render again before the old selection reaches the
  // screen. The comparison is with the last model taken over, not with the selection, so a user's
  // pick survives renders with an unchanged `currentModel`; storing it first also ends the loop.
  // An empty or null `currentModel` clears nothing, so a provider picked without a model yet
  // stays.
  if (currentModel && currentModel !== shownModel) {
    setShownModel(currentModel);
    setSelection(toSelection(currentModel));
  }
  // An effect event sees the latest callback without being a dependency, so a parent that passes a
  // new function on each render doesn't cause new reports.
  const reportDefaultValues = useEffectEvent((modelId: string) => {
    const shown = toSelection(modelId);
    onDefaultValuesChanged?.(shown.provider, shown.model);
  });
  // Runs after mounting and after each change of `currentModel`, but reports nothing for an empty
  // one. The user's own picks don't pass through here unless the caller hands them back as
  // `currentModel`.
  useEffect(() => {
    if (currentModel) reportDefaultValues(currentModel);
  }, [currentModel]);

  // Follows the provider of the local selection, so a pick loads the new list without waiting for
  // the caller to take it over.
  const { data: models = NO_MODELS, isLoading, isError } = useProviderModels(provider);
  const freeModels = models.filter(({ free }) => free).map(({ name }) => name);
  // Verified models and the rest become separate sections. A chosen "own/x" that the list lacks is
  // added to the rest, as otherwise the dropdown would have no entry for its selected key.
  const sections = useMemo(() => {
    const verified = models.filter((item) => item.verified);
    const others = models.filter((item) => !item.verified).map(({ name }) => name);
    // What is in use is shown also while the list loads, and when it lacks it.
    if (model && !models.some(({ name }) => name === model)) others.push(model);
    return toCatalogSections(
      t,
      verified.map(({ name, free }) => ({
        key: name,
        label: name,
        tag: free && <FreeModelBadge />,
      })),
      others.map((name) => ({ key: name, label: name })),
    );
  }, [models, model, t]);

  // Picking a provider passes null as the model, since the old model belongs to the old provider.
  // The rehearsal offer passes both parts at once and so skips the second step.
  function pick(pickedProvider: string | null, pickedModel: string | null) {
    setSelection({ provider: pickedProvider, model: pickedModel });
    onChange?.(pickedProvider, pickedModel);
  }

  // The model field ignores an emptied selection and can't be cleared, so a null model reaches
  // `onChange` only through the provider field. It stays disabled until there is a provider.
  return (
    <div className={cn("flex w-full min-w-0 flex-col gap-4 md:flex-row", wrapperClassName)}>
      <div className="flex min-w-0 flex-1 flex-col gap-2">
        <ProviderInput
          testId="llm-provider-input"
          name="llm-provider-input"
          label={<span className={labelClassName}>{t(I18nKey.LLM$PROVIDER)}</span>}
          ariaLabel={t(I18nKey.LLM$PROVIDER)}
          isDisabled={isDisabled}
          provider={provider}
          onChange={(picked) => pick(picked, null)}
        />
        {provider === "velquin" && (
          <HelpLink
            testId="velquin-account-help"
            text={t(I18nKey.SETTINGS$NEED_VELQUIN_ACCOUNT)}
            linkText={t(I18nKey.SETTINGS$CLICK_HERE)}
            href={PRODUCT_URL.PRODUCTION}
          />
        )}
        {provider === REHEARSAL_PROVIDER ? (
          <p className="text-muted text-xs">{t(I18nKey.SETTINGS$REHEARSAL_HELP)}</p>
        ) : (
          <RehearsalOffer
            isDisabled={isDisabled}
            onAccept={() => pick(REHEARSAL_PROVIDER, REHEARSAL_MODEL_NAME)}
          />
        )}
      </div>
      <div className="flex min-w-0 flex-1 flex-col gap-2">
        <SettingsDropdownInput
          testId="llm-model-input"
          name="llm-model-input"
          label={<span className={labelClassName}>{t(I18nKey.LLM$MODEL)}</span>}
          ariaLabel={t(I18nKey.LLM$MODEL)}
          isDisabled={isDisabled || !provider}
          sections={sections}
          selectedKey={model}
          onSelectionChange={(picked) => picked && pick(provider, picked)}
          isClearable={false}
          required
          selectionTag={model && freeModels.includes(model) && <FreeModelBadge />}
          endContent={
            isLoading && (
              <span role="status" aria-label={t(I18nKey.HOME$LOADING)}>
                <LoadingSpinner className="size-4" outerClassName="size-4" />
              </span>
            )
          }
        />
        {isError && (
          <p className="text-danger text-xs">{t(I18nKey.CONFIGURATION$ERROR_FETCH_MODELS)}</p>
        )}
        {provider === "velquin" && freeModels.length > 0 && (
          <FreeVelquinModelsNote modelIds={freeModels.map((name) => `velquin/${name}`)} />
        )}
      </div>
    </div>
  );
}
