import type { BashCommandState, BashResult } from "@velquin/agent-server-client";
import { randomUUID } from "node:crypto";
import { existsSync } from "node:fs";
import { z } from "zod";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../../server-kit/src/http/route.ts";
import { runCommand } from "../../../server-kit/src/programs/run-command.ts";
import { pickCredentials } from "../../../server-kit/src/secrets/pick-credentials.ts";
import { openSecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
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
  environment: z.record(z.string().regex(/^[A-Za-z_]\w*$/), z.string()).default({}),
  with_secrets: z.boolean().default(false),
});
const StartedCommand = Command.extend({ command_id: CommandId });

type Options = {
  /** Where relative folders start. */
  home: string;
  outputDirectory: string;
  /** For the commands that ask for them. */
  secrets: () => Record<string, string>;
  hiddenValues: () => string[];
};

export function openCommandRoutes({ home, outputDirectory, ...options }: Options) {
  const outputs = openCommandOutputs(outputDirectory);
  const closing = new AbortController();
  const running = new Set<Promise<unknown>>();
  /** What stops the commands that go on without their callers. */
  const started = new Map<string, { stop: AbortController; ended: Promise<unknown> }>();
  /** How these have ended: on a full disk their records don't tell. */
  const exitCodes = new Map<string, number>();

  const findFolder = (cwd: string | null | undefined): string => {
    const folder = locatePath(home, cwd ?? "");
    if (!existsSync(folder)) throw new ApiError(404, `The folder ${folder} does not exist.`);
    return folder;
  };

  async function run(
    { command, timeout, environment, with_secrets }: z.output<typeof Command>,
    place: { cwd: string; commandId: string; isNamed: boolean },
    signal: AbortSignal,
  ) {
    const saved = with_secrets ? options.secrets() : {};
    const hidden = [
      ...(with_secrets ? options.hiddenValues() : []),
      ...pickCredentials(Object.entries(environment)),
    ];
    const record = outputs.record(place.commandId, {
      isNamed: place.isNamed,
      mask: openSecretMask(hidden),
    });
    let exitCode: number | null = null;
    try {
      const result = await runCommand({
        command,
        cwd: place.cwd,
        env: { ...saved, ...environment },
        timeoutMs: timeout * 1000,
        signal,
        maxOutputBytes: MAX_OUTPUT_BYTES,
        onOutput: (text, stream) => record.add(text, stream),
      });
      exitCode = result.exitCode;
      return result;
    } finally {
      // What this server ends with itself has not come to its end.
      await record.close(closing.signal.aborted ? null : exitCode);
    }
  }

  async function execute(request: z.output<typeof Command>, signal: AbortSignal) {
    const cwd = findFolder(request.cwd);
    const { command, command_id } = request;
    const commandId = command_id ?? randomUUID();
    const place = { cwd, commandId, isNamed: Boolean(command_id) };
    const { exitCode, stdout, stderr } = await run(request, place, signal);
    const isLong = stdout.length + stderr.length > MAX_REPEATED_LENGTH;
    const output = isLong ? undefined : stdout + stderr;
    return { command_id: commandId, command, exit_code: exitCode, stdout, stderr, output };
  }

  function start(request: z.output<typeof StartedCommand>): void {
    const { command_id: commandId } = request;
    const cwd = findFolder(request.cwd);
    // Noted before it begins: after a crash nobody could tell whether it had.
    if (!outputs.reserve(commandId)) return;
    const stop = new AbortController();
    const signal = AbortSignal.any([closing.signal, stop.signal]);
    const ended: Promise<unknown> = run(request, { cwd, commandId, isNamed: true }, signal)
      .then(({ exitCode }) => {
        if (!closing.signal.aborted) exitCodes.set(commandId, exitCode);
      })
      // The caller reads how it went from its state.
      .catch(() => {})
      .finally(() => {
        // Nobody would look after what it has left in the background.
        stop.abort();
        running.delete(ended);
        started.delete(commandId);
      });
    running.add(ended);
    started.set(commandId, { stop, ended });
  }

  async function stateOf(commandId: string): Promise<BashCommandState> {
    if (started.has(commandId)) {
      return { command_id: commandId, status: "running", exit_code: null };
    }
    const exitCode = exitCodes.get(commandId) ?? (await outputs.exitCodeOf(commandId));
    if (exitCode === undefined) throw new ApiError(404, "There is no such command.");
    const status = exitCode === null ? "lost" : "ended";
    return { command_id: commandId, status, exit_code: exitCode };
  }

  const wantedId = ({ params }: ApiRequest): string => {
    const id = CommandId.safeParse(params.id);
    if (!id.success) throw new ApiError(404, "There is no such command.");
    return id.data;
  };

  const routes: Route[] = [
    jsonRoute("POST", "/api/bash/execute_bash_command", async (request): Promise<BashResult> => {
      const command = await readBody(request, Command);
      // A caller that leaves ends its command, but not what a finished one keeps running behind it.
      const left = new AbortController();
      const leave = () => left.abort();
      request.signal.addEventListener("abort", leave);
      const result = execute(command, AbortSignal.any([closing.signal, left.signal]));
      running.add(result);
      try {
        return await result;
      } finally {
        running.delete(result);
        request.signal.removeEventListener("abort", leave);
      }
    }),
    jsonRoute(
      "POST",
      "/api/bash/commands",
      async (request) => {
        const command = await readBody(request, StartedCommand);
        start(command);
        return stateOf(command.command_id);
      },
      201,
    ),
    jsonRoute("GET", "/api/bash/commands/:id", (request) => stateOf(wantedId(request))),
    jsonRoute("POST", "/api/bash/commands/:id/stop", async (request) => {
      const id = wantedId(request);
      const command = started.get(id);
      command?.stop.abort();
      await command?.ended;
      return stateOf(id);
    }),
    jsonRoute("GET", "/api/bash/events/search", async ({ query }) => {
      const commandId = CommandId.safeParse(query.get("command_id__eq"));
      if (!commandId.success) throw new ApiError(400, "The query needs a command_id__eq.");
      const kind = query.get("kind__eq") ?? "BashOutput";
      const start = Number(query.get("page_id") ?? 0);
      if (!Number.isInteger(start) || start < 0) throw new ApiError(400, "There is no such page.");
      const page = await outputs.search(commandId.data, start);
      return { ...page, items: page.items.filter((event) => event.kind === kind) };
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
