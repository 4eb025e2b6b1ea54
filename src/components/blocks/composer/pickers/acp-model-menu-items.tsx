/*
 * Renders the menu for the model and the reasoning effort of an ACP agent. When the picker has
 * models to offer, a click sends the new value with the conversation's id and closes the menu;
 * otherwise the name of the model stands there as plain text. In both lists null means the agent's
 * own default. The link to the agents is independent of this and needs only that no cloud host is
 * locked.
 */
import { useTranslation } from "react-i18next";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { Separator } from "#/components/shared/menu/separator.tsx";
import { useSwitchAcpEffort, useSwitchAcpModel } from "#/hooks/acp/use-switch-acp-setting.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { PickerCaption, PickerRow, PickerSettingsLink } from "./picker-menu-parts.tsx";
import type { AcpModelPickerState } from "./use-acp-model-picker.ts";

function EffortChoices({
  picker: { effortChoices, agentDefaultEffortLabel, selectedEffort, switchConversationId },
  onClose,
}: {
  picker: AcpModelPickerState;
  onClose: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutate } = useSwitchAcpEffort();
  // Both the visible caption and the accessible name of the group.
  const caption = t(I18nKey.SCHEMA$LLM$REASONING_EFFORT$LABEL);
  // The default comes first and is left out when it has no label. With a label and two efforts
  // there are three buttons, and the first is pressed while selectedEffort is null.
  const choices: { value: string | null; label: string }[] = [
    ...(agentDefaultEffortLabel ? [{ value: null, label: agentDefaultEffortLabel }] : []),
    ...effortChoices,
  ];
  return (
    <>
      <PickerCaption>{caption}</PickerCaption>
      <div role="group" aria-label={caption} className="flex flex-wrap gap-1 px-2 pb-1">
        {choices.map(({ value, label }) => (
          <button
            key={value ?? ""}
            type="button"
            aria-pressed={value === selectedEffort}
            onClick={() => {
              // Choosing the current effort again sends nothing, but still closes the menu.
              if (value !== selectedEffort) mutate({ conversationId: switchConversationId, value });
              onClose();
            }}
            className={cn(
              "border-border hover:bg-interactive-hover cursor-pointer rounded-full border px-2.5 py-1 text-xs",
              value === selectedEffort && "bg-interactive-selected border-contrast/40",
            )}
          >
            {label}
          </button>
        ))}
      </div>
    </>
  );
}

/** The models of an external agent, in a menu of the host's. */
export function AcpModelMenuItems({
  picker,
  onClose,
}: {
  picker: AcpModelPickerState;
  onClose: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutate } = useSwitchAcpModel();
  const { showAcpPicker, displayModel, agentDefaultLabel, selectedModelId } = picker;
  // Null is a real choice here, compared with selectedModelId and sent like any other id. As a key
  // it becomes an empty string, so no model may have an empty id as well.
  const choices: { id: string | null; label: string }[] = [
    ...(agentDefaultLabel ? [{ id: null, label: agentDefaultLabel }] : []),
    ...picker.availableAcpModels,
  ];
  return (
    <>
      {showAcpPicker && (
        <>
          <PickerCaption>{t(I18nKey.MODEL$AVAILABLE_MODELS)}</PickerCaption>
          {choices.map(({ id, label }) => (
            <PickerRow
              key={id ?? ""}
              name={label}
              isCurrent={id === selectedModelId}
              onSelect={() => {
                // After a model has been picked, the default's null differs from selectedModelId
                // and is sent as the value null, which takes the choice back.
                if (id !== selectedModelId) {
                  mutate({ conversationId: picker.switchConversationId, value: id });
                }
                // Closes at once, without waiting for the outcome of the mutation.
                onClose();
              }}
            />
          ))}
          {picker.effortChoices.length > 0 && <EffortChoices picker={picker} onClose={onClose} />}
        </>
      )}
      {!showAcpPicker && displayModel && (
        <p className="p-2 text-sm wrap-anywhere">{displayModel}</p>
      )}
      {getLockedCloudHost() === null && (
        <>
          {(showAcpPicker || displayModel) && <Separator inset="menu" />}
          <PickerSettingsLink
            to="/agents"
            label={t(I18nKey.SETTINGS$NAV_AGENT)}
            onClose={onClose}
          />
        </>
      )}
    </>
  );
}
