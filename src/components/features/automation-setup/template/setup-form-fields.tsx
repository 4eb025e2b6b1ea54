/*
 * Draws the questions of a template from the state of the setup flow, which it reads but doesn't
 * keep itself. The kinds of action and trigger come before the fields, since choosing them goes
 * through calls of their own. Every answer goes back to the flow by name, and the fields and
 * errors to show are taken from there again.
 */
import { useTranslation } from "react-i18next";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getSetupFieldOptions, toFormValueString } from "#/manifests/setup-form.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { SetupAgentProfileSelect } from "./setup-agent-profile-select.tsx";
import { SetupFieldFrame } from "./setup-field-frame.tsx";
import { SetupFieldInput } from "./setup-field-input.tsx";
import type { SetupFlow } from "./use-setup-flow.ts";

/**
 * Imported on its own, so that the code for diagrams isn't part of this module. It is drawn only
 * for a template that has a diagram.
 */
const MermaidDiagram = createLaterComponent(
  async () => (await import("#/components/blocks/markdown/mermaid-diagram.tsx")).MermaidDiagram,
);

type KindSelectProps = {
  label: string;
  help: string | undefined;
  kinds: readonly { key: string; label: string }[];
  /**
   * Null while none is chosen; the dropdown then has no selection.
   */
  chosen: string | null;
  onChoose: (kind: string) => void;
};

/** Asks only where there is something to choose. */
function KindSelect({ label, help, kinds, chosen, onChoose }: KindSelectProps) {
  // With one kind or none there is no question, so `onChoose` isn't called from here, and the flow
  // can't rely on it to learn of a single kind.
  if (kinds.length < 2) return null;
  return (
    <SetupFieldFrame label={label} isRequired help={help}>
      <SettingsDropdownInput
        ariaLabel={label}
        items={kinds}
        selectedKey={chosen}
        isClearable={false}
        required
        onSelectionChange={(kind) => {
          // A selection without a key is dropped, so `onChoose` gets only real kinds.
          if (kind) onChoose(kind);
        }}
      />
    </SetupFieldFrame>
  );
}

/** What the template is for, and its questions. */
export function SetupFormFields({ flow }: { flow: SetupFlow }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // `answer` takes each change, keystrokes included. `checkSoon` follows when a field is left or a
  // choice is made, which spares the user a check asked for in the middle of a word. The agent
  // profile and the two kinds don't ask for it here.
  const { form, answer, checkSoon, getFieldError } = flow;
  const { request, actionKind } = form;
  // The texts come from the manifest and may run in another direction than the interface, which is
  // why they stand in `bdi` below.
  const { description, diagram, setup } = request.entry;
  // Looked up by the offered kinds, so a new kind of trigger needs its label here.
  const triggerLabels = {
    cron: t(I18nKey.SETUP$TRIGGER_SCHEDULED),
    event: t(I18nKey.AUTOMATIONS$DETAIL$TRIGGER_EVENT),
  };
  return (
    <>
      <p>
        <bdi>{description}</bdi>
      </p>
      {isFilledText(diagram) && (
        <MermaidDiagram
          source={diagram}
          fallback={null}
          // Most are one row, and push nothing away when they come.
          className="my-0 h-auto min-h-19 shrink-0"
        />
      )}
      {setup.form.note && (
        <p className="text-muted">
          <bdi>{setup.form.note}</bdi>
        </p>
      )}
      <KindSelect
        label={t(I18nKey.SETUP$ACTION_LABEL)}
        help={(actionKind && setup.actions?.[actionKind]?.help) ?? undefined}
        kinds={form.offeredActions.map((kind) => ({
          key: kind,
          label: setup.actions?.[kind]?.label ?? kind,
        }))}
        chosen={actionKind}
        onChoose={flow.chooseAction}
      />
      <KindSelect
        label={t(I18nKey.SETUP$TRIGGER_LABEL)}
        help={t(I18nKey.SETUP$TRIGGER_HELP)}
        kinds={form.offeredTriggers.map((kind) => ({ key: kind, label: triggerLabels[kind] }))}
        chosen={form.triggerKind}
        onChoose={flow.chooseTrigger}
      />
      {form.showsAgentProfile && (
        <SetupAgentProfileSelect
          value={toFormValueString(request.values.agent_profile_id)}
          onChange={(id) => answer("agent_profile_id", id)}
        />
      )}
      {form.shownFields.map(([name, field]) => (
        <SetupFieldInput
          key={name}
          name={name}
          field={field}
          value={request.values[name]}
          options={getSetupFieldOptions(name, field, form.overrides)}
          areOptionsLoading={field.type === "llm-profile" && form.areProfilesLoading}
          error={getFieldError(name)}
          onChange={(value) => answer(name, value)}
          onDone={checkSoon}
        />
      ))}
    </>
  );
}
