import { ProfilesClient } from "@velquin/agent-server-client";
import { REHEARSAL_MODEL } from "./agent/rehearsal/rehearsed-reply.ts";

/** Sets a server up as users do who have no key: its agents rehearse. */
export async function chooseRehearsal(server: { host: string; apiKey?: string }): Promise<void> {
  const profiles = new ProfilesClient(server);
  const llm = { model: REHEARSAL_MODEL };
  await profiles.saveProfile("rehearsal", { llm, include_secrets: true });
  await profiles.activateProfile("rehearsal");
}
