import type { CatalogSkill } from "#/api/skills/skills-service.ts";
import { useSkillCatalog } from "#/hooks/skills/use-skill-catalog.ts";
import {
  buildPublicSkillPredicate,
  buildSkillEnablementFilter,
  profileSkillEnablement,
  setSkillEnabled,
  type SkillEnablement,
  skillEnablementEquals,
} from "#/utils/extensions/skill-enablement.ts";
import type { AgentSettingsOverride } from "../profile-to-agent-settings-override.ts";

export type SkillChoice = {
  /** Absent until the server has told them. */
  catalog: CatalogSkill[] | undefined;
  hasFailed: boolean;
  retry: () => void;
  isOn: (name: string) => boolean;
  toggle: (name: string, isOn: boolean) => void;
  isChanged: boolean;
  /** What the profile has to say; absent where it stays as it is. */
  enablement: SkillEnablement | undefined;
};

/** The skills of the agent: those of its profile, with what the user has switched since. */
export function useSkillChoice(
  override: AgentSettingsOverride | null,
  edited: SkillEnablement | null,
  onEdit: (enablement: SkillEnablement) => void,
  { enabled }: { enabled: boolean },
): SkillChoice {
  const { data: catalog, isError, refetch } = useSkillCatalog({ enabled });
  const fields = override?.agent_kind === "velquin" ? override : undefined;
  const isPublic = buildPublicSkillPredicate(catalog);
  const publicNames = catalog?.map(({ name }) => name).filter(isPublic);
  // A profile without a list has the whole catalogue, which only the server knows.
  const loaded =
    fields?.public_skills || publicNames
      ? profileSkillEnablement(fields ?? {}, publicNames)
      : undefined;
  const current = edited ?? loaded;
  return {
    catalog,
    hasFailed: isError && !catalog,
    retry: () => void refetch(),
    isOn: current ? buildSkillEnablementFilter(current, isPublic) : () => false,
    toggle: (name, isOn) => current && onEdit(setSkillEnabled(current, name, isOn, isPublic)),
    isChanged: Boolean(edited && loaded && !skillEnablementEquals(edited, loaded)),
    enablement: edited ?? (fields?.public_skills ? loaded : undefined),
  };
}
