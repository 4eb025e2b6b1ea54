/*
 * Checks how an agent's program is started: the splitting of its command line, the choice of its
 * command and the variables it gets. The agents come from the real `KNOWN_AGENTS`, so a change to
 * that table can change the results. What the tests alter, a temporary folder and `process.env`,
 * is undone through `onTestFinished`, also after a failed check.
 */
import { mkdtemp, readFile, rm, stat, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { environmentFor } from "./agent-environment.ts";
import { launchOf, splitCommandLine } from "./agent-launch.ts";
import { KNOWN_AGENTS } from "./agent-table.ts";

// Inside double quotes a backslash escapes only a quote or another backslash, so the one before
// "new" stays. An open quote and a last backslash are kept as text, and nothing is expanded as a
// shell would.
test.each([
  ["  npx\t-y agent\n", ["npx", "-y", "agent"]],
  [`a'b c'd "e \\" f" ''`, ["ab cd", 'e " f', ""]],
  [`"C:\\new \\\\x" one\\ word end\\`, ["C:\\new \\x", "one word", "end\\"]],
  [`'open "end`, ['open "end']],
  [`echo $HOME;*`, ["echo", "$HOME;*"]],
  [" ", []],
])("%j has the words %j", (line, words) => {
  expect(splitCommandLine(line)).toEqual(words);
});

test("an agent without a command of its own is started with the usual one", () => {
  const usual = KNOWN_AGENTS.get("gemini-cli")?.command ?? [];
  const choice = { acp_server: "gemini-cli", acp_command: null, acp_args: ["--debug"] };
  expect(launchOf(choice).command).toEqual([...usual, "--debug"]);
  expect(launchOf({ ...choice, acp_command: "gemini --acp" }).command).toEqual([
    "gemini",
    "--acp",
    "--debug",
  ]);
});

test("a secret that an agent reads from a file is there for nobody else", async () => {
  const folder = await mkdtemp(join(tmpdir(), "environment-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  const codex = KNOWN_AGENTS.get("codex") ?? null;
  // The parameter's name is also the secret's name, through the shorthand property.
  const start = (CODEX_AUTH_JSON: string) => environmentFor(codex, { CODEX_AUTH_JSON }, { folder });
  const { CODEX_HOME = "", CODEX_AUTH_JSON } = start("{}");
  const file = join(CODEX_HOME, "auth.json");
  expect(CODEX_AUTH_JSON).toBeUndefined();
  expect([(await stat(CODEX_HOME)).mode & 0o777, (await stat(file)).mode & 0o777]).toEqual([
    0o700, 0o600,
  ]);

  // The agent has renewed it.
  await writeFile(file, "newer");
  // The folder's name holds a hash of the secret: "{}" again leads to the same folder, where the
  // existing file is left alone, while another secret gets a folder of its own.
  expect(start("{}").CODEX_HOME).toBe(CODEX_HOME);
  expect(await readFile(file, "utf8")).toBe("newer");
  expect(start('{"other":1}').CODEX_HOME).not.toBe(CODEX_HOME);
});

test("an agent gets neither this server's keys nor secrets that break its sign-in", () => {
  // Set before the call, because `environmentFor` reads `process.env` each time it runs.
  process.env.VQ_SECRET_KEY = "key of the server";
  onTestFinished(() => {
    delete process.env.VQ_SECRET_KEY;
  });
  const secrets = { CLAUDE_CODE_OAUTH_TOKEN: "token", ANTHROPIC_API_KEY: "key", OTHER: "1" };
  const environment = environmentFor(KNOWN_AGENTS.get("claude-code") ?? null, secrets, {
    folder: "",
  });
  expect(environment).toMatchObject({ CLAUDE_CODE_OAUTH_TOKEN: "token", OTHER: "1" });
  expect(environment).not.toHaveProperty("ANTHROPIC_API_KEY");
  expect(environment).not.toHaveProperty("VQ_SECRET_KEY");
});
