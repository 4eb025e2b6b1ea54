import { DravApiError } from "../drav-api-error.ts";

export const VELQUIN_AGENT = "velquin";

/** What a new agent is, as YAML. Without a size the provider chooses one. */
export function buildVelquinManifest(size?: unknown): string {
  const entries: Record<string, string> = {
    agent: VELQUIN_AGENT,
    // The agent kind alone doesn't bring it: without this no agent server runs in the sandbox.
    template: VELQUIN_AGENT,
    // Sessions that are kept warm cost money until they are destroyed, and can't be paused.
    keep_warm: "false",
  };
  if (size !== undefined && size !== null && size !== "") {
    // It comes from the page and must not add lines.
    if (typeof size !== "string" || !/^[a-z\d][a-z\d-]{0,62}$/.test(size)) {
      throw new DravApiError("Unknown sandbox size.", 400);
    }
    entries.size = size;
  }
  return Object.entries(entries)
    .map(([key, value]) => `${key}: ${value}\n`)
    .join("");
}

type Manifest = { agent?: unknown; spec?: { agent?: unknown } | null };

/** The kind of agent that a parsed manifest runs, in lower case. */
export function readManifestAgent(manifest: unknown): string | null {
  const { agent, spec } = Object(manifest) as Manifest;
  const found = agent ?? spec?.agent;
  const { name, kind } = Object(found) as { name?: unknown; kind?: unknown };
  const text = typeof found === "string" ? found : (name ?? kind);
  return typeof text === "string" ? text.trim().toLowerCase() || null : null;
}
