import type { BashEvent, Page } from "@velquin/agent-server-client";
import { createWriteStream, readdirSync, rmSync, statSync, writeFileSync } from "node:fs";
import { open, rm } from "node:fs/promises";
import { join } from "node:path";
import { finished } from "node:stream/promises";
import { makePrivateFolder } from "../../../server-kit/src/files/private-folder.ts";
import { hasCode } from "../../../server-kit/src/has-code.ts";
import type { SecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";

/** What the page reads of one command at most is 20 of these. */
const PAGE_BYTES = 1_000_000;
const KEPT_BYTES = 18 * PAGE_BYTES;
const KEPT_DAYS = 30;
/** The page lists files and asks git every few seconds; nobody looks for these outputs later. */
const KEPT_UNNAMED_COMMANDS = 100;
const KEPT_UNNAMED_BYTES = 100_000;
/** The kind of the last event, which tells how a command has ended. */
const EXIT = "BashExit";
const LAST_LINE_BYTES = 500;

/**
 * The output of every command that came over the network, a file of events for each. Those of
 * commands that their caller has named stay for a month, of the others only the latest ones.
 */
export function openCommandOutputs(directory: string) {
  const recent = join(directory, "recent");
  rmSync(recent, { recursive: true, force: true });
  makePrivateFolder(directory);
  makePrivateFolder(recent);
  removeOld(directory);
  const unnamed: string[] = [];

  return {
    /** Keeps a place for a command that is about to begin. False when it has one already. */
    reserve(commandId: string): boolean {
      try {
        writeFileSync(join(directory, `${commandId}.jsonl`), "", { flag: "wx", mode: 0o600 });
        return true;
      } catch (error) {
        if (hasCode(error, "EEXIST")) return false;
        throw error;
      }
    },

    /** Notes down what a command prints, from now until `close`. */
    record(commandId: string, { isNamed, mask }: { isNamed: boolean; mask: SecretMask }) {
      const file = join(isNamed ? directory : recent, `${commandId}.jsonl`);
      if (!isNamed && unnamed.push(file) > KEPT_UNNAMED_COMMANDS) {
        void rm(unnamed.shift() ?? "", { force: true });
      }
      const events = createWriteStream(file, { flags: "a", mode: 0o600 });
      // A full disk costs the record, not the command.
      const written = finished(events).catch(() => {});
      const keptBytes = isNamed ? KEPT_BYTES : KEPT_UNNAMED_BYTES;
      let order = 0;
      let bytes = 0;
      const masked = { stdout: mask.stream(), stderr: mask.stream() };
      const write = (kind: string, fields: Partial<BashEvent>) => {
        const timestamp = new Date().toISOString();
        const event: BashEvent = { kind, command_id: commandId, timestamp, order, ...fields };
        const line = `${JSON.stringify(event)}\n`;
        order += 1;
        bytes += Buffer.byteLength(line);
        events.write(line);
      };
      const add = (text: string, stream: "stdout" | "stderr") => {
        if (bytes >= keptBytes || text === "") return;
        write("BashOutput", { [stream]: text });
        if (bytes < keptBytes) return;
        write("BashOutput", { stderr: "\n[… the rest of the output was not kept …]\n" });
      };
      return {
        add: (text: string, stream: "stdout" | "stderr") => add(masked[stream].write(text), stream),
        /** Null when the command was cut short together with this server. */
        async close(exitCode: number | null): Promise<void> {
          add(masked.stdout.end(), "stdout");
          add(masked.stderr.end(), "stderr");
          if (exitCode !== null) write(EXIT, { exit_code: exitCode });
          events.end();
          await written;
        },
      };
    },

    /** Undefined when there is no such command, null when it never came to its end. */
    async exitCodeOf(commandId: string): Promise<number | null | undefined> {
      const file = await open(join(directory, `${commandId}.jsonl`)).catch(() => null);
      if (!file) return undefined;
      try {
        const { size } = await file.stat();
        const buffer = Buffer.alloc(LAST_LINE_BYTES);
        const position = Math.max(0, size - buffer.length);
        const { bytesRead } = await file.read({ buffer, position });
        const [, last] = /([^\n]+)\n$/.exec(buffer.toString("utf8", 0, bytesRead)) ?? [];
        // The end of a longer line has the output in it, and not this beginning.
        const event: BashEvent | null = last?.startsWith(`{"kind":"${EXIT}"`)
          ? JSON.parse(last)
          : null;
        return event?.exit_code ?? null;
      } finally {
        await file.close();
      }
    },

    /** A page id is the place in the file where the page begins. */
    async search(commandId: string, start: number): Promise<Page<BashEvent>> {
      const name = `${commandId}.jsonl`;
      const file = await open(join(directory, name)).catch(() =>
        open(join(recent, name)).catch(() => null),
      );
      if (!file) return { items: [], next_page_id: null };
      try {
        const buffer = Buffer.alloc(PAGE_BYTES);
        const { bytesRead } = await file.read({ buffer, position: start });
        const end = buffer.subarray(0, bytesRead).lastIndexOf("\n") + 1;
        const lines = buffer.toString("utf8", 0, end).split("\n").slice(0, -1);
        const { size } = await file.stat();
        return {
          items: lines.map((line): BashEvent => JSON.parse(line)),
          next_page_id: end > 0 && start + end < size ? String(start + end) : null,
        };
      } finally {
        await file.close();
      }
    },
  };
}

function removeOld(directory: string): void {
  const oldest = Date.now() - KEPT_DAYS * 24 * 60 * 60 * 1000;
  for (const name of readdirSync(directory)) {
    const file = join(directory, name);
    if (name.endsWith(".jsonl") && statSync(file).mtimeMs < oldest) rmSync(file);
  }
}
