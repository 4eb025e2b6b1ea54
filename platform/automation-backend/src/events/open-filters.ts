import type { Logger } from "../../../server-kit/src/http/logger.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { openWorker } from "../open-worker.ts";

type Finding = {
  /** Whether it is neither empty, false nor missing. */
  holds: boolean;
  /** Where the value is one. */
  text: string | null;
};

/** For all filters of an event. */
const LIMIT_MS = 1000;
/** A thousand times what one needs: a busy machine must not make it look endless. */
const LAST_LIMIT_MS = 3000;
/** Then it may try again: the event may have been to blame, and whoever wrote that is no owner. */
const REST_MS = 600_000;
const TOO_MUCH: Finding = { holds: false, text: null };
/** Of the events that wait together. */
const MAX_WAITING_BYTES = 100_000_000;

export type Filters = ReturnType<typeof openFilters>;

/** Evaluates JMESPath expressions over events. Both may be made to hold a machine up. */
export function openFilters(log: Logger) {
  const worker = openWorker(new URL("./filter-worker.js", import.meta.url));
  let last: Promise<unknown> = Promise.resolve();
  let waitingBytes = 0;
  let isClosed = false;
  /** Until when they are not asked again, so that they don't hold up each event. */
  const resting = new Map<string, number>();
  const isResting = (expression: string) => performance.now() < (resting.get(expression) ?? 0);

  const ask = (payload: string, expressions: string[], limitMs: number) =>
    worker.ask<Finding[]>({ payload, expressions }, limitMs);

  async function evaluate(payload: string, expressions: string[]): Promise<Finding[]> {
    const together = await ask(payload, expressions, LIMIT_MS);
    if (together) return together;
    // The event may be to blame, and must not put the filters of all others to rest. Twice the event leaves
    // no doubt about one that just fits.
    if (!(await ask(`[${payload},${payload}]`, ["`true`"], LAST_LIMIT_MS))) {
      throw new ApiError(413, "This event has too many values to be looked at.");
    }
    // One of them is to blame, and the machine may just have been asleep.
    const findings: Finding[] = [];
    for (const expression of expressions) {
      const [finding] = (await ask(payload, [expression], LAST_LIMIT_MS)) ?? [];
      if (!finding) {
        resting.set(expression, performance.now() + REST_MS);
        log.warn(
          `This filter takes too long, or too much memory, and holds for nothing in the next ten minutes: ${expression}`,
        );
      }
      findings.push(finding ?? TOO_MUCH);
    }
    return findings;
  }

  return {
    /**
     * Does the work for one event at a time. One that waits is kept as it came: parsed, it may take fifty
     * times its bytes.
     */
    async inTurn<Result>(
      bytes: Buffer,
      work: (payload: string) => Promise<Result>,
    ): Promise<Result> {
      if (waitingBytes + bytes.length > MAX_WAITING_BYTES) {
        throw new ApiError(503, "Too many events are waiting. Send this one again in a minute.");
      }
      waitingBytes += bytes.length;
      const turn = last.then(() => {
        waitingBytes -= bytes.length;
        if (isClosed) throw new ApiError(503, "The automation backend is ending.");
        return work(bytes.toString("utf8"));
      });
      last = turn.catch(() => {});
      return turn;
    },
    /** One finding for each expression, in their order. Only for the event whose turn it is. */
    async evaluate(payload: string, expressions: string[]): Promise<Finding[]> {
      const others = expressions.filter((expression) => !isResting(expression));
      const findings = others.length > 0 ? await evaluate(payload, others) : [];
      return expressions.map((expression) => findings[others.indexOf(expression)] ?? TOO_MUCH);
    },
    async close(): Promise<void> {
      isClosed = true;
      await last;
      worker.end();
    },
  };
}
