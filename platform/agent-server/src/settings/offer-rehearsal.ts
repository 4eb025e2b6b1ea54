import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { rehearsalModel } from "./llm-profiles.ts";

/**
 * A new installation has no key of a language model, and screens let nobody start without one. So it
 * begins with a profile under which the agent rehearses. The first one that has a key replaces it.
 */
export function offerRehearsal(directory: string): void {
  const profile = {
    name: rehearsalModel,
    config: { model: rehearsalModel, api_key: "not needed" },
  };
  const settings = { llm_profiles: [profile], active_llm_profile: profile.name };
  mkdirSync(directory, { recursive: true, mode: 0o700 });
  try {
    writeFileSync(join(directory, "settings.json"), JSON.stringify(settings), {
      mode: 0o600,
      flag: "wx",
    });
  } catch (error) {
    if (!(error instanceof Error && "code" in error && error.code === "EEXIST")) throw error;
  }
}
