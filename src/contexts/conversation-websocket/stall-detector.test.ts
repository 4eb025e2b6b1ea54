/*
 * Asks the stall detector round by round, with a fake stream and server count, to show when
 * silence is taken for a dead connection.
 */
import { expect, test } from "vitest";
import { createStallDetector } from "./stall-detector.ts";

test("tells a dead connection from a quiet conversation", async () => {
  const stream = { seq: 7, isDue: false };
  let count = 8;
  const isStalled = createStallDetector({
    getLastSeq: () => stream.seq,
    isAnswerDue: () => stream.isDue,
  });
  const ask = async (times: number) => {
    const answers: boolean[] = [];
    for (let time = 0; time < times; time += 1) answers.push(await isStalled(async () => count));
    return answers;
  };
  expect(await ask(4)).toEqual([false, false, false, false]);
  count = 10;
  // A count of 10 promises seq 9 while the stream stands at 7, so the second ask reports a stall.
  expect(await ask(2)).toEqual([false, true]);
  // Nothing came on the new connection either.
  expect(await ask(6)).toEqual([false, true, false, false, false, true]);
  stream.seq = 9;
  expect(await ask(3)).toEqual([false, false, false]);

  // The message that was sent over it may never have arrived.
  stream.isDue = true;
  // An answer must be due at two asks in a row, whatever the count says.
  expect(await ask(2)).toEqual([false, true]);
});
