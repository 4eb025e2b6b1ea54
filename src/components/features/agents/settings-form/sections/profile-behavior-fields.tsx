/*
 * Embeds the shared settings page for one section of the schema, without a save button of its own.
 * What the profile has stored is used twice: turned into form values that override the initial
 * ones, and laid over the settings to infer which view to begin with. Without stored values both
 * come from the settings. Saving is left to the parent, which receives the page's save control.
 */
import type { SettingsSchema } from "@velquin/agent-server-client";
import { useState } from "react";
import type { Settings } from "#/api/settings/settings.ts";
import { SdkSectionPage } from "#/components/blocks/settings-form/sdk-section-page.tsx";
import type { SettingsSaveControl } from "#/components/blocks/settings-form/settings-save-control.ts";
import { Typography } from "#/ui/typography.tsx";
import {
  PROFILE_BEHAVIOR_EXCLUDED_KEYS,
  profileSectionToFormValues,
} from "#/utils/settings-schema/profile-behavior.ts";
import { inferInitialView } from "#/utils/settings-schema/settings-form.ts";

export type BehaviorSectionKey = "condenser" | "verification";

const toSources = (sectionKey: BehaviorSectionKey) => [
  {
    settingsSource: "agent_settings" as const,
    sectionKeys: [sectionKey],
    excludeKeys: PROFILE_BEHAVIOR_EXCLUDED_KEYS,
  },
];
/**
 * Built once per section, outside the component, so that the page gets the same array on each
 * render.
 */
const SOURCES = { condenser: toSources("condenser"), verification: toSources("verification") };

/** A section that profiles and settings have in common, filled from the profile if that has one. */
export function ProfileBehaviorFields({
  sectionKey,
  title,
  schema,
  stored,
  onSaveControlChange,
}: {
  sectionKey: BehaviorSectionKey;
  title: string;
  schema: SettingsSchema;
  /**
   * Null or undefined means that the profile has nothing of its own for this section.
   */
  stored: Record<string, unknown> | null | undefined;
  onSaveControlChange: (control: SettingsSaveControl) => void;
}) {
  // Worked out on the first render only. A later change of stored doesn't alter these values;
  // showing another profile takes a new mount, for example through a different key.
  const [initialValues] = useState(() =>
    stored ? profileSectionToFormValues(schema, sectionKey, stored) : undefined,
  );
  // Replaces just this section in a copy of the settings. The passed object is left as it is, and
  // the other agent settings still count.
  const getInitialView = (settings: Settings, filteredSchema: SettingsSchema | null | undefined) =>
    inferInitialView(
      stored
        ? { ...settings, agent_settings: { ...settings.agent_settings, [sectionKey]: stored } }
        : settings,
      filteredSchema,
    );
  return (
    <div className="flex flex-col gap-3">
      <Typography.H2 className="text-text-tertiary text-sm">{title}</Typography.H2>
      <SdkSectionPage
        testId={`agent-${sectionKey}`}
        settingsSources={SOURCES[sectionKey]}
        embedded
        hideSaveButton
        initialValueOverrides={initialValues}
        markInitialOverridesDirty={false}
        getInitialView={getInitialView}
        onSaveControlChange={onSaveControlChange}
      />
    </div>
  );
}
