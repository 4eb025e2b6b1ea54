/*
 * Turns the operator's JSON, given inline or as a file, into a checked list of hidden features.
 * The text is read, parsed and then tested for version, keys, types and known IDs in that order,
 * so the first failing test decides the message. Faults are thrown, and null means only that
 * neither variable holds any text.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { messageOf } from "./stack/errors.ts";

export const FEATURES_ENV = "AGENT_TAVREL_FEATURES";
export const FEATURES_FILE_ENV = "AGENT_TAVREL_FEATURES_FILE";
export const FEATURE_POLICY_VERSION = 1;

/** The features of the web UI that the operator has hidden. */
export type FeaturePolicy = { version: 1; disabled: string[] };

/**
 * Read once, when the module loads, from a path relative to the module and not to the working
 * directory. A missing or malformed catalog therefore fails the import itself.
 */
const catalog = JSON.parse(
  readFileSync(join(import.meta.dirname, "..", "config", "features.json"), "utf8"),
) as { features: { id: string }[] };

export function loadFeatureCatalog(): Set<string> {
  return new Set(catalog.features.map((feature) => feature.id));
}

function readPolicyFile(path: string): string {
  try {
    return readFileSync(path, "utf8");
  } catch (error) {
    throw new Error(`Cannot read feature policy file ${path}: ${messageOf(error)}`);
  }
}

function parsePolicy(text: string, source: string): Record<string, unknown> {
  let policy: unknown;
  try {
    // Node keeps a byte-order mark when it decodes utf8, and JSON.parse rejects it.
    policy = JSON.parse(text.replace(/^\uFEFF/, ""));
  } catch (error) {
    throw new Error(`Invalid feature policy JSON in ${source}: ${messageOf(error)}`);
  }
  // typeof also gives "object" for null and for arrays, so both need a test of their own.
  if (typeof policy !== "object" || policy === null || Array.isArray(policy)) {
    throw new Error(`Feature policy in ${source} must be a JSON object.`);
  }
  return policy as Record<string, unknown>;
}

/**
 * The operator's policy, or null when there is none. Whatever is not understood is an error: an
 * instance that was meant to be locked down must not come up open because of a typing mistake.
 */
export function resolveFeaturePolicy(
  env: NodeJS.ProcessEnv = process.env,
  knownIds = loadFeatureCatalog(),
): FeaturePolicy | null {
  // A blank variable becomes "" and counts as unset, so it neither conflicts with the other one
  // nor reaches the parser.
  const inline = env[FEATURES_ENV]?.trim();
  const file = env[FEATURES_FILE_ENV]?.trim();
  if (inline && file) throw new Error(`Set ${FEATURES_ENV} or ${FEATURES_FILE_ENV}, not both.`);
  if (!inline && !file) return null;

  const source = file ? `${FEATURES_FILE_ENV} (${file})` : FEATURES_ENV;
  const text = file ? readPolicyFile(file) : (inline ?? "");
  // The default stands in for a missing key only: "disabled": null stays null and fails the array
  // test below.
  const { version, disabled = [], ...others } = parsePolicy(text, source);

  if (version !== FEATURE_POLICY_VERSION) {
    // A missing version shows as "none", since JSON.stringify gives undefined for it. The string
    // "1" keeps its quotes and so can be told from the number.
    throw new Error(
      `Unsupported feature policy version in ${source}: ${JSON.stringify(version) ?? "none"} (expected ${FEATURE_POLICY_VERSION}).`,
    );
  }
  const unknownKeys = Object.keys(others);
  if (unknownKeys.length > 0) {
    throw new Error(
      `Unknown feature policy keys in ${source}: ${unknownKeys.join(", ")}. Expected "version" and "disabled".`,
    );
  }
  if (!Array.isArray(disabled) || !disabled.every((id) => typeof id === "string")) {
    throw new Error(`Feature policy "disabled" in ${source} must be an array of feature IDs.`);
  }
  const unknownIds = disabled.filter((id) => !knownIds.has(id));
  if (unknownIds.length > 0) {
    throw new Error(
      `Unknown feature IDs in ${source}: ${unknownIds.join(", ")}. Known IDs: ${[...knownIds].join(", ")}.`,
    );
  }
  // The Set drops repeats and keeps the order of first appearance.
  return { version: FEATURE_POLICY_VERSION, disabled: [...new Set(disabled)] };
}
