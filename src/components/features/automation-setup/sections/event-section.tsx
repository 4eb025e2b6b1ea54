/*
 * Edits the trigger of an automation that is started by events: the source, the keys to listen
 * for, an optional filter and a payload for test runs. The chosen source decides which keys are
 * suggested, and a source outside the list brings up the webhook fields. Source, keys and filter
 * are kept in the shared form, the webhook's settings in a state of their own, and the payload
 * with the parent. Changing the source therefore has to keep form and webhook in step, which is
 * the task of setSource.
 */
import { Info, Sparkles } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { OptionalTag } from "#/components/shared/inputs/optional-tag.tsx";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgXMark } from "#/icons/x-mark.tsx";
import { DEFAULT_EVENT_SOURCE } from "#/utils/automation-setup/event-trigger.ts";
import {
  reportedEventKeys,
  reportedEventOptions,
} from "#/utils/automations/automation-event-sources.ts";
import { formatIntegrationName } from "#/utils/automations/describe-trigger.ts";
import { formControlMultilineFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { AgentMark, getStreamingClassName, SetupTextArea } from "../form/setup-field.tsx";
import type { SetupContext } from "../form/use-setup-context.ts";
import type { SetupForm } from "../form/use-setup-form.ts";
import { CustomWebhookFields } from "./custom-webhook-fields.tsx";
import { EventKeyPicker } from "./event-key-picker.tsx";
import type { CustomWebhookState } from "../form/use-custom-webhook.ts";

/** Until the backend says which it delivers. */
const DEFAULT_SOURCES = ["github", "azure_devops", "bitbucket_data_center", "jira_dc"];

/** No source is called like that. */
const CUSTOM_KEY = "+";

/**
 * Ignores letter case and outer blanks: "Jira_DC " equals "jira_dc".
 */
const isSame = (one: string, other: string): boolean =>
  one.trim().toLowerCase() === other.trim().toLowerCase();

type EventSectionProps = {
  form: SetupForm;
  context: SetupContext;
  webhook: CustomWebhookState;
  /** The event with which a test runs. */
  payload: string;
  /**
   * The parent owns the payload; it isn't one of the form's values.
   */
  onPayloadChange: (payload: string) => void;
  onAskAgent: (text: string) => void;
};

function EventSourceField({
  form,
  sources,
  webhook,
}: Pick<EventSectionProps, "form" | "webhook"> & { sources: readonly string[] }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { eventSource } = form.values;
  // Accepts the raw source as well as its display name, because the input shows the latter and
  // reports it back as text.
  const findSource = (text: string) =>
    sources.find((source) => isSame(source, text) || isSame(formatIntegrationName(source), text));
  // Refers to the source before a change; setSource compares it with the next one.
  const known = findSource(eventSource);

  function setSource(text: string): void {
    // Typed text that names a listed source is stored in the list's spelling; anything else is
    // stored as typed.
    const next = findSource(text) ?? text;
    // The input may report text that resolves to the current source. Going on would reset the
    // webhook or the key without a real change.
    if (next === eventSource) return;
    const isNextKnown = findSource(next) !== undefined;
    // Touches the checkbox only when a listed source is entered or left. From "github" to
    // "githubx" it is switched on, and back again off; from "githubx" to "githubxy" nothing
    // happens, so a user who has cleared it isn't overruled with each letter.
    if (isNextKnown || known) webhook.setField({ isEnabled: !isNextKnown });
    // Metadata on eventKey is taken as the sign that the key was set on purpose.
    const isKeyChosen = form.session.fieldMetadata?.eventKey !== undefined;
    // The first key is one of the first source's.
    if (isSame(eventSource, DEFAULT_EVENT_SOURCE) && !isKeyChosen) {
      // Source and key change in a single edit, so the old source's key is never paired with the
      // new source. A key that was chosen stays.
      form.edit({ eventSource: next, eventKey: "" }, ["eventKey"]);
    } else form.edit({ eventSource: next });
  }

  const items = [
    ...sources.map((source) => ({ key: source, label: formatIntegrationName(source) })),
    {
      key: CUSTOM_KEY,
      label: t(I18nKey.AUTOMATION_SETUP$TYPE_CUSTOM),
      // Pressing this item empties the source so that a name can be typed. Its key never becomes
      // the selected one, as selectedKey is either a listed source or null.
      onPress() {
        setSource("");
        // Needed beside setSource, which returns early if the source is empty already and leaves
        // the webhook alone when moving from one unlisted source to another.
        webhook.setField({ isEnabled: true });
      },
    },
  ];

  // A listed source is shown by its display name, other text just as it was typed.
  return (
    <div className="flex flex-col gap-1.5">
      <SettingsDropdownInput
        testId="setup-eventSource"
        ariaLabel={t(I18nKey.AUTOMATION_SETUP$EVENT_SOURCE)}
        label={
          <>
            {t(I18nKey.AUTOMATION_SETUP$EVENT_SOURCE)}
            <AgentMark form={form} field="eventSource" />
          </>
        }
        items={items}
        selectedKey={known ?? null}
        inputValue={known ? formatIntegrationName(known) : eventSource}
        onInputChange={setSource}
        allowsCustomValue
        placeholder={t(I18nKey.AUTOMATION_SETUP$EVENT_SOURCE_CUSTOM_PLACEHOLDER)}
        wrapperClassName={cn(getStreamingClassName(form, "eventSource"))}
      />
      <p className="text-muted flex gap-1.5 text-xs">
        <Info className="mt-px size-3.5 shrink-0" aria-hidden />
        {t(I18nKey.AUTOMATION_SETUP$EVENT_PUBLIC_URL_NOTICE)}
      </p>
    </div>
  );
}

/**
 * Plain text that is passed on unparsed; the details element does its own opening and closing, so
 * no state is needed.
 */
function TestPayload({
  payload,
  onPayloadChange,
}: Pick<EventSectionProps, "payload" | "onPayloadChange">) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <details>
      <summary className="w-fit cursor-pointer text-sm">
        {t(I18nKey.AUTOMATION_SETUP$TEST_EVENT_PAYLOAD)}
      </summary>
      <label className="mt-2 flex flex-col gap-1.5">
        <span className="text-muted text-xs">
          {t(I18nKey.AUTOMATION_SETUP$TEST_EVENT_PAYLOAD_DESCRIPTION)}
        </span>
        <textarea
          data-testid="setup-payload"
          value={payload}
          onChange={({ target }) => onPayloadChange(target.value)}
          placeholder={t(I18nKey.AUTOMATION_SETUP$TEST_EVENT_PAYLOAD_PLACEHOLDER)}
          rows={8}
          dir="ltr"
          spellCheck={false}
          className={cn(formControlMultilineFieldClassName, "resize-y font-mono text-xs")}
        />
      </label>
    </details>
  );
}

/** Which events start it. */
export function EventSection({
  form,
  context,
  webhook,
  payload,
  onPayloadChange,
  onAskAgent,
}: EventSectionProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { eventSource, eventKey, eventFilter } = form.values;
  const { capabilities, isEditing } = context;
  const [isFilterOpen, setIsFilterOpen] = useState(false);
  // Three things can show the filter: the button, text that isn't blank, and an agent that is
  // writing it at the moment. The last makes the field visible before its first character arrives.
  const showsFilter =
    isFilterOpen || eventFilter.trim() !== "" || form.streamingField === "eventFilter";

  // An empty list counts like missing capabilities, so the dropdown always has sources to offer.
  const sources = capabilities?.eventSources.length ? capabilities.eventSources : DEFAULT_SOURCES;
  const suggested = reportedEventOptions(capabilities, eventSource);
  // Keys that come with a full option are left out here, or the picker would list them twice.
  const others = reportedEventKeys(capabilities, eventSource).filter(
    (key) => !suggested.some((option) => option.key === key),
  );
  // Options with labels lead, and bare keys follow with the key as label. If "push" has an option
  // and "push" and "fork" are reported as keys, only "fork" is appended.
  const options = [...suggested, ...others.map((key) => ({ key, label: key, group: "" }))];
  const filterLabel = t(I18nKey.AUTOMATION_SETUP$EVENT_FILTER);

  // The webhook fields wait for a source that isn't blank, so after a press on the custom item
  // they appear with the first letter typed. When an existing automation is edited, a notice takes
  // the place of the test payload.
  return (
    <div className="flex flex-col gap-4">
      <div className="grid items-start gap-4 @2xl:grid-cols-2">
        <EventSourceField form={form} sources={sources} webhook={webhook} />
        <div className={cn("flex flex-col gap-2.5", getStreamingClassName(form, "eventKey"))}>
          <span className="text-sm">
            {t(I18nKey.AUTOMATION_SETUP$EVENT_KEY)}
            <AgentMark form={form} field="eventKey" />
          </span>
          <EventKeyPicker
            value={eventKey}
            options={options}
            onChange={(value) => form.edit({ eventKey: value })}
          />
          <div className="flex flex-wrap gap-2">
            {!showsFilter && (
              <BrandButton type="button" variant="tertiary" onClick={() => setIsFilterOpen(true)}>
                {t(I18nKey.AUTOMATION_SETUP$ADD_FILTER)}
              </BrandButton>
            )}
            <BrandButton
              type="button"
              variant="tertiary"
              startContent={<Sparkles className="size-4" aria-hidden />}
              onClick={() => onAskAgent(t(I18nKey.AUTOMATION_SETUP$ASK_AGENT_EVENT_PROMPT))}
            >
              {t(I18nKey.AUTOMATION_SETUP$ASK_AGENT)}
            </BrandButton>
          </div>
        </div>
      </div>
      {showsFilter && (
        <div className="flex items-end gap-2">
          <div className="min-w-0 flex-1">
            <SetupTextArea
              form={form}
              field="eventFilter"
              label={filterLabel}
              isCode
              className="min-h-9"
            />
          </div>
          {!form.isByAgent("eventFilter") && <OptionalTag />}
          <button
            type="button"
            aria-label={t(I18nKey.COMMON$REMOVE_NAMED, { name: filterLabel })}
            onClick={() => {
              // Both steps are needed: remaining text would keep the filter visible although it is
              // closed, and an open filter would stay visible although it is empty.
              setIsFilterOpen(false);
              form.edit({ eventFilter: "" });
            }}
            className="text-muted hover:text-contrast flex size-9 shrink-0 cursor-pointer items-center justify-center"
          >
            <SvgXMark className="size-4" aria-hidden />
          </button>
        </div>
      )}
      {eventSource.trim() !== "" && !sources.includes(eventSource.trim()) && (
        <CustomWebhookFields webhook={webhook} />
      )}
      {isEditing ? (
        <p className="text-muted text-xs">
          {t(I18nKey.AUTOMATION_SETUP$EXISTING_TEST_PAYLOAD_NOTICE)}
        </p>
      ) : (
        <TestPayload payload={payload} onPayloadChange={onPayloadChange} />
      )}
    </div>
  );
}
