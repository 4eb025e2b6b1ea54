/** So many later events may wait for a missing one before it is given up. */
const SEQ_TRACKER_WINDOW = 1024;

export type SeqTracker = ReturnType<typeof createSeqTracker>;

/** Knows up to where a stream has come without a gap, whatever the order of arrival. */
export function createSeqTracker() {
  let value: number | null = null;
  const ahead = new Set<number>();

  function advance(from: number): number {
    let reached = from;
    while (ahead.delete(reached + 1)) reached += 1;
    return reached;
  }

  return {
    /** The last number before the first gap; null before the start. */
    get value() {
      return value;
    },
    start(seq: number) {
      value = seq;
      ahead.clear();
    },
    /** Whether it is the first time. */
    observe(seq: number): boolean {
      if (value === null || seq <= value || ahead.has(seq)) return false;
      ahead.add(seq);
      value = advance(value);
      if (ahead.size > SEQ_TRACKER_WINDOW) value = advance(Math.min(...ahead) - 1);
      return true;
    },
  };
}
