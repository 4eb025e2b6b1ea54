/*
 * Puts the list through the same changes as plain arrays, then tries its lookups from either end.
 * The arrays are compared only after the last change, so a write that reaches into an older
 * version shows up.
 */
import { expect, test } from "vitest";
import { ChunkedList } from "./chunked-list.ts";

test("every version keeps its items, whichever of them is changed next", () => {
  // 250 items leave six places in the first chunk of 256, so appends soon begin a second one.
  const start = Array.from({ length: 250 }, (_, index) => -index);
  const versions = [{ list: ChunkedList.from(start), array: start }];
  for (let step = 1; step <= 800; step++) {
    // Mostly the newest version, sometimes an older one, so that several grow from the same chunks.
    const origin = versions.at(step % 7 === 0 ? -1 - (step % 5) : -1) ?? versions[0];
    if (!origin) throw new Error("No version");
    const { list, array } = origin;
    // The place may equal the length. There `replaceFrom` merely adds its items, while `with`
    // would throw, hence the check below.
    const place = (step * 17) % (array.length + 1);
    if (step % 5 === 0 && place < array.length) {
      versions.push({ list: list.with(place, step), array: array.with(place, step) });
    } else if (step % 11 === 0) {
      const items = [step, ...array.slice(place)];
      versions.push({
        list: list.replaceFrom(place, items),
        array: [...array.slice(0, place), ...items],
      });
    } else {
      versions.push({ list: list.append(step), array: [...array, step] });
    }
  }
  // Past 512 items a list needs a third chunk.
  expect(Math.max(...versions.map(({ list }) => list.length))).toBeGreaterThan(512);
  for (const { list, array } of versions) {
    expect(list.toArray()).toEqual(array);
  }
});

test("finds items from either end", () => {
  const list = ChunkedList.from(Array.from({ length: 600 }, (_, index) => index));
  expect([list.at(0), list.at(599), list.at(600), list.at(-1), list.at(-601)]).toEqual([
    0,
    599,
    undefined,
    599,
    undefined,
  ]);
  expect(list.findLast((item) => item % 100 === 99)).toBe(599);
  expect(list.findLast((item) => item < 0)).toBeUndefined();
  expect(list.slice(598)).toEqual([598, 599]);
  // Index 700 means offset 188 of the third chunk, which holds only 88 items, so the array's own
  // `with` throws.
  expect(() => list.with(700, 0)).toThrow(RangeError);
});
