// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openHostileNetwork } from "./run-hostile-conversation.ts";

/** "VQ_SEEDS=17-17" repeats a failure; bench/hostile-network.ts runs as many as wanted. */
const { VQ_SEEDS } = process.env;
/**
 * Two numbers joined by a dash: "4-8" runs the seeds 4 to 8. Without the variable the seeds are 1
 * to 3.
 */
const [firstSeed = 1, lastSeed = 3] = VQ_SEEDS?.split("-").map(Number) ?? [];

test(
  "nothing is lost and nothing happens twice, whatever the network does",
  async () => {
    const { runConversation, harms } = await openHostileNetwork();
    const failures: string[] = [];
    for (let seed = firstSeed; seed <= lastSeed; seed += 1) {
      // A seed that fails is noted and the next one still runs, so one run names all failing
      // seeds.
      await runConversation(seed).catch(
        ({ message, actual, expected }: Error & { actual?: unknown; expected?: unknown }) => {
          failures.push(`Seed ${seed}: ${message} ${JSON.stringify({ actual, expected })}`);
        },
      );
    }
    if (VQ_SEEDS) console.info(JSON.stringify({ harms: Object.fromEntries(harms) }));
    expect(failures).toEqual([]);
    // A network that did no harm would prove nothing.
    expect(harms.size).toBeGreaterThan(0);
  },
  (lastSeed - firstSeed + 1) * 60_000,
);
