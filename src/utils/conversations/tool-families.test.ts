/*
 * Searches the source files for quoted kinds of tools that have a family, and fails with the names
 * of those that mention one outside the listed tables.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { getToolFamily } from "./tool-families.ts";

const SOURCES = join(import.meta.dirname, "../..");

/** Here tools of one family really differ. */
const TABLES = [
  "utils/conversations/",
  "chat/steps/title-descriptor.ts",
  "chat/steps/event-details.ts",
  "chat/steps/event-status.ts",
];

test("whoever treats tools differently asks for their family", () => {
  const naming = readdirSync(SOURCES, { recursive: true, encoding: "utf8" })
    .filter(
      (file) =>
        /\.tsx?$/.test(file) &&
        !/\.test\.|\/kit\/|^mocks\//.test(file) &&
        !TABLES.some((table) => file.includes(table)),
    )
    .flatMap((file) => {
      const text = readFileSync(join(SOURCES, file), "utf8");
      // Only whole quoted words count, so "TerminalAction" is found but a kind put together from
      // pieces is not.
      const kinds = Array.from(text.matchAll(/"(\w+(?:Action|Observation))"/g), ([, kind]) => kind);
      const known = kinds.filter((kind = "") => getToolFamily({ kind }) !== "other");
      return known.length > 0 ? [`${file}: ${known.join(", ")}`] : [];
    });
  // If the lookup answered "other" to everything, the list would be empty whatever the sources
  // hold; this rules that out.
  expect(getToolFamily({ kind: "TerminalObservation" })).toBe("command");
  expect(naming).toEqual([]);
});
