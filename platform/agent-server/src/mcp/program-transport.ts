import { setTimeout as sleep } from "node:timers/promises";
import {
  deserializeMessage,
  type JSONRPCMessage,
  serializeMessage,
  type Transport,
} from "@modelcontextprotocol/client";
import {
  type ProgramOptions,
  startProgram,
} from "../../../server-kit/src/programs/start-program.ts";

/** Servers end by themselves when their input ends, and some have to clean up first. */
const LEAVE_WITHIN_MS = 1000;

/** Servers may also log there, but reading what only looks like messages takes its time. */
const MAX_BROKEN_MESSAGES = 1000;

/** Gives the messages that each piece of the output completes: one on a line. */
function createMessageReader(): (piece: Uint8Array) => JSONRPCMessage[] {
  const decoder = new TextDecoder();
  /** The pieces of a line that goes on. */
  let begun: string[] = [];
  let brokenCount = 0;

  function readLine(line: string): JSONRPCMessage[] {
    try {
      return [deserializeMessage(line)];
    } catch (error) {
      brokenCount += 1;
      if (brokenCount > MAX_BROKEN_MESSAGES) throw error;
      return [];
    }
  }
  return (piece) => {
    const text = decoder.decode(piece, { stream: true });
    const end = text.lastIndexOf("\n");
    if (end < 0) {
      begun.push(text);
      return [];
    }
    const lines = begun.join("") + text.slice(0, end);
    begun = [text.slice(end + 1)];
    return [...lines.matchAll(/^\{.*$/gm)].flatMap(([line]) => readLine(line));
  };
}

/** Talks to an MCP server that is a program of this machine, and ends it with all that it has started. */
export function programTransport(options: ProgramOptions, onBytes: (count: number) => void) {
  let program: Awaited<ReturnType<typeof startProgram>> | undefined;
  let writer: WritableStreamDefaultWriter<Uint8Array> | undefined;
  let reading: Promise<void> | undefined;
  const takeMessages = createMessageReader();

  async function read(output: ReadableStream<Uint8Array>): Promise<void> {
    try {
      for await (const chunk of output) {
        onBytes(chunk.length);
        for (const message of takeMessages(chunk)) transport.onmessage?.(message);
      }
    } catch (error) {
      transport.onerror?.(error instanceof Error ? error : new Error(String(error)));
    }
    await program?.end();
    transport.onclose?.();
  }

  const transport: Transport = {
    async start() {
      program = await startProgram(options);
      writer = program.input.getWriter();
      reading = read(program.output);
    },
    async send(message) {
      await writer?.write(new TextEncoder().encode(serializeMessage(message)));
    },
    async close() {
      void writer?.close().catch(() => {});
      await Promise.race([reading, sleep(LEAVE_WITHIN_MS)]);
      await program?.end();
      await reading;
    },
  };
  return { transport, describeEnd: () => program?.describeEnd() ?? "" };
}
