/*
 * Reads a JSON file of defaults, checks it against a table of required entries and hands it on
 * typed, or throws one kind of error that carries a fixed code. The table serves twice: its
 * functions test the values at run time, and the type of the result is derived from it. Reading,
 * parsing and validation follow one another, and a fault in one of them ends the load. Started as
 * a program, the module checks a single file and reports by its exit code.
 */
import { readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { isStartedProgram } from "./node-program.ts";
import { messageOf } from "./stack/errors.ts";

type Kind<Value> = (value: unknown) => value is Value;

/**
 * The looser check, for entries that may be blank but must be there: a missing one is undefined
 * and still fails.
 */
const anyText: Kind<string> = (value) => typeof value === "string";
const text: Kind<string> = (value): value is string => anyText(value) && value.trim() !== "";
const port: Kind<number> = (value): value is number =>
  Number.isInteger(value) && Number(value) >= 1 && Number(value) <= 65535;

/**
 * A further required entry needs a line here and nowhere else, since both the check and
 * `SharedDefaults` follow this table. Its order is also the order in which missing entries are
 * reported.
 */
const requiredEntries = {
  versions: { agentServer: text, agentTavrel: text, automation: text },
  compatibility: { minimumAgentServer: text },
  python: { uvxRequest: text },
  images: { agentServer: text, agentTavrel: text },
  ports: { agentServer: port, automation: port, proxy: port, vscode: port },
  paths: {
    stateSubdir: text,
    conversations: text,
    bashEvents: text,
    automationDb: text,
    tavrelBasePath: text,
    vscodeBasePath: text,
  },
  packages: { agentServer: text, automation: text, tools: text, workspace: text },
  drav: { apiBaseUrl: text, oauthClientId: anyText },
  telemetry: { posthogApiKey: anyText, posthogHost: text },
};

type Sections = typeof requiredEntries;

/** The content of `config/defaults.json`. */
export type SharedDefaults = {
  /**
   * Turns each check back into the type that it proves: `port` gives number, `text` gives string.
   */
  readonly [Section in keyof Sections]: {
    readonly [Field in keyof Sections[Section]]: Sections[Section][Field] extends Kind<infer Value>
      ? Value
      : never;
  };
};

export const DEFAULT_SHARED_DEFAULTS_PATH = join(
  import.meta.dirname,
  "..",
  "config",
  "defaults.json",
);

/** By this code the desktop tells a broken installation from a start that may succeed later. */
export const INVALID_SHARED_DEFAULTS_CODE = "ERR_INVALID_SHARED_DEFAULTS";

class SharedDefaultsError extends Error {
  readonly code = INVALID_SHARED_DEFAULTS_CODE;
  readonly missingEntries: string[];

  constructor(fault: string, missingEntries: string[] = []) {
    super(
      `${fault}. Reinstall or rebuild Velquin Agent Tavrel with a current config/defaults.json.`,
    );
    this.name = "SharedDefaultsError";
    this.missingEntries = missingEntries;
  }
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/**
 * A section that is absent or no plain object is named once, as "packages" is for an array;
 * otherwise each failing field is named, as in "ports.proxy". Entries unknown to the table are
 * ignored.
 */
function findMissingEntries(defaults: Record<string, unknown>): string[] {
  return Object.entries(requiredEntries).flatMap(([name, fields]) => {
    const section = defaults[name];
    if (!isRecord(section)) return [name];
    return Object.entries(fields)
      .filter(([field, isKind]) => !isKind(section[field]))
      .map(([field]) => `${name}.${field}`);
  });
}

export function validateSharedDefaults(
  defaults: unknown,
  label = "config/defaults.json",
): SharedDefaults {
  if (!isRecord(defaults)) {
    throw new SharedDefaultsError(`${label} is stale or invalid (expected a JSON object)`);
  }
  const missing = findMissingEntries(defaults);
  if (missing.length > 0) {
    throw new SharedDefaultsError(
      `${label} is stale or outdated (missing required entries: ${missing.join(", ")})`,
      missing,
    );
  }
  // The very object that came in, extra entries included. The cast is needed because a check
  // driven by a table does not narrow the type.
  return defaults as SharedDefaults;
}

export function loadSharedDefaults(
  path = DEFAULT_SHARED_DEFAULTS_PATH,
  label = "config/defaults.json",
): SharedDefaults {
  // Wraps reading and parsing only. Validation stays outside, since a second wrapping would lose
  // its `missingEntries`.
  const attempt = <Result>(fault: string, action: () => Result): Result => {
    try {
      return action();
    } catch (error) {
      throw new SharedDefaultsError(`${label} ${fault} (${messageOf(error)})`);
    }
  };
  const content = attempt("could not be read", () => readFileSync(path, "utf8"));
  return validateSharedDefaults(
    attempt("is invalid JSON", () => JSON.parse(content) as unknown),
    label,
  );
}

if (isStartedProgram(import.meta.filename)) {
  const path = resolve(process.argv[2] ?? DEFAULT_SHARED_DEFAULTS_PATH);
  try {
    loadSharedDefaults(path);
    console.log(`[defaults] Validated ${path}`);
  } catch (error) {
    console.error(`[defaults] ${messageOf(error)}`);
    // Setting the code instead of exiting at once lets pending output be written first.
    process.exitCode = 1;
  }
}
