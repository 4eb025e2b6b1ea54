/*
 * Offers the agent profiles in a dropdown, with the default one on top. The form knows the default
 * as an empty string and the dropdown as a key of its own, so the value is translated on the way
 * in and on the way out.
 */
import { useTranslation } from "react-i18next";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { useAgentProfiles } from "#/hooks/agent-profiles/use-agent-profiles.ts";
import { useIsProjectAgentProfile } from "#/hooks/agent-profiles/use-is-project-agent-profile.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/**
 * Stands for the empty value among the items; it never reaches `onChange`.
 */
const DEFAULT_KEY = "__default__";

type SetupAgentProfileSelectProps = {
  /** An id; empty for the active profile. */
  value: string;
  onChange: (id: string) => void;
};

export function SetupAgentProfileSelect({ value, onChange }: SetupAgentProfileSelectProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data, isLoading, isError } = useAgentProfiles();
  const isOfProject = useIsProjectAgentProfile();
  // Profiles without an id are dropped, and so are those of a project, unless one of them is the
  // current value.
  const profiles = (data?.profiles ?? []).flatMap(({ id, name }) =>
    id && (id === value || !isOfProject({ name })) ? [{ key: id, label: name }] : [],
  );
  // An id that isn't in the list gets an item of its own below, so that the dropdown can still
  // show what is selected.
  const isKnown = !value || profiles.some(({ key }) => key === value);
  const unavailable = {
    key: value,
    label: t(I18nKey.AUTOMATIONS$UNAVAILABLE_AGENT_PROFILE, { id: value }),
  };
  return (
    <SettingsDropdownInput
      name="agent_profile_id"
      label={t(I18nKey.CHAT$AGENT_PROFILE_PLACEHOLDER)}
      items={[
        { key: DEFAULT_KEY, label: t(I18nKey.SETTINGS$PROFILE_DEFAULT) },
        ...profiles,
        ...(isKnown ? [] : [unavailable]),
      ]}
      selectedKey={value || DEFAULT_KEY}
      isLoading={isLoading}
      isDisabled={isError}
      onSelectionChange={(key) => onChange(key === DEFAULT_KEY ? "" : (key ?? ""))}
    />
  );
}
