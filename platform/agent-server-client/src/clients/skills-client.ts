/*
 * Posts a description of the skills to load and passes on the answer, with the list still inside
 * its `skills` object.
 */
import { ResourceClient } from "../http/resource-client.ts";
import type { LoadSkillsRequest, SkillRecord } from "../records/skill.ts";

export class SkillsClient extends ResourceClient {
  async getSkills(request: LoadSkillsRequest) {
    return this.http.post<{ skills: SkillRecord[] }>("/api/skills", request);
  }
}
