/*
 * Keeps the configurations of all teams in one map, from which sessions are made. `create` checks
 * the name, parses the YAML manifest and derives from it whether sessions may be paused. Reading
 * goes by team: `listOf` filters and `find` throws 404 for what belongs to another.
 */
import { parse } from "yaml";
import type { Team } from "./accounts.ts";
import { refuse } from "./refuse.ts";

export type Configuration = {
  id: string;
  name: string;
  team: Team;
  manifest: Record<string, unknown>;
  createdAt: Date;
  /**
   * True only if the manifest has `keep_warm` as the boolean false. If the key is missing or holds
   * the text "false", sessions can't be paused.
   */
  canPause: boolean;
};

/**
 * One to 64 characters (1 + 62 + 1), with a letter or digit at both ends: "a" and "my-agent.2"
 * pass, "agent-" doesn't.
 */
const NAME = /^[a-z\d]([\w.-]{0,62}[a-z\d])?$/i;

const DEMO_MANIFEST = "agent: velquin\ntemplate: velquin\nkeep_warm: false\n";

export type Configurations = ReturnType<typeof openConfigurations>;

/** What agents are. Each team starts with one. */
export function openConfigurations() {
  const configurations = new Map<string, Configuration>();
  const teams = new Set<Team>();

  function create(team: Team, name: string, manifestText: string): Configuration {
    if (!NAME.test(name)) throw refuse(400, "The name is not valid.");
    const manifest = readManifest(manifestText);
    const configuration: Configuration = {
      id: crypto.randomUUID(),
      name,
      team,
      manifest,
      createdAt: new Date(),
      canPause: manifest.keep_warm === false,
    };
    configurations.set(configuration.id, configuration);
    return configuration;
  }

  return {
    create,
    listOf(team: Team): Configuration[] {
      // The demo is made at a team's first listing. The set remembers that, so a deleted demo
      // doesn't come back.
      if (!teams.has(team)) {
        teams.add(team);
        create(team, "demo", DEMO_MANIFEST);
      }
      // A map keeps the order of insertion, so pages of the list stay in order as new
      // configurations are added.
      return [...configurations.values()].filter((configuration) => configuration.team === team);
    },
    find(team: Team, id: string): Configuration {
      const configuration = configurations.get(id);
      if (configuration?.team === team) return configuration;
      throw refuse(404, "There is no such configuration.", "not_found");
    },
    /** Its sessions go on. */
    delete: (id: string) => configurations.delete(id),
  };
}

function readManifest(text: string): Record<string, unknown> {
  try {
    const manifest = parse(text) as unknown;
    // Empty text parses to null and a plain word to a string, so both reach the refusal below.
    if (typeof manifest === "object" && manifest !== null) return { ...manifest };
  } catch {
    // Told below.
  }
  throw refuse(400, "The manifest is not a YAML object.");
}
