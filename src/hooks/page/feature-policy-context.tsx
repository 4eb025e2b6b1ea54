import { createContext, type ReactNode, use, useMemo } from "react";
import {
  type FeatureId,
  type FeaturePolicy,
  getDisabledFeatures,
} from "#/utils/browser/feature-policy.ts";

const FeaturePolicyContext = createContext<FeaturePolicy | undefined>(undefined);

/** Without a policy of its own, the one around it stays in force. */
export function FeaturePolicyProvider({
  policy,
  children,
}: {
  policy?: FeaturePolicy;
  children: ReactNode;
}) {
  const outerPolicy = use(FeaturePolicyContext);
  return <FeaturePolicyContext value={policy ?? outerPolicy}>{children}</FeaturePolicyContext>;
}

/** Call `isEnabled` with the id written out, so that a search for it finds all that it hides. */
export function useFeaturePolicy(): { isEnabled: (id: FeatureId) => boolean } {
  const policy = use(FeaturePolicyContext);
  return useMemo(() => {
    const disabled = getDisabledFeatures(policy);
    return { isEnabled: (id) => !disabled.includes(id) };
  }, [policy]);
}
