/*
 * Checks how stored values are shown for editing and how typed drafts compare with them. A number
 * that JavaScript can't write back unchanged makes an entry read-only and a draft invalid.
 */
import { expect, test } from "vitest";
import { diffKvDrafts, readKvEntry } from "./key-values.ts";

const read = (value: string) => readKvEntry(`{"value":${value},"key":"k","version":7}`);

test("numbers that would be rounded are shown as they are, and not edited", () => {
  expect(read('{"id":12345678901234567890,"text":"-9007199254740993"}')).toMatchObject({
    text: '{\n  "id": 12345678901234567890,\n  "text": "-9007199254740993"\n}',
    isEditable: false,
  });
  expect(read("[1E400]")).toMatchObject({ text: "[\n  1E400\n]", isEditable: false });
  // 9007199254740992 is 2 to the power of 53 and survives the round trip, and the longer digits
  // stand inside a string.
  const exact = '[9007199254740992,0.1,1e3,-5,"\\"12345678901234567890"]';
  expect(read(exact).isEditable).toBe(true);
});

// Another order of members counts as a change, because the serialised texts are compared.
test.each([
  ['{"a":1,"b":[2]}', { changes: [] }],
  ['{"a":1,"b":[3]}', { changes: [{ key: "k", value: { a: 1, b: [3] } }] }],
  ['{"b":[2],"a":1}', { changes: [{ key: "k", value: { b: [2], a: 1 } }] }],
  ['{"a":1', { changes: [], invalidKeys: new Set(["k"]) }],
  ["12345678901234567890", { changes: [], invalidKeys: new Set(["k"]) }],
])("%s in place of the stored value", (draft, expected) => {
  const entry = read('{"a":1,"b":[2]}');
  expect(diffKvDrafts([entry], new Map([["k", draft]]))).toMatchObject(expected);
});
