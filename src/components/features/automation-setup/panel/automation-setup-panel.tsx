/*
 * Renders the whole setup form as three cards: trigger, action and settings. The form state found
 * under `sessionId` feeds the context, and form, context and tags feed the actions, so these hooks
 * depend on each other in that order. The cards edit the shared form, while the toolbar, the draft
 * details and the test runs work through the actions. The toolbar is drawn into an element that
 * the parent owns, and the test runs take the place of the cards without unmounting them.
 */
import { ArrowDown, CalendarClock, Settings, Zap } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { SettingsSectionCard } from "#/components/blocks/automations/settings-section-card.tsx";
import { AppearancePortal } from "#/components/shared/appearance-portal.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgTerminal } from "#/icons/terminal.tsx";
import { isPageForm } from "#/stores/automation-form-sessions.ts";
import type { AutomationFormField } from "#/utils/automation-setup/form-fields.ts";
import { statusToneBannerClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";
import { DraftDetails } from "../actions/draft-details.tsx";
import { SetupToolbar } from "../actions/setup-toolbar.tsx";
import { useSetupActions } from "../actions/use-setup-actions.ts";
import { useSetupTags } from "../actions/use-setup-tags.ts";
import { ActionSection } from "../sections/action-section.tsx";
import { EventSection, TestRuns, WebhookSecretDialog } from "../later-parts.ts";
import { ScheduleSection } from "../sections/schedule-section.tsx";
import { SettingsSection } from "../sections/settings-section.tsx";
import { getStreamingClassName } from "../form/setup-field.tsx";
import { useSetupContext } from "../form/use-setup-context.ts";
import { type SetupForm, useSetupForm } from "../form/use-setup-form.ts";

/**
 * Decides whether the trigger card carries the note that the agent filled something in. It holds
 * the fields of both kinds, schedule and event, so the note doesn't depend on which of the two
 * sections is shown. A trigger field that is left out here can't bring up the note.
 */
const TRIGGER_FIELDS: readonly AutomationFormField[] = [
  "triggerKind",
  "frequency",
  "time",
  "scheduleDateTime",
  "timezone",
  "weekday",
  "customSchedule",
  "eventSource",
  "eventKey",
  "eventFilter",
];
/**
 * The same for the settings card. A field belongs in the list of the card that shows it, or the
 * note appears on the wrong one.
 */
const SETTINGS_FIELDS: readonly AutomationFormField[] = [
  "name",
  "runAsUserId",
  "factoryId",
  "showTimeout",
  "timeoutSeconds",
];
/**
 * The same for the action card, again across all kinds of action and not just the chosen one.
 */
const ACTION_FIELDS: readonly AutomationFormField[] = [
  "kind",
  "prompt",
  "repository",
  "pluginSource",
  "pluginRef",
  "pluginList",
  "pluginConfig",
  "customCode",
  "entrypoint",
  "setupScriptPath",
  "setupScript",
  "model",
  "agentProfileId",
];

/**
 * `as const` keeps each `value` as the literal "cron" or "event", so that it can be passed on as a
 * `triggerKind` without a cast.
 */
const TRIGGER_CHOICES = [
  {
    value: "cron",
    Icon: CalendarClock,
    titleKey: I18nKey.AUTOMATION_SETUP$SCHEDULE,
    descriptionKey: I18nKey.AUTOMATION_SETUP$SCHEDULE_DESCRIPTION,
  },
  {
    value: "event",
    Icon: Zap,
    titleKey: I18nKey.AUTOMATIONS$DETAIL$TRIGGER_EVENT,
    descriptionKey: I18nKey.AUTOMATION_SETUP$EVENT_DESCRIPTION,
  },
] as const;

/**
 * Two real radio inputs, hidden from view but not from the keyboard or a screen reader; the label
 * around each draws its checked and focused look. What is checked comes from the form's values and
 * not from local state, so a change of `triggerKind` from elsewhere moves the choice too.
 */
function TriggerKindChoice({ form }: { form: SetupForm }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <fieldset
      className={cn("grid gap-3 @lg:grid-cols-2", getStreamingClassName(form, "triggerKind"))}
    >
      <legend className="sr-only">{t(I18nKey.AUTOMATIONS$DETAIL$TRIGGER)}</legend>
      {TRIGGER_CHOICES.map(({ value, Icon, titleKey, descriptionKey }) => (
        <label
          key={value}
          className="border-border-subtle has-checked:border-contrast/40 has-checked:bg-surface-raised has-focus-visible:outline-focus flex cursor-pointer gap-3 rounded-lg border p-3 text-sm has-focus-visible:outline-2"
        >
          <input
            type="radio"
            name="setup-trigger"
            checked={form.values.triggerKind === value}
            onChange={() => form.edit({ triggerKind: value })}
            className="sr-only"
          />
          <Icon className="text-muted mt-0.5 size-4 shrink-0" aria-hidden />
          <span className="flex flex-col gap-0.5">
            <span className="text-contrast">{t(titleKey)}</span>
            <span className="text-muted text-xs">{t(descriptionKey)}</span>
          </span>
        </label>
      ))}
    </fieldset>
  );
}

type AutomationSetupPanelProps = {
  /** Of the form: a conversation's id, or that of the page without one. */
  sessionId: string;
  /** Where the buttons stand. */
  toolbar: HTMLElement | null;
  /**
   * Handed on to the event section, the only part of the panel that asks the agent by itself.
   */
  onAskAgent: (text: string) => void;
};

/** The form in which an automation is defined, by the user and by his agent. */
export function AutomationSetupPanel({
  sessionId,
  toolbar,
  onAskAgent,
}: AutomationSetupPanelProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const form = useSetupForm(sessionId);
  const context = useSetupContext(form);
  // A page form has no conversation behind it, so its id must not be passed on as one; null stands
  // for that.
  const tags = useSetupTags(isPageForm(sessionId) ? null : sessionId);
  const actions = useSetupActions(form, context, tags);
  // Set by the toolbar's test button and by the draft details, and taken back by the runs' own
  // back button. It lives as long as this panel is mounted.
  const [areRunsShown, setAreRunsShown] = useState(false);
  const { isEditing } = context;
  const { session, values } = form;
  const { serverDraft } = actions;

  // One field by the agent is enough: if he filled in `timezone` and the user the rest, the
  // trigger card still has the note. With none, undefined leaves the card without it.
  const getGroupNote = (fields: readonly AutomationFormField[]) =>
    fields.some(form.isByAgent) ? t(I18nKey.AUTOMATION_SETUP$FILLED_BY_VELQUIN) : undefined;
  // Everything but "event" counts as a schedule, so a form without a chosen kind shows the
  // schedule section and the calendar icon while neither radio is checked.
  const isEvent = values.triggerKind === "event";

  // The toolbar waits until its container exists. The runs belong to the automation being edited,
  // or else to the one made from the draft; the id is empty while there is neither. The hidden
  // cards also drop their `flex` class, since a class that sets `display` can win over the
  // `hidden` attribute.
  return (
    <div className="@container mx-auto flex w-full max-w-3xl flex-col gap-4 p-4">
      {toolbar && (
        <AppearancePortal container={toolbar}>
          <SetupToolbar
            actions={actions}
            isEditing={isEditing}
            onTest={() => {
              // The runs come into view before the test is started, so the user doesn't look at
              // the form while the request is under way.
              setAreRunsShown(true);
              void actions.test();
            }}
          />
        </AppearancePortal>
      )}
      {actions.secret && (
        <WebhookSecretDialog webhook={actions.secret} onDone={actions.closeSecret} />
      )}
      {areRunsShown && (
        <TestRuns
          automationId={session.editingAutomationId ?? session.materializedAutomationId ?? ""}
          actions={actions}
          onBack={() => setAreRunsShown(false)}
        />
      )}
      {/* Stays while the runs are shown: nothing in it gets lost. */}
      <div hidden={areRunsShown} className={cn(!areRunsShown && "flex flex-col gap-4")}>
        {serverDraft && (
          <DraftDetails
            draft={serverDraft}
            actions={actions}
            onViewRuns={() => setAreRunsShown(true)}
          />
        )}
        {actions.isDraftMissing && (
          <p
            role="status"
            className={cn("rounded-lg p-3 text-sm", statusToneBannerClassName.warning)}
          >
            {t(I18nKey.AUTOMATION_SETUP$DRAFT_MISSING)}
          </p>
        )}
        <SettingsSectionCard
          icon={isEvent ? Zap : CalendarClock}
          title={t(I18nKey.AUTOMATIONS$DETAIL$TRIGGER)}
          meta={getGroupNote(TRIGGER_FIELDS)}
        >
          <TriggerKindChoice form={form} />
          {isEvent ? (
            <EventSection
              form={form}
              context={context}
              webhook={actions.webhook}
              payload={actions.payload}
              onPayloadChange={actions.setPayload}
              onAskAgent={onAskAgent}
            />
          ) : (
            <ScheduleSection form={form} />
          )}
        </SettingsSectionCard>
        <ArrowDown className="text-muted -my-2 size-4 self-center" aria-hidden />
        <SettingsSectionCard
          icon={SvgTerminal}
          title={t(I18nKey.AUTOMATIONS$SECTION$ACTION)}
          meta={getGroupNote(ACTION_FIELDS)}
        >
          <ActionSection form={form} context={context} promptError={actions.getError("prompt")} />
        </SettingsSectionCard>
        <SettingsSectionCard
          icon={Settings}
          title={t(I18nKey.AUTOMATIONS$SECTION$SETTINGS)}
          meta={getGroupNote(SETTINGS_FIELDS)}
        >
          <SettingsSection form={form} context={context} getError={actions.getError} />
        </SettingsSectionCard>
      </div>
    </div>
  );
}
