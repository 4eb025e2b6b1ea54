/*
 * Draws a settings form from the backend's schemas, or a loading state or notice when it can't.
 * SdkSectionPage gives the page an identity, SectionPage reads settings and schemas and decides
 * what may be shown, and SectionForm draws the fields of the current view. Edits live in
 * SectionPage, while useSectionForm combines them with the stored settings and handles saving. A
 * change runs from SchemaField through changeField into those edits and back down as values.
 */
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import type { Settings } from "#/api/settings/settings.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useReadSettingsAgain } from "#/hooks/settings/use-read-settings-again.ts";
import {
  useAgentSettingsSchema,
  useConversationSettingsSchema,
} from "#/hooks/settings/use-settings-schema.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import type { FormValue, FormValues } from "#/utils/settings-schema/field-values.ts";
import type { SettingsView } from "#/utils/settings-schema/settings-fields.ts";
import { getVisibleSettingsSections } from "#/utils/settings-schema/settings-form.ts";
import { SchemaField } from "./schema-field.tsx";
import { getSchemaUnavailableMessage } from "./schema-unavailable-message.ts";
import {
  type FormSections,
  resolveFormSections,
  type SettingsSourceEntry,
} from "./section-form.ts";
import { SettingsLoading } from "./settings-loading.tsx";
import { SettingsNotice } from "./settings-notice.tsx";
import {
  type FormEdits,
  NO_EDITS,
  type SectionFormOptions,
  useSectionForm,
} from "./use-section-form.ts";
import { ViewToggle } from "./view-toggle.tsx";

export type SettingsHeaderProps = {
  values: FormValues;
  isDisabled: boolean;
  view: SettingsView;
  /** Takes any key, also one that no schema has. */
  onChange: (key: string, value: FormValue) => void;
};

export type SdkSectionPageProps = SectionFormOptions & {
  settingsSources: readonly SettingsSourceEntry[];
  /** Stands above the fields. */
  header?: (props: SettingsHeaderProps) => ReactNode;
  /** Fills its container, as in a dialog. */
  embedded?: boolean;
  testId?: string;
};

/**
 * One shared set, so entries without exclusions don't get a new one on each render.
 */
const NO_EXCLUDED_KEYS: ReadonlySet<string> = new Set();

/** Their cells span the whole width. */
const FIELD_FULL_WIDTH_KEYS = new Set(["verification.critic_api_key"]);

/** A form over sections of the settings, drawn from the schema with which the backend describes them. */
export function SdkSectionPage(props: SdkSectionPageProps) {
  const { backend, orgId } = useActiveBackend();
  // Only the source and section keys go into the identity. A caller may therefore pass a new array
  // on each render, or change what is excluded, without the typed text being lost.
  const owned = props.settingsSources.map((entry) => [entry.settingsSource, entry.sectionKeys]);
  // What was typed for other settings, or for those of another backend, is of no use here.
  const identity = [backend.id, backend.connectionRevision, orgId, props.scope, owned];
  // When any part of the identity changes, say orgId from "a" to "b", React mounts a new
  // SectionPage, whose edits start at NO_EDITS.
  return <SectionPage key={JSON.stringify(identity)} {...props} />;
}

function SectionPage(props: SdkSectionPageProps) {
  const { settingsSources, scope } = props;
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: settings, isLoading } = useSettings(scope);
  // Both hooks run even if the form uses one source, as hooks must be called in the same order on
  // every render.
  const schemas = {
    agent_settings: useAgentSettingsSchema(settings?.agent_settings_schema),
    conversation_settings: useConversationSettingsSchema(settings?.conversation_settings_schema),
  };
  const readAgain = useReadSettingsAgain(scope);
  // Not in the form, which learns of newly stored settings later: what was just saved would flicker.
  const [edits, setEdits] = useState(NO_EDITS);

  // Just the schemas this form uses can hold it up; a slow or failed one of the other source
  // doesn't matter.
  const own = settingsSources.map(({ settingsSource }) => schemas[settingsSource]);
  if (isLoading || own.some((schema) => schema.isLoading)) {
    return <SettingsLoading onRetry={readAgain} />;
  }
  // Used in two ways: alone, when there are no settings or only defaults, and above the form for
  // other substitutes. An empty reason falls back to the general error text.
  const unreadable = (
    <SettingsNotice
      testId="settings-unreadable"
      text={settings?.substitute_reason || t(I18nKey.SETTINGS$FETCH_ERROR)}
      onRetry={readAgain}
    />
  );
  // Defaults in place of the user's own settings would be saved with the first change.
  if (!settings || settings.is_substitute === "defaults") return unreadable;

  const sections = resolveFormSections(settingsSources, {
    agent_settings: schemas.agent_settings.data,
    conversation_settings: schemas.conversation_settings.data,
  });
  if (!sections) {
    // No error is found when the schemas arrived but have no section for this form. The message
    // then has no status to go by.
    const error = own.find((schema) => schema.error)?.error;
    return (
      <SettingsNotice
        testId="sdk-schema-unavailable"
        text={getSchemaUnavailableMessage(error, t(I18nKey.SETTINGS$SDK_SCHEMA_UNAVAILABLE))}
        onRetry={readAgain}
      />
    );
  }
  return (
    <SectionForm
      {...props}
      notice={settings.is_substitute && unreadable}
      settings={settings}
      sections={sections}
      edits={edits}
      setEdits={setEdits}
    />
  );
}

type SectionFormProps = SdkSectionPageProps & {
  /**
   * False or empty when the settings are the real ones, so nothing is drawn.
   */
  notice: ReactNode;
  settings: Settings;
  sections: FormSections;
  edits: FormEdits;
  /**
   * Takes a function of the latest edits, so that two changes in a row build on each other and
   * neither is lost.
   */
  setEdits: (change: (edits: FormEdits) => FormEdits) => void;
};

function SectionForm({
  notice,
  settings,
  sections,
  edits,
  setEdits,
  header,
  embedded = false,
  testId = "sdk-section-settings-screen",
  ...options
}: SectionFormProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The options are whatever props weren't taken out above, among them scope and hideSaveButton.
  // The edits go in as a pair of value and setter, since their state is held by the parent.
  const form = useSectionForm(settings, sections, [edits, setEdits], options);
  const { view, offeredViews, isSaving } = form;
  return (
    <div
      data-testid={testId}
      className={cn("flex flex-col gap-6", embedded && "h-full min-h-0 flex-1")}
    >
      {notice}
      <ViewToggle
        view={view}
        setView={form.setView}
        showBasic={offeredViews.basic}
        showAdvanced={offeredViews.advanced}
        showAll={offeredViews.all}
      />
      {header?.({ values: form.values, isDisabled: false, view, onChange: form.changeAny })}
      {sections.entries.map(({ settingsSource, schema, excludeKeys = NO_EXCLUDED_KEYS }, index) => {
        // Values are looked up per source, as both sources may use the same key for different
        // settings.
        const values = form.getValues(settingsSource);
        // Visibility is worked out on each render from the current values and view. The index is
        // part of the React key because two entries can share a section key: "0 verification" and
        // "1 verification" stay apart.
        return getVisibleSettingsSections(schema, values, view, excludeKeys).map((section) => (
          <div key={`${index} ${section.key}`} className="grid gap-6 xl:grid-cols-2">
            {section.fields.map((field) => (
              <div
                key={field.key}
                className={cn("min-w-0", FIELD_FULL_WIDTH_KEYS.has(field.key) && "xl:col-span-2")}
              >
                <SchemaField
                  field={field}
                  value={values[field.key]}
                  isDisabled={false}
                  onChange={(value) => form.changeField(settingsSource, field.key, value)}
                />
              </div>
            ))}
          </div>
        ));
      })}
      {!options.hideSaveButton && (
        <BrandButton
          testId="save-button"
          type="button"
          variant="primary"
          isDisabled={isSaving || !form.isDirty}
          onClick={form.save}
          className="self-start"
        >
          {t(isSaving ? I18nKey.SETTINGS$SAVING : I18nKey.SETTINGS$SAVE_CHANGES)}
        </BrandButton>
      )}
    </div>
  );
}
