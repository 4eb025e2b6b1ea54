/*
 * Renders the LLM profiles of a picker, either as a menu with caption and action or as bare rows
 * for the home panel. Choosing a row hands the profile's name to the picker and closes the host.
 * Where nothing can be switched, the current profile stands there as plain text. Below the rows
 * comes at most one action: adding a profile if the host has a handler for it, otherwise a link to
 * the agents.
 */
import { useTranslation } from "react-i18next";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { ModelCatalogWarning } from "#/components/blocks/llm/model-catalog-warning.tsx";
import { Separator } from "#/components/shared/menu/separator.tsx";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { useAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { useIsModelMissingFromCatalog } from "#/hooks/llm-profiles/use-is-model-missing-from-catalog.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgUPlus } from "#/icons/u-plus.tsx";
import { useFreeModels } from "#/stores/free-models-store.ts";
import { contextMenuItemClassName } from "#/utils/classes/dropdown-classes.ts";
import { formatProfileModelLabel } from "#/utils/profiles/model-id.ts";
import { IconMenuLabel } from "#/components/shared/menu/icon-menu-label.tsx";
import { PickerCaption, PickerRow, PickerSettingsLink } from "./picker-menu-parts.tsx";
import type { LlmProfilePickerState } from "./use-llm-profile-picker.ts";

/**
 * The model below a profile's name. Label and warning are independent, so a model without a label
 * can still show the warning.
 */
function ModelOfProfile({ model }: { model: string | null }) {
  const label = formatProfileModelLabel(model, useFreeModels());
  // The hook gives back a function, which is then asked about this model.
  const isMissing = useIsModelMissingFromCatalog()(model);
  return (
    <>
      {label && (
        <span className="text-muted in-aria-[current]:text-foreground truncate text-xs">
          {label}
        </span>
      )}
      {isMissing && <ModelCatalogWarning />}
    </>
  );
}

/** One row for each profile, or what runs where nothing can be chosen. */
export function LlmProfileRows({
  picker,
  onClose,
}: {
  picker: LlmProfilePickerState;
  onClose: () => void;
}) {
  const { profiles, currentProfileName, currentProfileModel } = picker;
  // An empty list ends up here even when switching is allowed, and without a current name nothing
  // is shown at all.
  if (!picker.canSwitchProfile || profiles.length === 0) {
    return (
      currentProfileName && (
        <div className="flex min-w-0 flex-col p-2 text-sm">
          <span className="truncate">
            <RevealedText>{currentProfileName}</RevealedText>
          </span>
          <ModelOfProfile model={currentProfileModel} />
        </div>
      )
    );
  }
  // The name is both the key and what selectProfile receives, so it must be unique in the list;
  // getConversationProfiles sees to that for a router's routes. A model can be an empty string, as
  // for a route without one, and then the title falls back to the name.
  return profiles.map(({ name, model }) => (
    <PickerRow
      key={name}
      name={name}
      title={model || name}
      isCurrent={name === currentProfileName}
      isDisabled={picker.isSwitching}
      onSelect={() => {
        picker.selectProfile(name);
        onClose();
      }}
    >
      <ModelOfProfile model={model} />
    </PickerRow>
  ));
}

/** The LLM profiles to choose from, in a menu of the host's. */
export function LlmProfileMenuItems({
  picker,
  onClose,
  onAddProfileToConversation,
}: {
  picker: LlmProfilePickerState;
  onClose: () => void;
  /**
   * Its presence alone puts the button for adding a profile in the place of the link to the
   * agents.
   */
  onAddProfileToConversation?: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const hasAgentProfiles = useAgentProfilesAvailable();
  // The reverse of the check in LlmProfileRows, so the caption appears just when there are rows to
  // choose from. The two have to change together.
  const canChoose = picker.canSwitchProfile && picker.profiles.length > 0;
  // Wanted only below something, be it rows or the current name as text; otherwise the menu would
  // begin with a line.
  const separator = (canChoose || picker.currentProfileName) && <Separator inset="menu" />;
  return (
    <>
      {canChoose && <PickerCaption>{t(I18nKey.SETTINGS$AVAILABLE_PROFILES)}</PickerCaption>}
      <LlmProfileRows picker={picker} onClose={onClose} />
      {onAddProfileToConversation && (
        <>
          {separator}
          <button
            type="button"
            onClick={() => {
              // Closes before the handler runs, whereas a row selects first and closes after.
              onClose();
              onAddProfileToConversation();
            }}
            className={contextMenuItemClassName}
          >
            <IconMenuLabel
              icon={<SvgUPlus className="size-4" />}
              text={t(I18nKey.SETTINGS$ADD_LLM_PROFILE)}
            />
          </button>
        </>
      )}
      {!onAddProfileToConversation && hasAgentProfiles && getLockedCloudHost() === null && (
        <>
          {separator}
          <PickerSettingsLink to="/agents" label={t(I18nKey.DO_AGENTS$MANAGE)} onClose={onClose} />
        </>
      )}
    </>
  );
}
