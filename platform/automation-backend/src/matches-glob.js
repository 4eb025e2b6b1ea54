/**
 * Whether the whole text matches a pattern with "*", "?", "[set]" and "[!set]". The time it takes grows
 * with the two lengths alone, whatever they are: both may come from strangers. The filters of events use
 * it in a thread of their own, which can load nothing but JavaScript.
 */
export function matchesGlob(text, pattern) {
  const parts = readParts(pattern);
  if (!parts) return false;
  let part = 0;
  let at = 0;
  let lastStar = -1;
  let takenByStar = 0;
  while (at < text.length) {
    const wanted = parts[part];
    if (wanted === "any") {
      lastStar = part;
      takenByStar = at;
      part += 1;
    } else if (wanted?.(text.charAt(at))) {
      part += 1;
      at += 1;
    } else if (lastStar >= 0) {
      takenByStar += 1;
      at = takenByStar;
      part = lastStar + 1;
    } else {
      return false;
    }
  }
  return parts.slice(part).every((rest) => rest === "any");
}

/** "any" or a test for one character each. Null for a pattern with a range whose ends are reversed. */
function readParts(pattern) {
  const parts = [];
  // A "]" that comes first belongs to the set.
  for (const [piece, not, set] of pattern.matchAll(/\[(!?)(\]?[^\]]*)\]|[^]/g)) {
    if (piece === "*") parts.push("any");
    else if (piece === "?") parts.push(() => true);
    else if (set) {
      const ranges = [...set.matchAll(/([^])-([^])|[^]/g)].map(([one, from = one, to = one]) => ({
        from,
        to,
      }));
      if (ranges.some(({ from, to }) => from > to)) return null;
      parts.push(
        (character) => ranges.some(({ from, to }) => from <= character && character <= to) === !not,
      );
    } else parts.push((character) => character === piece);
  }
  return parts;
}
