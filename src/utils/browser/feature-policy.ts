import { isRecord } from "#/utils/data/is-record.ts";

declare global {
  /** Written into the page when the operator has hidden something. */
  var __AGENT_TAVREL_FEATURE_POLICY__: unknown;
}

/** What an operator may hide. The launcher checks a policy against the same list in config/features.json. */
export const FEATURE_IDS = ["backends.add"] as const;

export type FeatureId = (typeof FEATURE_IDS)[number];

export type FeaturePolicy = { version: 1; disabled?: FeatureId[] };

function readInjectedFeaturePolicy(): unknown {
  return "__AGENT_TAVREL_FEATURE_POLICY__" in globalThis
    ? globalThis.__AGENT_TAVREL_FEATURE_POLICY__
    : { version: 1 };
}

/** All of them when the policy is not understood: something was meant to be hidden. */
export function getDisabledFeatures(
  policy: unknown = readInjectedFeaturePolicy(),
): readonly string[] {
  if (!isRecord(policy)) return FEATURE_IDS;
  const { version, disabled = [], ...others } = policy;
  const isUnderstood =
    version === 1 &&
    Object.keys(others).length === 0 &&
    Array.isArray(disabled) &&
    disabled.every((id) => FEATURE_IDS.includes(id));
  return isUnderstood ? disabled : FEATURE_IDS;
}
