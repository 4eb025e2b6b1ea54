import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test } from "vitest";
import { prepareCheckout } from "./checkout-for-test.ts";
import {
  buildCompileArgs,
  isCurrent,
  launchRequirements,
  releaseAgeCutoff,
} from "./gen-python-constraints.ts";

test("the file is written when the requirements have changed, and only then", async () => {
  const { folder, run, addProgram } = await prepareCheckout();
  const file = join(folder, "config", "python-constraints.txt");
  await writeFile(file, "# requirements: outdated\n");

  // With an empty search path uv can't be found.
  const missing = await run("gen-python-constraints", [], { PATH: "" });
  expect(missing).toEqual({
    status: 1,
    output: "gen-python-constraints: uv is not installed, or not on the search path.\n",
  });

  // The exit status of uv is passed on, and the old file must stay as it was.
  await addProgram("uv", "exit 3");
  expect(await run("gen-python-constraints")).toEqual({
    status: 3,
    output: expect.stringContaining("no resolution with packages uploaded before "),
  });
  expect(await readFile(file, "utf8")).toBe("# requirements: outdated\n");

  // It answers with what it was asked.
  await addProgram("uv", 'echo "$@"; cat');
  expect(await run("gen-python-constraints")).toMatchObject({ status: 0 });
  // Skips the three fixed lines of the header. What follows it is the output of the script: first
  // its arguments, then the requirements from its input.
  const [, , , requirements, cutoff, ...versions] = (await readFile(file, "utf8")).split("\n");
  expect(requirements).toBe(`# requirements: ${launchRequirements().join(" ")}`);
  expect(cutoff).toBe(`# exclude-newer: ${releaseAgeCutoff(new Date())}`);
  expect(versions[0]).toMatch(/^pip compile .* --python-version 3\.12 .* -$/);
  expect(versions.slice(1)).toEqual([...launchRequirements(), ""]);

  expect(await run("gen-python-constraints")).toEqual({
    status: 0,
    output: "config/python-constraints.txt is current.\n",
  });
});

test("packages must be a week old, but for our own releases", () => {
  const cutoff = releaseAgeCutoff(new Date("2026-12-12T00:30:00Z"));
  expect(cutoff).toBe("2026-12-05T00:00:00Z");
  // The time of day is cut off, so runs on the same day share one cutoff.
  expect(releaseAgeCutoff(new Date("2026-12-12T23:59:00Z"))).toBe(cutoff);
  const text = `# requirements: a==1 b>=2\n# exclude-newer: ${cutoff}\n`;
  // Six days between the cutoffs are still current, seven are not.
  expect(isCurrent(text, ["a==1", "b>=2"], "2026-12-11T00:00:00Z")).toBe(true);
  expect(isCurrent(text, ["a==1", "b>=2"], "2026-12-12T00:00:00Z")).toBe(false);
  // Without a recorded cutoff the age is `NaN`, and no comparison with it is true.
  expect(isCurrent("# requirements: a==1\n", ["a==1"], cutoff)).toBe(false);

  // `a==1` is exempt from the cutoff because it is pinned; `b>=2` is not, so `--no-header` follows
  // at once.
  const words = buildCompileArgs(["a==1", "b>=2"], cutoff, ">= 3.12,<3.15").join(" ");
  expect(words).toContain(
    `--exclude-newer ${cutoff} --exclude-newer-package a=2100-01-01T00:00:00Z --no`,
  );
  expect(() => buildCompileArgs([], cutoff, "<3.15")).toThrow("no lower bound");
});
