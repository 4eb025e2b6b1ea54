import type { BashResult } from "@velquin/agent-server-client";
import { randomUUID } from "node:crypto";
import { existsSync } from "node:fs";
import { z } from "zod";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError, type Route } from "../../../server-kit/src/http/route.ts";
import { runCommand } from "../../../server-kit/src/programs/run-command.ts";
import { openCommandOutputs } from "./command-outputs.ts";
import { locatePath } from "./locate-path.ts";

/** For each of the two outputs in the answer; a list of 100,000 files fits in. */
const MAX_OUTPUT_BYTES = 16_000_000;

/** Beyond this both outputs come only one by one: a list of files would take twice the time. */
const MAX_REPEATED_LENGTH = 100_000;

const CommandId = z.string().regex(/^[\w-]{1,128}$/);
const Command = z.object({
  command: z.string().min(1),
  cwd: z.string().nullish(),
  timeout: z.number().positive().max(86_400).default(30),
  command_id: CommandId.nullish(),
});

export function openCommandRoutes(home: string, outputDirectory: string) {
  const outputs = openCommandOutputs(outputDirectory);
  const closing = new AbortController();
  const running = new Set<Promise<unknown>>();

  const execute = async (request: z.infer<typeof Command>, signal: AbortSignal) => {
    const cwd = locatePath(home, request.cwd ?? "");
    if (!existsSync(cwd)) throw new ApiError(404, `The folder ${cwd} does not exist.`);
    const commandId = request.command_id ?? randomUUID();
    const record = outputs.record(commandId, Boolean(request.command_id));
    try {
      const { exitCode, stdout, stderr } = await runCommand({
        command: request.command,
        cwd,
        env: {},
        timeoutMs: request.timeout * 1000,
        signal,
        maxOutputBytes: MAX_OUTPUT_BYTES,
        onOutput: (text, stream) => record.add(text, stream),
      });
      const { command } = request;
      const isLong = stdout.length + stderr.length > MAX_REPEATED_LENGTH;
      const output = isLong ? undefined : stdout + stderr;
      return { command_id: commandId, command, exit_code: exitCode, stdout, stderr, output };
    } finally {
      await record.close();
    }
  };

  const routes: Route[] = [
    jsonRoute("POST", "/api/bash/execute_bash_command", async (request): Promise<BashResult> => {
      const command = await readBody(request, Command);
      // A caller that leaves ends its command, but not what a finished one keeps running behind it.
      const left = new AbortController();
      const leave = () => left.abort();
      request.signal.addEventListener("abort", leave);
      const run = execute(command, AbortSignal.any([closing.signal, left.signal]));
      running.add(run);
      try {
        return await run;
      } finally {
        running.delete(run);
        request.signal.removeEventListener("abort", leave);
      }
    }),
    jsonRoute("GET", "/api/bash/events/search", async ({ query }) => {
      const commandId = CommandId.safeParse(query.get("command_id__eq"));
      if (!commandId.success) throw new ApiError(400, "The query needs a command_id__eq.");
      const kind = query.get("kind__eq") ?? "BashOutput";
      if (kind !== "BashOutput") return { items: [], next_page_id: null };
      const start = Number(query.get("page_id") ?? 0);
      if (!Number.isInteger(start) || start < 0) throw new ApiError(400, "There is no such page.");
      return outputs.search(commandId.data, start);
    }),
  ];

  return {
    routes,
    /** Ends every command, with all that it has started. */
    async close(): Promise<void> {
      closing.abort();
      await Promise.allSettled(running);
    },
  };
}
