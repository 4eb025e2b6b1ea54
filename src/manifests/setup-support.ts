/*
 * Compares what a ready-made automation needs with what the deployment offers. Features and kinds
 * of triggers are held against the capabilities passed in, while the endpoints for scripts are
 * asked of the automation interface. The results are lists of what is missing or usable, so an
 * empty list of missing things means that nothing stands in the way.
 */
import type { AutomationCapabilities } from "#/types/automation-capabilities.ts";
import { getAutomationEndpoint } from "./automation-interface.ts";
import {
  actionKinds,
  getSetupTriggerKinds,
  isBundleEntry,
  isTarballAction,
  type MaybeActionKind,
} from "./setup-form.ts";
import type { SetupActionKind, SetupManifestEntry, SetupTriggerKind } from "./setup-manifest.ts";

/** Those without which no script can be brought to the deployment. */
const BUNDLE_ENDPOINT_NAMES = ["createBundle", "uploads"] as const;

/** What the deployment lacks for making the automation in the chosen way, or in any. */
export function getMissingBundleEndpoints(
  entry: SetupManifestEntry,
  selectedAction?: MaybeActionKind,
): string[] {
  const kinds = actionKinds(entry.setup);
  const isChosen = isBundleEntry(entry) || kinds.some((kind) => kind === selectedAction);
  // For a bundle entry the selection may be undefined; isTarballAction still says yes, because the
  // bundle wins there.
  const possible = isChosen ? [selectedAction] : kinds;
  // One way without an archive is enough: prompt and upload with nothing selected need no
  // endpoints.
  const needsBundle = possible.every((kind) => isTarballAction(entry, kind));
  // The check for length is needed because every() is true for an empty list.
  if (possible.length === 0 || !needsBundle) return [];
  return BUNDLE_ENDPOINT_NAMES.filter((name) => !getAutomationEndpoint(name));
}

const getMissingFeatures = (features: readonly string[], capabilities: AutomationCapabilities) =>
  features.filter((feature) => !capabilities.features.includes(feature));

const getActionFeatures = ({ setup }: SetupManifestEntry, kind: SetupActionKind): string[] =>
  setup.actions?.[kind]?.features ?? [];

export const getSupportedActionKinds = (
  entry: SetupManifestEntry,
  capabilities: AutomationCapabilities,
): SetupActionKind[] =>
  actionKinds(entry.setup).filter(
    (kind) => getMissingFeatures(getActionFeatures(entry, kind), capabilities).length === 0,
  );

export const getSupportedTriggerKinds = (
  { setup }: SetupManifestEntry,
  { triggerKinds }: AutomationCapabilities,
): SetupTriggerKind[] => getSetupTriggerKinds(setup).filter((kind) => triggerKinds.includes(kind));

/** The features and kinds of triggers for want of which the automation can't be set up. */
export function getUnmetRequirements(
  entry: SetupManifestEntry,
  capabilities: AutomationCapabilities,
): string[] {
  const declaredActions = actionKinds(entry.setup);
  const hasAction =
    declaredActions.length === 0 || getSupportedActionKinds(entry, capabilities).length > 0;
  // Two kinds may name the same feature, so repeats are removed before the missing ones are
  // listed.
  const actionFeatures = declaredActions.flatMap((kind) => getActionFeatures(entry, kind));
  // This is false too for an entry that declares no triggers, but then there are no kinds to
  // report either.
  const hasTrigger = getSupportedTriggerKinds(entry, capabilities).length > 0;
  return [
    ...getMissingFeatures(entry.requires.features ?? [], capabilities),
    ...(hasAction ? [] : getMissingFeatures([...new Set(actionFeatures)], capabilities)),
    ...(hasTrigger ? [] : getSetupTriggerKinds(entry.setup)),
  ];
}
