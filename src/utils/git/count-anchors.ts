/** Where a run of lines stands in each of two texts. */
type Anchor = { a: number; b: number };

/** Two 32-bit hashes of a run in one number: the whole of one, and what there is room for of the other. */
function hashRun(lines: Int32Array, start: number, width: number): number {
  if (width === 1) return lines[start] ?? 0;
  let first = 0;
  let second = 0;
  for (const line of lines.subarray(start, start + width)) {
    first = Math.imul(first ^ line, 0x9e3779b1) >>> 0;
    second = (Math.imul(second, 31) + line) >>> 0;
  }
  return first * 2 ** 21 + (second % 2 ** 21);
}

/** The runs of so many lines that each text has exactly once, as they follow one another in `b`. */
export function findAnchors(a: Int32Array, b: Int32Array, width: number): Anchor[] {
  const runs = new Map<number, Anchor & { countA: number; countB: number }>();
  for (let start = 0; start + width <= a.length; start += 1) {
    const hash = hashRun(a, start, width);
    const run = runs.get(hash);
    if (run) run.countA += 1;
    else runs.set(hash, { a: start, b: -1, countA: 1, countB: 0 });
  }
  for (let start = 0; start + width <= b.length; start += 1) {
    const run = runs.get(hashRun(b, start, width));
    if (!run) continue;
    run.countB += 1;
    run.b = start;
  }
  const isSameRun = (run: Anchor) =>
    a.subarray(run.a, run.a + width).every((line, index) => line === b[run.b + index]);
  return [...runs.values()]
    .filter((run) => run.countA === 1 && run.countB === 1 && isSameRun(run))
    .toSorted((one, other) => one.b - other.b);
}

/** The longest choice of anchors, in the order of `b`, that also follow one another in `a`. */
export function findRisingChain(anchors: readonly Anchor[]): Anchor[] {
  type Link = { anchor: Anchor; previous: Link | undefined };
  /** For each length of a chain the one that ends earliest in `a`. */
  const chains: Link[] = [];
  for (const anchor of anchors) {
    let low = 0;
    let high = chains.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if ((chains[middle]?.anchor.a ?? 0) < anchor.a) low = middle + 1;
      else high = middle;
    }
    chains[low] = { anchor, previous: chains[low - 1] };
  }
  const chain: Anchor[] = [];
  for (let link = chains.at(-1); link; link = link.previous) chain.push(link.anchor);
  return chain.toReversed();
}
