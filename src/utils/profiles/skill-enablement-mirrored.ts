import {
  profileSkillEnablement,
  type SkillEnablement,
  skillEnablementEquals,
  toProfileSkillFields,
} from "#/utils/extensions/skill-enablement.ts";
import { type AgentProfileChange, forVelquinAgent } from "./agent-profile-changes.ts";

/** Apart from the other changes: it needs the whole catalogue of skills. */
export function skillEnablementMirrored(enablement: SkillEnablement): AgentProfileChange {
  return forVelquinAgent((profile) =>
    skillEnablementEquals(profileSkillEnablement(profile), enablement)
      ? null
      : toProfileSkillFields(enablement),
  );
}
