import type { spawn as spawnFunction } from "node:child_process";
import { randomUUID } from "node:crypto";
import { existsSync } from "node:fs";
import { Readable, Writable } from "node:stream";
import { StringDecoder } from "node:string_decoder";
// @ts-expect-error It comes without types.
import crossSpawn from "cross-spawn";
import { hasCode } from "../has-code.ts";
import type { SecretMask } from "../secrets/secret-mask.ts";
import { endWithServer, PROGRAM_MARK, SERVER_ID } from "./end-with-server.ts";
import { findGroups } from "./find-groups.ts";
import { launch } from "./launch.ts";
import { endGroup, forgetWhenGone } from "./run-command.ts";

export type ProgramOptions = {
  /** What the user knows the program by. */
  name: string;
  command: string[];
  cwd: string;
  environment: NodeJS.ProcessEnv;
  mask: SecretMask;
};

/** On Windows "npx" and its like are scripts, which Node alone doesn't start. */
const spawn = crossSpawn as typeof spawnFunction;

const MAX_LAST_WORDS = 1000;
/** Between two looks at the error output: who floods it has to wait. */
const REST_MS = 20;

/** Starts a program in a process group of its own, which ends with this server at the latest. */
export async function startProgram({ name, command, cwd, environment, mask }: ProgramOptions) {
  const [file, ...args] = command;
  const failure = (reason: string) => new Error(`${name} could not be started. ${reason}`);
  if (!file) throw failure("It has no command line. Write one in the settings.");
  const mark = `${SERVER_ID}.${randomUUID()}`;
  const start = () =>
    spawn(file, args, {
      cwd,
      env: { ...environment, [PROGRAM_MARK]: mark },
      detached: process.platform !== "win32",
    });
  const child = await launch(start).catch((error: Error) => {
    if (!existsSync(cwd)) throw failure(`The folder ${cwd} does not exist.`);
    const reason = hasCode(error, "ENOENT")
      ? `There is no program "${file}" here. Install it, or change the command in the settings.`
      : error.message;
    throw failure(`${reason} The command was: ${command.join(" ")}`);
  });
  const { pid } = child;

  const letGo = endWithServer(pid);
  let ending: Promise<void> | undefined;
  const endAll = async () => {
    await Promise.all((await findGroups(pid, mark)).map(endGroup));
  };
  const end = () => (ending ??= endAll());
  let exit: string | null = null;
  child.once("exit", (code, signal) => {
    // That we have ended it explains nothing.
    const isOurs = ending && signal === "SIGTERM";
    if (!isOurs) exit = signal ? `was ended by ${signal}` : `ended with exit code ${code}`;
    // What it has left running in the background ends with it.
    void end().then(() => forgetWhenGone(pid, letGo));
  });

  const decoder = new StringDecoder("utf8");
  const masked = mask.stream();
  let lastWords = "";
  child.stderr.on("data", (chunk: Buffer) => {
    lastWords = (lastWords + masked.write(decoder.write(chunk))).slice(-MAX_LAST_WORDS);
    child.stderr.pause();
    setTimeout(() => child.stderr.resume(), REST_MS);
  });
  // A program that is gone reads nothing more; its exit tells that.
  child.stdin.on("error", () => {});

  return {
    input: Writable.toWeb(child.stdin) as WritableStream<Uint8Array>,
    output: Readable.toWeb(child.stdout) as ReadableStream<Uint8Array>,
    isRunning: () => exit === null && !ending,
    /** How it ended, if it has, and what it said last on its error output. */
    describeEnd(): string {
      const words = lastWords.trim();
      return [exit && `The program ${exit}.`, words && `It said: ${words}`]
        .filter(Boolean)
        .join(" ");
    },
    /** Resolves once nothing is left of the program, and of what it has started. */
    end,
  };
}
