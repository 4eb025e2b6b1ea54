/*
 * Builds a small package tree in a temporary folder and resolves versions from an entry file
 * inside it. The root asks for 1.0.0 while the installed manifest says 1.64.1, which shows the one
 * that counts. A name that no manifest carries must throw, and so must a broken manifest.
 */
import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { resolvePackageVersion } from "./resolve-package-version.ts";

test("a version comes from the installed package, not from who asks for it", async () => {
  const root = await mkdtemp(join(tmpdir(), "tavrel-version-"));
  onTestFinished(() => rm(root, { recursive: true }));
  const installed = join(root, "node_modules", "tool");
  await mkdir(join(installed, "dist"), { recursive: true });
  await writeFile(join(root, "package.json"), '{"name":"root","dependencies":{"tool":"1.0.0"}}');
  await writeFile(join(installed, "package.json"), '{"name":"tool","version":"1.64.1"}');
  const entry = join(installed, "dist", "main.js");
  expect(resolvePackageVersion("tool", entry)).toBe("1.64.1");
  expect(() => resolvePackageVersion("other", entry)).toThrow(
    "Could not find package.json for other",
  );
  // Broken JSON must surface as it is, not pass for a missing manifest.
  await writeFile(join(installed, "package.json"), "{");
  expect(() => resolvePackageVersion("tool", entry)).toThrow(SyntaxError);
});
