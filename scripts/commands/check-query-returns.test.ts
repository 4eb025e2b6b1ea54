import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { APPLICATION_DIRECTORY } from "../stack/state-directory.ts";
import { findMissingQueryReturns } from "./check-query-returns.ts";

const QUERIES = `import { useQuery } from "@tanstack/react-query";
declare const load: () => Promise<string | undefined>;
declare const queryFn: () => void;
export const missing = [
  { queryFn: async () => {} },
  { queryFn: load },
  { queryFn },
  { queryFn() { return Math.random() > 1 ? "text" : undefined; } },
];
export const fine = [
  { queryFn: async () => null },
  { queryFn: (): unknown => undefined },
  { queryFn: "no function" },
  { "queryFn": load },
  useQuery,
];
`;

test("query functions that may give nothing are named with their lines", async () => {
  // In the checkout, so that the package is found, and where no other test copies files.
  const temporary = join(APPLICATION_DIRECTORY, ".tmp");
  await mkdir(temporary, { recursive: true });
  const folder = await mkdtemp(join(temporary, "queries-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  const config = join(folder, "tsconfig.json");
  const compilerOptions = { strict: true, target: "ES2023", module: "preserve", types: [] };
  await writeFile(config, JSON.stringify({ compilerOptions }));
  await writeFile(join(folder, "queries.ts"), QUERIES);
  await writeFile(join(folder, "elsewhere.ts"), "export const options = { queryFn: () => {} };");

  const lines = findMissingQueryReturns(config, folder).map((line) => /:(\d+): /.exec(line)?.[1]);
  expect(lines).toEqual(["5", "6", "7", "8"]);
  expect(() => findMissingQueryReturns(join(folder, "none.json"), folder)).toThrow("none.json");
});
