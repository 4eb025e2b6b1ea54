/*
 * Checks which runtime folder is chosen for an architecture, and what injecting it does to the
 * search path and the file modes. Every test gets an empty temporary folder as the resources and
 * adds empty files where the programs would be, since none of them is started. The environment is
 * a plain object, so the PATH of the test process stays as it is.
 */
import { mkdir, mkdtemp, rm, stat, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { injectBundledScriptRuntime, injectBundledUv } from "./bundled-runtimes.ts";
import { resolveBundledRuntimeDir } from "./lib/bundled-runtime-dir.ts";

let resources: string;
beforeEach(async () => {
  resources = await mkdtemp(join(tmpdir(), "resources-"));
});
afterEach(() => rm(resources, { recursive: true }));

async function addProgram(...path: string[]) {
  const file = join(resources, ...path);
  await mkdir(join(file, ".."), { recursive: true });
  // Written without the execute bit, so that the 0o755 expected at the end can only come from the
  // injection.
  await writeFile(file, "", { mode: 0o644 });
  return file;
}

test("prefers the runtime of its own architecture", async () => {
  expect(resolveBundledRuntimeDir(resources, "bin", "arm64")).toBeNull();
  await addProgram("bin", "uv");
  expect(resolveBundledRuntimeDir(resources, "bin", "arm64")).toBe(join(resources, "bin"));
  await addProgram("bin-arm64", "uv");
  expect(resolveBundledRuntimeDir(resources, "bin", "arm64")).toBe(join(resources, "bin-arm64"));
  // Only arm64 has a folder of its own here, so x64 falls back to the untagged one.
  expect(resolveBundledRuntimeDir(resources, "bin", "x64")).toBe(join(resources, "bin"));
});

test("puts the packaged runtimes first on the search path, where they are whole", async () => {
  const env = { PATH: "/usr/bin" };
  injectBundledUv(resources, env);
  injectBundledScriptRuntime(resources, env);
  await mkdir(join(resources, "bin"));
  injectBundledUv(resources, env);
  expect(env.PATH).toBe("/usr/bin");

  const uv = await addProgram("bin", "uv");
  await addProgram("node", "bin", "node");
  injectBundledUv(resources, env);
  injectBundledScriptRuntime(resources, env);
  // Node was injected last and so comes first. The missing npm only causes a warning.
  const directories = [join(resources, "node", "bin"), join(resources, "bin"), "/usr/bin"];
  expect(env.PATH).toBe(directories.join(delimiter));
  expect((await stat(uv)).mode & 0o777).toBe(0o755);
});
