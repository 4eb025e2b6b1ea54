import { expect, test } from "vitest";
import { HIDDEN_SECRET, openSecretMask } from "./secret-mask.ts";

const KEY = `-----BEGIN KEY-----\n${"MIIEvQIBADANBgkq".repeat(4)}\n-----END KEY-----`;
const SECRETS = [
  "hunter2-hunter2",
  "postgres://me:hunter2-hunter2@db",
  'a "quoted" one',
  "pässword/\ud800",
  KEY,
];

test.each([
  ["TOKEN=hunter2-hunter2\n", `TOKEN=${HIDDEN_SECRET}\n`],
  ["postgres://me:hunter2-hunter2@db", HIDDEN_SECRET],
  ["postgres://me:hunter2-hunter2@elsewhere", `postgres://me:${HIDDEN_SECRET}@elsewhere`],
  [JSON.stringify('a "quoted" one'), `"${HIDDEN_SECRET}"`],
  ['{"key": "p\\u00e4ssword/\\ud800"}', `{"key": "${HIDDEN_SECRET}"}`],
  ["https://me:p%C3%A4ssword%2F%EF%BF%BD@db", `https://me:${HIDDEN_SECRET}@db`],
  ["12\tMIIEvQIBADANBgkq", "12\tMIIEvQIBADANBgkq"],
  [`12\t${KEY.split("\n")[1]}`, `12\t${HIDDEN_SECRET}`],
  ["short is no secret", "short is no secret"],
])("of %j shows %j", (text, shown) => {
  const mask = openSecretMask([...SECRETS, "short", ""]);
  expect(mask.hide(text)).toBe(shown);
  for (let size = 1; size < text.length; size += 1) {
    const stream = mask.stream();
    let streamed = "";
    for (let at = 0; at < text.length; at += size)
      streamed += stream.write(text.slice(at, at + size));
    streamed += stream.end();
    expect(streamed.replaceAll(HIDDEN_SECRET, "")).toBe(shown.replaceAll(HIDDEN_SECRET, ""));
  }
});
