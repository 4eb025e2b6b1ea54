/*
 * Lets the user pick the profile that writes conversation titles, or leave it to the automatic
 * choice. The component keeps no state: the value comes in as chosen and leaves through onChange.
 * Outside, null means automatic; the dropdown needs a string key for it, so null is turned into
 * the reserved key on the way in and back into null on the way out.
 */
import type { LlmProfileSummary } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useFreeModels } from "#/stores/free-models-store.ts";
import { formatModelDisplayName } from "#/utils/profiles/model-id.ts";
import { SettingsSection } from "./settings-section.tsx";

/** Stands for the default profile. No profile can have this name. */
const TITLE_PROFILE_AUTOMATIC = "__automatic__";

type TitleProfileChoiceProps = {
  /** Undefined while they are not known. */
  profiles: LlmProfileSummary[] | undefined;
  isLoading: boolean;
  /**
   * Name of the stored profile, or null for the automatic choice.
   */
  chosen: string | null;
  onChange: (profile: string | null) => void;
};

/** Which language model names the conversations. */
export function TitleProfileChoice({
  profiles,
  isLoading,
  chosen,
  onChange,
}: TitleProfileChoiceProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const freeModels = useFreeModels();
  // Without the list, what is stored can at least be kept.
  const offered = profiles ?? (chosen === null ? [] : [{ name: chosen, model: null }]);
  // The automatic entry always comes first. If the profiles are unknown and "fast" is chosen, the
  // list is automatic and "fast", the latter labelled by its name alone because its model is null.
  // With a model, the label joins the name and the display name, or the raw model id where
  // formatting yields none.
  const items = [
    { key: TITLE_PROFILE_AUTOMATIC, label: t(I18nKey.SETTINGS$TITLE_GENERATION_AUTOMATIC) },
    ...offered.map(({ name, model }) => ({
      key: name,
      label: model
        ? t(I18nKey.SETTINGS$TITLE_GENERATION_PROFILE_OPTION, {
            name,
            model: formatModelDisplayName(model, freeModels) ?? model,
          })
        : name,
    })),
  ];
  // The dropdown may report an empty selection; the check on key drops it, so it can't be mistaken
  // for a choice of automatic. The link to the profiles is shown only where the page isn't locked
  // to a cloud.
  return (
    <SettingsSection
      title={t(I18nKey.SETTINGS$CONVERSATION_TITLES)}
      description={t(I18nKey.SETTINGS$TITLE_GENERATION_DESCRIPTION)}
    >
      <SettingsDropdownInput
        testId="title-llm-profile-input"
        label={t(I18nKey.SETTINGS$TITLE_GENERATION_MODEL)}
        items={items}
        isLoading={isLoading}
        isClearable={false}
        selectedKey={chosen ?? TITLE_PROFILE_AUTOMATIC}
        onSelectionChange={(key) => key && onChange(key === TITLE_PROFILE_AUTOMATIC ? null : key)}
      />
      {getLockedCloudHost() === null && (
        <NavigationLink to="/agents" className="w-fit text-sm underline underline-offset-2">
          {t(I18nKey.SETTINGS$MANAGE_LLM_PROFILES)}
        </NavigationLink>
      )}
    </SettingsSection>
  );
}
