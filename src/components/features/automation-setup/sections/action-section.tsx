/*
 * Renders what a run of the automation does, in one of three shapes. If the form's session carries
 * an existing plugin spec, a plugin configuration editor stands in place of everything else;
 * otherwise form.values.kind picks a card for a script or a card for a prompt. The button in the
 * heading flips the kind through form.edit, and the next render swaps the card. Edited values live
 * in the form and permissions in the context, so no component here keeps state of its own.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { parsePluginConfig } from "#/utils/automation-setup/request-bodies.ts";
import { cn } from "#/utils/cn.ts";
import { AgentMark, getStreamingClassName, SetupTextArea } from "../form/setup-field.tsx";
import type { SetupContext } from "../form/use-setup-context.ts";
import type { SetupForm } from "../form/use-setup-form.ts";
import { CustomScriptEditor, ProfilePickers } from "../later-parts.ts";
import { ExistingBundleNotice } from "./existing-bundle-notice.tsx";
import { PluginRows } from "./plugin-rows.tsx";
import { RepositoryDrawer } from "./repository-drawer.tsx";

type ActionSectionProps = {
  form: SetupForm;
  context: SetupContext;
  /** What the backend says of the prompt. */
  promptError?: string;
};

/** An existing automation whose program a plugin brings: only its configuration can change. */
function PluginConfig({ form, context }: ActionSectionProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Sets both the read-only state of the text area and the help text under it, so the two agree.
  const { pluginConfigEditable } = context;
  // May be undefined at each step; without a source the line above the editor is left out.
  const source = form.session.existingPluginSpec?.plugin?.source;
  // Parsed anew on each render, so the error follows the typing. Null means that the text can't be
  // used; the parsed result itself isn't kept.
  const isValid = parsePluginConfig(form.values.pluginConfig) !== null;
  return (
    <>
      {source && <bdi className="text-muted text-sm wrap-anywhere">{source}</bdi>}
      <SetupTextArea
        form={form}
        field="pluginConfig"
        label={t(I18nKey.AUTOMATION_SETUP$PLUGIN_CONFIG)}
        error={isValid ? undefined : t(I18nKey.AUTOMATION_SETUP$PLUGIN_CONFIG_INVALID)}
        isCode
        isReadOnly={!pluginConfigEditable}
        className="max-h-144 min-h-56"
      />
      <p className="text-muted text-xs">
        {t(
          pluginConfigEditable
            ? I18nKey.AUTOMATION_SETUP$PLUGIN_CONFIG_HELP
            : I18nKey.AUTOMATION_SETUP$PLUGIN_CONFIG_UNAVAILABLE,
        )}
      </p>
    </>
  );
}

/**
 * Fades in when it is mounted. The two cards below have different keys because React would
 * otherwise reuse the same div on a switch of kind, and the fade would not run again.
 */
const Card = ({ children }: { children: ReactNode }) => (
  <div className="border-control bg-base-secondary rounded-lg border transition-opacity duration-150 motion-reduce:transition-none starting:opacity-0">
    {children}
  </div>
);

/** What a run does. */
export function ActionSection(props: ActionSectionProps) {
  const { form, context, promptError } = props;
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Hooks must stay above this return, since React needs the same hooks in the same order on each
  // render.
  if (form.session.existingPluginSpec) return <PluginConfig {...props} />;

  // A kind other than "custom" counts as a prompt.
  const isCustom = form.values.kind === "custom";
  const prompt = t(I18nKey.AUTOMATIONS$PROMPT);
  // Built once and placed in whichever card is drawn. The fallback's height goes with isLabelled:
  // h-13 with labels, h-8 without.
  const pickers = (
    <ProfilePickers
      fallback={<div className={isCustom ? "h-13" : "h-8"} />}
      form={form}
      offersAgentProfiles={context.agentProfilesOffered}
      isLabelled={isCustom}
    />
  );
  // The heading names the current kind and the button the other one. While an existing automation
  // is edited the button is left out, so the kind can't be switched here.
  return (
    <>
      <div
        className={cn(
          "flex items-center justify-between gap-2 text-sm",
          getStreamingClassName(form, "kind"),
        )}
      >
        <span>
          {isCustom ? t(I18nKey.AUTOMATION_SETUP$CUSTOM_PYTHON) : prompt}
          <AgentMark form={form} field={isCustom ? "customCode" : "prompt"} />
        </span>
        {!context.isEditing && (
          <BrandButton
            type="button"
            variant="tertiary"
            onClick={() => form.edit({ kind: isCustom ? "prompt" : "custom" })}
          >
            {isCustom ? prompt : t(I18nKey.AUTOMATION_SETUP$TYPE_CUSTOM)}
          </BrandButton>
        )}
      </div>
      {isCustom ? (
        <Card key="custom">
          {context.usesExistingBundle ? (
            <ExistingBundleNotice form={form} isReadOnly={context.isEditing} />
          ) : (
            <CustomScriptEditor form={form} />
          )}
          <div className="px-3 pb-2">{pickers}</div>
        </Card>
      ) : (
        <Card key="prompt">
          <div className="p-1">
            <SetupTextArea
              form={form}
              field="prompt"
              label={prompt}
              isLabelHidden
              placeholder={t(I18nKey.HOME$AUTOMATE_PROMPT_PLACEHOLDER)}
              error={promptError}
              className="max-h-100 min-h-30 border-transparent"
            />
            {pickers}
          </div>
          <RepositoryDrawer form={form} context={context} />
        </Card>
      )}
      {!isCustom && <PluginRows form={form} isReadOnly={context.isEditing} />}
    </>
  );
}
