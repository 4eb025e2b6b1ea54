import type { Automation } from "../store/automation.ts";
import type { GitSync } from "../store/keep-git-sync.ts";
import type { Store } from "../store/open-store.ts";
import { type AutomationContent, digestOf, fieldsOf, fingerprintOf } from "./automation-file.ts";
import { compareSides, type Step } from "./compare-sides.ts";

export type Change = {
  id: string;
  step: Step;
  automation: Automation | null;
  /** What it does, in short. */
  fingerprint: string | null;
  blob: string | null;
};

export type SyncedAutomations = ReturnType<typeof openSyncedAutomations>;

/** Tells how the automations here differ from what git had last. */
export function openSyncedAutomations(store: Store) {
  // A bundle never changes under its path, and may be large.
  const digests = new Map<string, string | null>();

  function digestOfBundle({ tarball_path: path }: Automation): string | null {
    if (path === undefined) return null;
    let digest = digests.get(path);
    if (digest === undefined) {
      const bundle = store.bundles.find(path);
      digest = bundle && digestOf(bundle);
      digests.set(path, digest);
    }
    return digest;
  }

  /** Ends with whether it is on, so that this can be left out later. */
  const describe = (fingerprint: string, enabled: boolean) =>
    `${fingerprint}${enabled ? "+" : "-"}`;
  const fingerprint = (automation: Automation): string =>
    describe(fingerprintOf(fieldsOf(automation), digestOfBundle(automation)), automation.enabled);

  const isSame = (one: string | null, other: string | null, { keep_activation_local }: GitSync) =>
    one === other ||
    (keep_activation_local && one !== null && one.slice(0, -1) === other?.slice(0, -1));

  /** Drafts that are tried out are nobody else's business. */
  const list = () =>
    store.automations
      .page(Number.MAX_SAFE_INTEGER, 0)
      .automations.filter(({ state }) => state !== "DRAFT");

  return {
    isSame,
    fingerprint,
    hasBundle: (automation: Automation, bundle: Uint8Array) =>
      digestOfBundle(automation) === digestOf(bundle),

    /** What the automation's would be with the content of a file. */
    fingerprintOfFile: (
      { fields, bundle, enabled }: AutomationContent,
      { enabled: own }: Automation,
    ) => describe(fingerprintOf(fields, bundle && digestOf(bundle)), enabled ?? own),

    contentOf(automation: Automation, settings: GitSync): AutomationContent {
      const { tarball_path: path, enabled } = automation;
      return {
        fields: fieldsOf(automation),
        bundle: path === undefined ? null : store.bundles.find(path),
        enabled: settings.keep_activation_local ? undefined : enabled,
      };
    },

    /** What has to happen to each automation, when git has these contents. */
    changes(settings: GitSync, blobs: Map<string, string | null>, form: string): Change[] {
      const known = store.gitSync.files();
      const automations = new Map(list().map((automation) => [automation.id, automation]));
      const ids = new Set([...automations.keys(), ...known.keys(), ...blobs.keys()]);
      return [...ids].flatMap((id) => {
        const automation = automations.get(id) ?? null;
        const blob = blobs.get(id) ?? null;
        const file = known.get(id);
        const before = file?.next && file.next.blob === blob ? { ...file.next, form } : file;
        const current = automation && fingerprint(automation);
        const isUnchanged = before !== undefined && isSame(current, before.automation, settings);
        const sides = { automation: isUnchanged ? before.automation : current, blob };
        const step = compareSides(sides, before, form);
        return step === "rest" ? [] : [{ id, step, automation, fingerprint: current, blob }];
      });
    },

    /** How many have changed here since git had them. */
    countUnsynced(settings: GitSync): number {
      const known = store.gitSync.files();
      const automations = list();
      const changed = automations.filter((automation) => {
        const file = known.get(automation.id);
        return !file || file.isClash || !isSame(fingerprint(automation), file.automation, settings);
      });
      const present = new Set(automations.map(({ id }) => id));
      const gone = [...known.keys()].filter((id) => !present.has(id));
      return changed.length + gone.length;
    },
  };
}
