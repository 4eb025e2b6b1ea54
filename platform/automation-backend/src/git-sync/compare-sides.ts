import type { SyncedFile } from "../store/keep-git-sync.ts";

/** How an automation and its file are now; null where there is none. */
export type Sides = { automation: string | null; blob: string | null };

export type Step =
  | "rest"
  /** Gone on both sides. */
  | "forget"
  /** Git gets what is here, or loses what is gone here. */
  | "write"
  /** The other way round. */
  | "take"
  /** Both have changed, perhaps to the same. */
  | "compare";

/** What has to happen to an automation, by what both sides were when they last agreed. */
export function compareSides(now: Sides, known: SyncedFile | undefined, form: string): Step {
  const { automation: before = null, blob: blobBefore = null, isClash = false } = known ?? {};
  const isChangedHere = now.automation !== before;
  const isChangedThere = now.blob !== blobBefore;
  if (now.automation === null && now.blob === null) return "forget";
  if (isClash) {
    // A side without it has nothing to lose: whatever has been done since the clash was told decides it.
    const isDecided = isChangedHere || isChangedThere;
    if (now.automation === null && isDecided) return "take";
    if (now.blob === null && isDecided) return "write";
    return "compare";
  }
  if (isChangedHere && isChangedThere) return "compare";
  if (isChangedHere) return "write";
  if (isChangedThere) return "take";
  return known?.form === form ? "rest" : "write";
}
