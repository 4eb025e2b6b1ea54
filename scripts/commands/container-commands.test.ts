/*
 * Checks two container commands by running them as child processes in a prepared copy, and the
 * function that edits environment lines by calling it directly. The expected image line is
 * computed once and shared by the first two tests.
 */
import { mkdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test } from "vitest";
import { loadSharedDefaults } from "../shared-defaults.ts";
import { prepareCheckout } from "./checkout-for-test.ts";
import { renderEnvLine, upsertEnvLine } from "./gen-acp-docker-env.ts";

const line = renderEnvLine(loadSharedDefaults());

test("the image is built with the pinned versions and the given words", async () => {
  const { folder, run, addProgram } = await prepareCheckout();
  await mkdir(join(folder, "docker"));
  // The unusual status 7 shows that the command hands on docker's own status, not a general
  // failure.
  await addProgram("docker", 'echo "ran docker $*"; exit 7');
  // The later --tag wins, so "b" replaces "a". Behind "--" the words lose their special meaning,
  // so "--tag c" reaches docker as it stands.
  const words = ["--tag", "a", "--no-cache", "--tag", "b", "--", "--tag", "c"];
  const { status, output } = await run("docker-build", words);
  expect(status).toBe(7);
  const command = /^\$ (docker build .*)$/m.exec(output)?.[1];
  expect(command).toContain(` --build-arg ${line} `);
  expect(command).toMatch(/ -t b --no-cache --tag c \.$/);
  expect(output).toContain(`ran ${command}\n`);
});

test("the container example gets its image, and keeps its other settings", async () => {
  const { folder, run } = await prepareCheckout();
  const missing = await run("gen-acp-docker-env");
  expect(missing).toEqual({
    status: 1,
    output: expect.stringContaining('no folder "examples/acp-docker"'),
  });

  const file = join(folder, "examples", "acp-docker", ".env");
  await mkdir(join(file, ".."), { recursive: true });
  // There is no line break at the end here, yet one is expected after the edit.
  await writeFile(file, "A=1\nAGENT_SERVER_IMAGE=old\nB=2");
  expect(await run("gen-acp-docker-env")).toMatchObject({ status: 0 });
  expect(await readFile(file, "utf8")).toBe(`A=1\n${line}\nB=2\n`);
});

test("an environment line replaces those of its own key", () => {
  expect(upsertEnvLine("", "K=1")).toBe("K=1\n");
  // A commented key and a longer key are no match, and the blank lines at the end give way to the
  // new line.
  expect(upsertEnvLine("#K=0\nK_2=0\n\n\n", "K=1")).toBe("#K=0\nK_2=0\nK=1\n");
  // As a replacement pattern "$&" would insert the matched text, so this proves the value is taken
  // literally. Both lines with the key are replaced.
  expect(upsertEnvLine("K=0\nL=0\nK=2", "K=$&")).toBe("K=$&\nL=0\nK=$&\n");
  for (const refused of ["novalue", "=value", ""]) {
    expect(() => upsertEnvLine("K=0", refused)).toThrow('expected a "KEY=value" line');
  }
});
