import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { mkdirSync, rmSync } from "node:fs";
import { connect } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { nameDraft, type NoteDraft } from "../../../server-kit/src/files/draft-notes.ts";
import {
  type ProgramOptions,
  startProgram,
} from "../../../server-kit/src/programs/start-program.ts";

/** Tells the program where to listen. */
const SOCKET_VARIABLE = "TAVREL_APP_SOCKET";
/** Between two looks whether it listens. They grow rare for one that never does. */
const FIRST_PAUSE_MS = 20;
const LONGEST_PAUSE_MS = 2000;
/** After each piece of its output, which nobody reads: who floods it has to wait. */
const REST_MS = 100;

export type AppProgram = {
  /** One word, or why it has ended. */
  state(): string;
  hasEnded(): boolean;
  /** Where it listens; null while it doesn't. */
  socket(): string | null;
  /** Tells whether it listens within this time. */
  whenReady(withinMs: number): Promise<boolean>;
  end(): Promise<void>;
};

/**
 * Starts the program that serves an app's own view. It listens on a socket that only this user can
 * reach: a port would be open to every page in his browser, and to the other apps.
 */
export function startAppProgram(options: ProgramOptions, noteDraft: NoteDraft): AppProgram {
  const { socket, removeSocket } = prepareSocket(noteDraft);
  const environment = { ...options.environment, [SOCKET_VARIABLE]: socket };
  const starting = startProgram({ ...options, environment });
  let program: Awaited<typeof starting> | undefined;
  let failure: string | null = null;
  let isReady = false;

  async function watch(): Promise<void> {
    program = await starting;
    skip(program.output).catch(() => {});
    for (let pauseMs = FIRST_PAUSE_MS; program.isRunning(); pauseMs *= 1.2) {
      isReady = await isListening(socket);
      if (isReady) return;
      await pause(Math.min(pauseMs, LONGEST_PAUSE_MS));
    }
  }
  const watched = watch().catch((error: unknown) => {
    failure = error instanceof Error ? error.message : String(error);
  });

  const hasEnded = () => failure !== null || program?.isRunning() === false;
  const listens = () => isReady && !hasEnded();
  return {
    hasEnded,
    socket: () => (listens() ? socket : null),
    state() {
      if (hasEnded()) return failure ?? (program?.describeEnd() || "stopped");
      return isReady ? "running" : "starting";
    },
    async whenReady(withinMs) {
      await Promise.race([watched, pause(withinMs)]);
      return listens();
    },
    async end() {
      await starting.then(
        async ({ end }) => end(),
        () => {},
      );
      removeSocket();
    },
  };
}

function prepareSocket(noteDraft: NoteDraft) {
  if (process.platform === "win32") {
    return { socket: `\\\\.\\pipe\\${randomUUID()}`, removeSocket: () => {} };
  }
  const folder = join(tmpdir(), nameDraft());
  const forget = noteDraft(folder);
  mkdirSync(folder, { mode: 0o700 });
  const removeSocket = () => {
    rmSync(folder, { recursive: true, force: true });
    forget();
  };
  // No system takes a path of more than some hundred characters.
  return { socket: join(folder, "s"), removeSocket };
}

const pause = (milliseconds: number) => sleep(milliseconds, undefined, { ref: false });

async function skip(output: AsyncIterable<Uint8Array>): Promise<void> {
  for await (const _piece of output) await pause(REST_MS);
}

async function isListening(socket: string): Promise<boolean> {
  const connection = connect(socket);
  return once(connection, "connect")
    .then(
      () => true,
      () => false,
    )
    .finally(() => connection.destroy());
}
