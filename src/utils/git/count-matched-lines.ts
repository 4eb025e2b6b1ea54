import { findAnchors, findRisingChain } from "./count-anchors.ts";

/** What each kind of search may cost for one pair of texts, in steps. All together take about a second. */
const STEP_BUDGET = 10_000_000;
/** What is left for the parts once the search over the whole has failed. */
const REFINING_BUDGET = 5_000_000;

const MAX_DEPTH = 500;
/** Lines that are copied often have no place of their own, but several in a row do. */
const ANCHOR_WIDTHS = [1, 8];

/** So many equal lines in a row tell that both texts have found together again. */
const CERTAIN_RUN = 4;
const NEARBY_LINES = 64;

/** Part of each of the two texts. */
type Ranges = { aStart: number; aEnd: number; bStart: number; bEnd: number };

/** Of two texts that have much in common, the number of lines that stay. */
export function countMatchedLines(
  original: readonly string[],
  modified: readonly string[],
): number {
  const numbers = new Map<string, number>();
  for (const line of original) if (!numbers.has(line)) numbers.set(line, numbers.size);

  const shared = new Set<number>();
  const b: number[] = [];
  for (const line of modified) {
    const number = numbers.get(line);
    if (number === undefined) continue;
    b.push(number);
    shared.add(number);
  }
  const a = original.map((line) => numbers.get(line) ?? -1).filter((number) => shared.has(number));
  const whole = { aStart: 0, aEnd: a.length, bStart: 0, bEnd: b.length };
  return new LineAligner(Int32Array.from(a), Int32Array.from(b)).align(whole, 0);
}

/**
 * Counts the lines that two texts share in the same order. The count is exact where it can be had in
 * time; of long texts with little in common it may be too low.
 */
class LineAligner {
  readonly #a: Int32Array;
  readonly #b: Int32Array;
  #searchBudget = STEP_BUDGET;
  #nearbyBudget = STEP_BUDGET;
  #anchorBudget = STEP_BUDGET;
  #isRefining = false;

  constructor(a: Int32Array, b: Int32Array) {
    this.#a = a;
    this.#b = b;
  }

  align(ranges: Ranges, depth: number): number {
    const rest = { ...ranges };
    while (this.#hasBoth(rest) && this.#a[rest.aStart] === this.#b[rest.bStart]) {
      rest.aStart += 1;
      rest.bStart += 1;
    }
    while (this.#hasBoth(rest) && this.#a[rest.aEnd - 1] === this.#b[rest.bEnd - 1]) {
      rest.aEnd -= 1;
      rest.bEnd -= 1;
    }
    const count = rest.aStart - ranges.aStart + (ranges.aEnd - rest.aEnd);
    if (!this.#hasBoth(rest)) return count;

    let partial = 0;
    let unexplored = rest;
    if (this.#searchBudget > 0) {
      const found = this.#searchShortestEdit(rest);
      if (found.isComplete) {
        this.#searchBudget -= found.steps;
        return count + found.matches;
      }
      this.#searchBudget = this.#isRefining ? this.#searchBudget - found.steps : REFINING_BUDGET;
      this.#isRefining = true;
      partial = found.matches;
      unexplored = { ...rest, aStart: found.a, bStart: found.b };
    }
    if (this.#nearbyBudget > 0) partial += this.#matchNearby(unexplored);
    return count + Math.max(partial, this.#alignAroundAnchors(rest, depth));
  }

  #hasBoth({ aStart, aEnd, bStart, bEnd }: Ranges): boolean {
    return aStart < aEnd && bStart < bEnd;
  }

  /** Myers' greedy search. Without an end in time, it returns the best way so far and where that leads. */
  #searchShortestEdit({ aStart, aEnd, bStart, bEnd }: Ranges) {
    const budget = this.#searchBudget;
    const aLength = aEnd - aStart;
    const bLength = bEnd - bStart;
    // Each further edit costs as many steps as there were edits before it.
    const maxEdits = Math.min(aLength + bLength, Math.ceil(Math.sqrt(2 * budget)) + 1);
    const offset = maxEdits + 1;
    const reached = new Int32Array(2 * offset + 1);
    const reach = (diagonal: number) => reached[offset + diagonal] ?? 0;
    let steps = 0;

    for (let edits = 0; ; edits += 1) {
      for (let diagonal = -edits; diagonal <= edits; diagonal += 2) {
        const isInsertion =
          diagonal === -edits || (diagonal !== edits && reach(diagonal - 1) < reach(diagonal + 1));
        let x = isInsertion ? reach(diagonal + 1) : reach(diagonal - 1) + 1;
        let y = x - diagonal;
        steps += 1;
        while (x < aLength && y < bLength && this.#a[aStart + x] === this.#b[bStart + y]) {
          x += 1;
          y += 1;
          steps += 1;
        }
        reached[offset + diagonal] = x;
        if (x >= aLength && y >= bLength) {
          const matches = (aLength + bLength - edits) / 2;
          return { isComplete: true, matches, steps, a: aEnd, b: bEnd };
        }
      }
      if (steps > budget) {
        const best = { isComplete: false, matches: 0, steps, a: aStart, b: bStart };
        for (let diagonal = -edits; diagonal <= edits; diagonal += 2) {
          const x = reach(diagonal);
          const y = x - diagonal;
          const matches = Math.floor((x + y - edits) / 2);
          if (x > aLength || y < 0 || y > bLength || matches <= best.matches) continue;
          Object.assign(best, { matches, a: aStart + x, b: bStart + y });
        }
        return best;
      }
    }
  }

  /** Goes through both texts at once, and after a difference on from the nearest place that fits. */
  #matchNearby({ aStart, aEnd, bStart, bEnd }: Ranges): number {
    let a = aStart;
    let b = bStart;
    let steps = 0;
    let matches = 0;
    const measureRun = (i: number, j: number) => {
      let length = 0;
      while (
        length < CERTAIN_RUN &&
        i + length < aEnd &&
        j + length < bEnd &&
        this.#a[i + length] === this.#b[j + length]
      ) {
        length += 1;
      }
      steps += length + 1;
      return length;
    };

    while (a < aEnd && b < bEnd && steps < this.#nearbyBudget) {
      steps += 1;
      if (this.#a[a] === this.#b[b]) {
        matches += 1;
        a += 1;
        b += 1;
        continue;
      }
      let [nextA, nextB] = [a + 1, b + 1];
      let longest = measureRun(nextA, nextB);
      const consider = (i: number, j: number) => {
        if (i >= aEnd || j >= bEnd || longest === CERTAIN_RUN) return;
        const length = measureRun(i, j);
        if (length > longest) [longest, nextA, nextB] = [length, i, j];
      };
      for (let distance = 1; distance <= NEARBY_LINES && longest < CERTAIN_RUN; distance += 1) {
        consider(a + distance, b);
        consider(a, b + distance);
      }
      [a, b] = [nextA, nextB];
    }
    this.#nearbyBudget -= steps;
    return matches;
  }

  /** Holds on to lines that each text has once, and aligns what lies between them. */
  #alignAroundAnchors({ aStart, aEnd, bStart, bEnd }: Ranges, depth: number): number {
    if (depth >= MAX_DEPTH) return 0;
    for (const width of ANCHOR_WIDTHS) {
      const cost = (aEnd - aStart + (bEnd - bStart)) * width;
      if (this.#anchorBudget < cost) return 0;
      this.#anchorBudget -= cost;
      const anchors = findAnchors(
        this.#a.subarray(aStart, aEnd),
        this.#b.subarray(bStart, bEnd),
        width,
      );
      if (anchors.length === 0) continue;

      let total = 0;
      let a = aStart;
      let b = bStart;
      for (const anchor of findRisingChain(anchors)) {
        const anchorA = aStart + anchor.a;
        const anchorB = bStart + anchor.b;
        if (anchorA >= a && anchorB >= b) {
          const gap = { aStart: a, aEnd: anchorA, bStart: b, bEnd: anchorB };
          total += this.align(gap, depth + 1) + width;
        } else if (anchorA - anchorB === a - b && anchorA + width > a) {
          // Overlaps the one before it.
          total += anchorA + width - a;
        } else continue;
        a = anchorA + width;
        b = anchorB + width;
      }
      return total + this.align({ aStart: a, aEnd, bStart: b, bEnd }, depth + 1);
    }
    return 0;
  }
}
