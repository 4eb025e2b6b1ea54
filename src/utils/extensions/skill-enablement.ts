import type { VelquinAgentProfile } from "@velquin/agent-server-client";
import { DEFAULT_ENABLED_SKILL_NAMES, SKILLS_CATALOG } from "@velquin/extensions/skills";

/** Which skills a user has chosen. */
export type SkillEnablement = {
  /** Skills of the catalogue that are on. Absent until the user has chosen: then the defaults are. */
  enabledSkills?: string[];
  /** Skills from anywhere that are off, whatever the other list says. */
  disabledSkills?: string[];
};

/** The same as settings keep it. */
type SkillSettings = { enabled_skills?: string[]; disabled_skills?: string[] };

/** The same as agent profiles keep it. There, no list of public skills stands for the whole catalogue. */
type ProfileSkillFields = { public_skills: string[]; disabled_skills: string[] };

export const CATALOG_SKILL_NAMES = SKILLS_CATALOG.map(({ name }) => name);

const catalogNames = new Set(CATALOG_SKILL_NAMES);
const defaultNames = new Set(DEFAULT_ENABLED_SKILL_NAMES);

/** Where two skills claim a command, the later one has it. */
const skillsByCommand = new Map(
  SKILLS_CATALOG.flatMap(({ name, triggers = [] }) =>
    [`/${name}`, ...triggers.filter((trigger) => trigger.startsWith("/"))].map(
      (command) => [command.toLowerCase(), name] as const,
    ),
  ),
);

export const isCatalogSkill = (name: string) => catalogNames.has(name);

export const isDefaultEnabledSkill = (name: string) => defaultNames.has(name);

/** Tells the public skills of a backend's own catalogue, or those of the built-in one. */
export function buildPublicSkillPredicate(
  catalog?: { name: string; origin?: string }[],
): (name: string) => boolean {
  if (!catalog) return isCatalogSkill;
  const names = new Set(
    catalog.filter(({ origin }) => origin === "public").map(({ name }) => name),
  );
  return (name) => names.has(name);
}

export function resolveEnabledCatalogSkills({ enabledSkills }: SkillEnablement): string[] {
  return enabledSkills ?? [...DEFAULT_ENABLED_SKILL_NAMES];
}

/** The rule by which a skill reaches an agent: public ones must be chosen, others only not refused. */
export function buildSkillEnablementFilter(
  enablement: SkillEnablement,
  isPublic = isCatalogSkill,
): (name: string) => boolean {
  const enabled = new Set(resolveEnabledCatalogSkills(enablement));
  const disabled = new Set(enablement.disabledSkills);
  return (name) => !disabled.has(name) && (!isPublic(name) || enabled.has(name));
}

function withName(names: string[], name: string, isWanted: boolean): string[] {
  if (names.includes(name) === isWanted) return names;
  return isWanted ? [...names, name] : names.filter((other) => other !== name);
}

export function setSkillEnabled(
  enablement: SkillEnablement,
  name: string,
  isEnabled: boolean,
  isPublic = isCatalogSkill,
): SkillEnablement {
  const { enabledSkills, disabledSkills = [] } = enablement;
  const isChosen = isPublic(name);
  return {
    enabledSkills: isChosen
      ? withName(resolveEnabledCatalogSkills(enablement), name, isEnabled)
      : enabledSkills,
    disabledSkills: withName(disabledSkills, name, !isEnabled && !isChosen),
  };
}

/**
 * Earlier versions only had the list of skills that are off, and all others were on. Gives the explicit
 * choice that this stood for, and nothing when there is one already.
 */
export function migrateSkillEnablement({
  enabledSkills,
  disabledSkills,
}: SkillEnablement): Required<SkillSettings> | undefined {
  if (enabledSkills) return undefined;
  const disabled = new Set(disabledSkills);
  const hasRefusedCatalogSkill = CATALOG_SKILL_NAMES.some((name) => disabled.has(name));
  return {
    enabled_skills: hasRefusedCatalogSkill
      ? CATALOG_SKILL_NAMES.filter((name) => !disabled.has(name))
      : [...DEFAULT_ENABLED_SKILL_NAMES],
    disabled_skills: [...disabled].filter((name) => !isCatalogSkill(name)),
  };
}

export function toSkillEnablement({
  enabled_skills,
  disabled_skills,
}: SkillSettings): SkillEnablement {
  return { enabledSkills: enabled_skills, disabledSkills: disabled_skills };
}

export function toMigratedSkillEnablement(settings: SkillSettings): SkillEnablement {
  const enablement = toSkillEnablement(settings);
  const migrated = migrateSkillEnablement(enablement);
  return migrated ? toSkillEnablement(migrated) : enablement;
}

export function profileSkillEnablement(
  profile: Partial<Pick<VelquinAgentProfile, "public_skills" | "disabled_skills">>,
  publicNames = CATALOG_SKILL_NAMES,
): SkillEnablement {
  return {
    enabledSkills: profile.public_skills ?? [...publicNames],
    disabledSkills: profile.disabled_skills ?? [],
  };
}

export function toProfileSkillFields(enablement: SkillEnablement): ProfileSkillFields {
  return {
    public_skills: resolveEnabledCatalogSkills(enablement),
    disabled_skills: enablement.disabledSkills ?? [],
  };
}

export function skillEnablementEquals(one: SkillEnablement, other: SkillEnablement): boolean {
  const toKey = (enablement: SkillEnablement) => {
    const { public_skills, disabled_skills } = toProfileSkillFields(enablement);
    return JSON.stringify([public_skills.toSorted(), disabled_skills.toSorted()]);
  };
  return toKey(one) === toKey(other);
}

/** The skill whose command begins the message. It comes along even when the user has it off. */
export function findInvokedCatalogSkill(message: string | null | undefined): string | undefined {
  const [firstWord = ""] = (message ?? "").trim().split(/\s/, 1);
  return skillsByCommand.get(firstWord.toLowerCase());
}
