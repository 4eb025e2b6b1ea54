/** The place of the first event at this time or later, in a list that is in the order of times. */
export function firstAt(byTime: readonly { timestamp: string }[], timestamp: string): number {
  let from = 0;
  let until = byTime.length;
  while (from < until) {
    const middle = (from + until) >> 1;
    if ((byTime[middle]?.timestamp ?? "") < timestamp) from = middle + 1;
    else until = middle;
  }
  return from;
}
