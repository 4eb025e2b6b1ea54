import { setTimeout as sleep } from "node:timers/promises";
import { ReadBuffer, serializeMessage, type Transport } from "@modelcontextprotocol/client";
import { type ProgramOptions, startProgram } from "../agent/start-program.ts";

/** Servers end by themselves when their input ends, and some have to clean up first. */
const LEAVE_WITHIN_MS = 1000;

/** Talks to an MCP server that is a program of this machine, and ends it with all that it has started. */
export function programTransport(options: ProgramOptions, onBytes: (count: number) => void) {
  let program: Awaited<ReturnType<typeof startProgram>> | undefined;
  let writer: WritableStreamDefaultWriter<Uint8Array> | undefined;
  let reading: Promise<void> | undefined;

  // How much may come is for the caller to say.
  const buffer = new ReadBuffer({ maxBufferSize: Infinity });
  /** Gives undefined for what is no message: some servers also log there. */
  function takeMessage() {
    try {
      return buffer.readMessage();
    } catch {
      return undefined;
    }
  }

  async function read(output: ReadableStream<Uint8Array>): Promise<void> {
    try {
      for await (const chunk of output) {
        onBytes(chunk.length);
        buffer.append(Buffer.from(chunk));
        for (let message; (message = takeMessage()) !== null;) {
          if (message) transport.onmessage?.(message);
        }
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
