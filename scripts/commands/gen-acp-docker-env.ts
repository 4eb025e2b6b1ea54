/*
 * Joins image name and version from the shared defaults into one setting and puts it into the
 * example's `.env`. The exported functions only turn values into text; reading and writing happen
 * in the block at the end, which runs when the module is the started program.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { isStartedProgram } from "../node-program.ts";
import { loadSharedDefaults, type SharedDefaults } from "../shared-defaults.ts";
import { replacePrivateFileSync } from "../stack/private-file.ts";
import { APPLICATION_DIRECTORY } from "../stack/state-directory.ts";
import { refuseArguments, requireFolder, runCommand } from "./run-command.ts";

/** Pins the container example to the agent server's release, by a line of its environment file. */

export function computeAgentServerImage({
  images,
  versions,
}: Pick<SharedDefaults, "images" | "versions">): string {
  return `${images.agentServer}:${versions.agentServer}-python`;
}

export function renderEnvLine(defaults: Pick<SharedDefaults, "images" | "versions">): string {
  return `AGENT_SERVER_IMAGE=${computeAgentServerImage(defaults)}`;
}

/**
 * Keeps the other lines and their order. `A=1`, `B=2` with the new line `B=3` gives `A=1`, `B=3`;
 * a key that isn't there is appended. The result ends with exactly one newline.
 */
export function upsertEnvLine(currentText: string, newLine: string): string {
  // The key includes its `=`, so `A=` doesn't match a line `AB=1`. A line without `=` gives an
  // empty key and `=x` gives a key of one character; both are refused below.
  const key = newLine.slice(0, newLine.indexOf("=") + 1);
  if (key.length < 2) {
    throw new Error(`upsertEnvLine: expected a "KEY=value" line, got "${newLine}"`);
  }
  const lines = currentText === "" ? [] : currentText.replace(/\n+$/, "").split("\n");
  const updated = lines.map((line) => (line.startsWith(key) ? newLine : line));
  if (!lines.some((line) => line.startsWith(key))) updated.push(newLine);
  return `${updated.join("\n")}\n`;
}

if (isStartedProgram(import.meta.filename)) {
  await runCommand("gen-acp-docker-env", () => {
    refuseArguments();
    const folder = "examples/acp-docker";
    requireFolder(folder);
    const name = `${folder}/.env`;
    const path = join(APPLICATION_DIRECTORY, name);
    const line = renderEnvLine(loadSharedDefaults());
    // A file that exists and can't be read stops us: writing it would lose its other settings.
    const currentText = existsSync(path) ? readFileSync(path, "utf8") : "";
    replacePrivateFileSync(path, upsertEnvLine(currentText, line));
    console.log(`Wrote ${line} to ${name}`);
  });
}
