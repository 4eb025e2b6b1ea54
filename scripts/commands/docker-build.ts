/*
 * Builds the container image by running docker in the application's folder. The shared defaults
 * supply the build arguments, and the user's words supply the tag and further options. docker's
 * exit status becomes that of the command.
 */
import { spawnSync } from "node:child_process";
import { loadSharedDefaults } from "../shared-defaults.ts";
import { APPLICATION_DIRECTORY } from "../stack/state-directory.ts";
import { computeAgentServerImage } from "./gen-acp-docker-env.ts";
import { requireFolder, runCommand, startFailure } from "./run-command.ts";

/** Whatever isn't `--tag` goes to the container build tool, and so does all that follows `--`. */
function parseCommandLine(words: string[]): { tag: string; passedOn: string[] } {
  let tag = "agent-tavrel:local";
  const passedOn: string[] = [];
  for (let index = 0; index < words.length; index += 1) {
    const word = words[index] ?? "";
    const value = words[index + 1];
    if (word === "--") return { tag, passedOn: [...passedOn, ...words.slice(index + 1)] };
    // Only the exact word with a value behind it counts. A --tag at the very end or "--tag=x" is
    // passed on unchanged. For example, "--tag a --no-cache -- --tag c" gives the tag "a" and
    // passes on "--no-cache --tag c".
    if (word === "--tag" && value !== undefined) {
      tag = value;
      index += 1;
    } else {
      passedOn.push(word);
    }
  }
  return { tag, passedOn };
}

await runCommand("docker-build", () => {
  requireFolder("docker");
  const defaults = loadSharedDefaults();
  const { versions, paths } = defaults;
  const image = computeAgentServerImage(defaults);
  const { tag, passedOn } = parseCommandLine(process.argv.slice(2));
  const buildArguments = [
    `AGENT_SERVER_IMAGE=${image}`,
    `AGENT_SERVER_VERSION=${versions.agentServer}`,
    `AUTOMATION_VERSION=${versions.automation}`,
    `WEBUI_BASE_PATH=${paths.tavrelBasePath}`,
  ].flatMap((argument) => ["--build-arg", argument]);
  // The passed-on words stand before the closing ".", which is the build context.
  const words = [
    "build",
    "-f",
    "docker/Dockerfile",
    ...buildArguments,
    "-t",
    tag,
    ...passedOn,
    ".",
  ];
  console.log(`Agent Server image      : ${image}`);
  console.log(`Automation version      : ${versions.automation}`);
  console.log(`Tavrel base path        : ${paths.tavrelBasePath}`);
  console.log(`Tag                     : ${tag}`);
  console.log(`\n$ docker ${words.join(" ")}\n`);
  const build = spawnSync("docker", words, { cwd: APPLICATION_DIRECTORY, stdio: "inherit" });
  // Set when docker couldn't be run at all, in which case there is no exit status to hand on.
  if (build.error) throw startFailure("docker", build.error);
  // The status is null if a signal ended docker, and that counts as 1.
  process.exitCode = build.status ?? 1;
});
