import * as z from "zod/mini";

declare global {
  /** Written into the page when the operator has hidden something. */
  var __AGENT_TAVREL_FEATURE_POLICY__: unknown;
}

/** What an operator may hide. The launcher checks a policy against the same list in config/features.json. */
export const FEATURE_IDS = ["backends.add"] as const;

export type FeatureId = (typeof FEATURE_IDS)[number];

const featurePolicySchema = z.strictObject({
  version: z.literal(1),
  disabled: z.optional(z.array(z.enum(FEATURE_IDS))),
});
export type FeaturePolicy = z.infer<typeof featurePolicySchema>;

function readInjectedFeaturePolicy(): unknown {
  return "__AGENT_TAVREL_FEATURE_POLICY__" in globalThis
    ? globalThis.__AGENT_TAVREL_FEATURE_POLICY__
    : { version: 1 };
}

/** All of them when the policy is not understood: something was meant to be hidden. */
export function getDisabledFeatures(
  policy: unknown = readInjectedFeaturePolicy(),
): readonly string[] {
  const { success, data } = featurePolicySchema.safeParse(policy);
  return success ? (data.disabled ?? []) : FEATURE_IDS;
}
