import { createHmac } from "node:crypto";
import { setTimeout as sleep } from "node:timers/promises";
import { z } from "zod";
import type { DescribedRoute } from "../../../server-kit/src/http/describe-api.ts";
import type { Logger } from "../../../server-kit/src/http/logger.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { keyCheck } from "../../../server-kit/src/http/session-key.ts";
import { boundedText } from "../../../server-kit/src/programs/bounded-output.ts";
import { pickCredentials } from "../../../server-kit/src/secrets/pick-credentials.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { openSecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
import { API_PREFIX } from "../context.ts";
import { findArchive } from "../find-archive.ts";
import { keyValuePath, keyValueToken } from "../key-value-access.ts";
import { messageOf } from "../message-of.ts";
import type { RunEngine } from "../run-engine.ts";
import type { Store } from "../store/open-store.ts";
import type { Run, RunChanges } from "../store/run.ts";
import { type AgentServerAccess, openAgentServer, orNull } from "./agent-server.ts";
import { conversationWork } from "./conversation-work.ts";
import { openRunFolders } from "./run-folders.ts";
import { scriptWork } from "./script-work.ts";
import { openWaitingRuns } from "./waiting-runs.ts";
import type { Ending, Work } from "./work.ts";

/**
 * Each of them builds and tests, on a machine on which somebody works, and asks a model whose provider
 * grants few calls at once. Scripts count apart: a model that never answers holds up none of them.
 */
const MAX_AT_ONCE = 5;
const KINDS = ["agent", "script"] as const;
type Kind = (typeof KINDS)[number];
/** For automations without a limit of their own: an agent that takes longer has lost its way. */
const USUAL_TIMEOUT_S = 6 * 3600;
const MAX_TIMEOUT_S = 86_400;
/** An agent server that is away for longer has stopped by then, and its work with it. */
const STOP_WITHIN_MS = 600_000;
/** So long a caller waits for the end of what he has cancelled. */
const CANCEL_MS = 5000;
const RETRY_MS = 5000;
const CLEAR_EVERY_MS = 86_400_000;
/** Each page of the runs brings them all along. */
const MAX_ERROR_BYTES = 8000;
const HAS_FAILED = "It has failed.";
/** Spread over lines, a larger event could take a hundred times its length. */
const MAX_LEGIBLE_LENGTH = 200_000;

const Report = z.object({ status: z.enum(["COMPLETED", "FAILED"]), error: z.string().nullish() });

type Job = { automationId: string; kind: Kind; stop: AbortController; ended: Promise<void> };

type Options = {
  store: Store;
  secrets: SecretBox;
  agentServer: AgentServerAccess;
  /** Where scripts reach the agent server. */
  agentServerForScripts: string;
  /** Where scripts reach this service. */
  baseUrl: string;
  /** Each run gets a folder in it. */
  workspaces: string;
  log: Logger;
};

export function openRunEngine(options: Options): RunEngine {
  const { store, agentServer, log } = options;
  const server = openAgentServer(agentServer);
  const folders = openRunFolders(options.workspaces);
  const waiting = { agent: openWaitingRuns(), script: openWaitingRuns() };
  const jobs = new Map<string, Job>();
  const closing = new AbortController();

  const kindOf = ({ automationId }: Pick<Run, "automationId">): Kind =>
    store.automations.find(automationId)?.prompt ? "agent" : "script";

  /** A script gets a key with which it can report its own end, and nothing else. */
  const reportKey = (runId: string) =>
    createHmac("sha256", agentServer.apiKey).update(runId).digest("hex");

  /** What a script is told about its surroundings. */
  const environmentOf = ({ id, automationId }: Pick<Run, "id" | "automationId">) => ({
    AUTOMATION_CALLBACK_URL: `${options.baseUrl}${API_PREFIX}/v1/runs/${id}/callback`,
    AUTOMATION_CALLBACK_API_KEY: reportKey(id),
    AUTOMATION_RUN_ID: id,
    AUTOMATION_KV_URL: options.baseUrl + keyValuePath(automationId),
    AUTOMATION_KV_TOKEN: keyValueToken(options.secrets, automationId),
    AGENT_SERVER_URL: options.agentServerForScripts,
  });

  /**
   * What a script says about its failure, without the secrets that it was given, as in its output. When
   * these can't be read, only that it has failed.
   */
  async function readReason(run: Run, error?: string | null): Promise<string> {
    if (!error) return HAS_FAILED;
    try {
      const { settings } = server;
      const { secrets } = await settings.listSecrets();
      const values = await Promise.all(secrets.map(({ name }) => orNull(settings.getSecret(name))));
      const own = pickCredentials(Object.entries(environmentOf(run)));
      const mask = openSecretMask([...own, ...values.filter((value) => value !== null)]);
      return boundedText(mask.hide(error), MAX_ERROR_BYTES);
    } catch (problem) {
      log.warn(
        `The report of run ${run.id} may hold secrets, and was not kept: ${messageOf(problem)}`,
      );
      return HAS_FAILED;
    }
  }

  /** Reads or writes also when the disk is full for a while, or another program holds the file. */
  async function patiently<Result>(work: () => Result): Promise<Result> {
    for (;;) {
      closing.signal.throwIfAborted();
      try {
        return work();
      } catch (error) {
        log.error(`A run has to wait for the database: ${messageOf(error)}`);
      }
      await sleep(RETRY_MS, undefined, { signal: closing.signal });
    }
  }

  function openWork(run: Run): (Work & { timeout: number; kind: Kind }) | null {
    const automation = store.automations.find(run.automationId);
    if (!automation) return null;
    const timeout = Math.min(automation.timeout || USUAL_TIMEOUT_S, MAX_TIMEOUT_S);
    const note = async (changes: RunChanges) => {
      await patiently(() => store.runs.change(run.id, changes));
    };
    const readEvent = async () =>
      legible((await patiently(() => store.runs.eventTextOf(run.id))) ?? "null");
    const folder = folders.pathOf(run.id);
    const task = { run, automation, server, folder, readEvent, note };
    if (automation.prompt) return { kind: "agent", timeout, ...conversationWork(task) };
    const environment = environmentOf(run);
    const bundle = findArchive(store, automation);
    return { kind: "script", timeout, ...scriptWork(task, { bundle, timeout, environment }) };
  }

  /** Does a run, or goes on with it, until it has ended. */
  async function attend(runId: string, stop: AbortController): Promise<void> {
    const run = await patiently(() => store.runs.find(runId));
    const work = run && (await patiently(() => openWork(run)));
    if (!run || !work || run.completedAt !== null) return;
    const timeoutAt = run.timeoutAt ?? new Date(Date.now() + work.timeout * 1000).toISOString();
    if (run.status === "PENDING") {
      const startedAt = new Date().toISOString();
      const details = { phase: "Preparing environment" };
      const changes = { status: "RUNNING", startedAt, timeoutAt, details } as const;
      await patiently(() => store.runs.change(runId, changes));
    }
    if (run.details?.ending) stop.abort(run.details.ending);
    const timer = setTimeout(
      () => stop.abort(timeIsUp(work.timeout)),
      // The clock may have been set in the meantime.
      Math.min(work.timeout * 1000, Math.max(0, Date.parse(timeoutAt) - Date.now())),
    );
    let ending: Ending;
    try {
      await folders.note(runId, work.kind);
      ending = await work.perform(AbortSignal.any([closing.signal, stop.signal]));
    } catch (error) {
      if (closing.signal.aborted) return;
      ending = stop.signal.aborted
        ? (stop.signal.reason as Ending)
        : { status: "FAILED", error: messageOf(error) };
      if (stop.signal.aborted) await halt(runId, work, ending);
    } finally {
      clearTimeout(timer);
    }
    const { status, ...changes } = ending;
    await patiently(() => store.runs.end(runId, status, changes));
  }

  /** What is decided is written down first: a restart must not let the run go on. */
  async function halt(runId: string, work: Work, ending: Ending): Promise<void> {
    await patiently(() => store.runs.change(runId, { details: { ending } }));
    const signal = AbortSignal.any([closing.signal, AbortSignal.timeout(STOP_WITHIN_MS)]);
    await work.stop(signal).catch((error: unknown) => {
      closing.signal.throwIfAborted();
      log.warn(`What run ${runId} has begun can't be stopped: ${messageOf(error)}`);
    });
  }

  /** Whether the run goes on, or somebody has gone on with its conversation. */
  async function isInUse(runId: string, since: Date): Promise<boolean> {
    if (store.runs.find(runId)?.completedAt === null) return true;
    const find = () => server.conversations.getConversations([runId]);
    const [conversation] = await server.reach(find, closing.signal);
    return conversation !== null && new Date(conversation?.updated_at ?? 0) > since;
  }

  const clearFolders = () =>
    folders.clear(isInUse).catch((error: unknown) => {
      if (!closing.signal.aborted) log.warn(`Old folders of runs stay: ${messageOf(error)}`);
    });

  function beginNext(): void {
    for (const kind of KINDS) {
      while (!closing.signal.aborted) {
        const atWork = [...jobs.values()].filter((job) => job.kind === kind);
        if (atWork.length >= MAX_AT_ONCE) break;
        const next = waiting[kind].next(atWork.map(({ automationId }) => automationId));
        if (!next) break;
        begin(next, kind);
      }
    }
  }

  function begin({ id, automationId }: Pick<Run, "id" | "automationId">, kind: Kind): void {
    const stop = new AbortController();
    const ended = attend(id, stop)
      .catch((error: unknown) => {
        if (!closing.signal.aborted) log.error(`Run ${id}: ${messageOf(error)}`);
      })
      .finally(() => {
        jobs.delete(id);
        beginNext();
      });
    jobs.set(id, { automationId, kind, stop, ended });
  }

  // What was at work stays so, however many there are.
  for (const run of store.runs.active()) {
    const kind = kindOf(run);
    if (run.status === "RUNNING") begin(run, kind);
    else waiting[kind].add(run, { isUrgent: false });
  }
  beginNext();
  void clearFolders();
  const clearing = setInterval(() => void clearFolders(), CLEAR_EVERY_MS);

  const reportRoute: DescribedRoute = {
    method: "POST",
    path: `${API_PREFIX}/v1/runs/:id/callback`,
    summary: "Takes the report with which a script ends its run.",
    openTo: "anyone",
    accepts: Report,
    async handle(request) {
      const id = request.params.id ?? "";
      const isKey = keyCheck(`Bearer ${reportKey(id)}`);
      if (!isKey(request.headers.authorization)) throw new ApiError(401, "Invalid API key");
      const { status, error } = await readBody(request, Report);
      const run = store.runs.find(id);
      if (run?.completedAt === null) {
        const reason = status === "FAILED" ? await readReason(run, error) : null;
        store.runs.end(id, status, { error: reason });
      }
      return { json: { success: true } };
    },
  };

  return {
    routes: [reportRoute],

    start(runId) {
      const run = store.runs.find(runId);
      if (!run) return;
      waiting[kindOf(run)].add(run, { isUrgent: run.details?.startedBy === "manual" });
      beginNext();
    },

    async cancel(runId) {
      const run = store.runs.find(runId);
      if (!run || run.completedAt !== null) return false;
      const job = jobs.get(runId);
      if (!job) {
        const hasEnded = store.runs.end(runId, "CANCELLED");
        waiting[kindOf(run)].remove(run);
        return hasEnded;
      }
      job.stop.abort({ status: "CANCELLED" } satisfies Ending);
      await Promise.race([job.ended, sleep(CANCEL_MS, undefined, { ref: false })]);
      return true;
    },

    async close() {
      clearInterval(clearing);
      closing.abort();
      server.close();
      await Promise.all([...jobs.values()].map(({ ended }) => ended));
    },
  };
}

const legible = (json: string): string =>
  json.length > MAX_LEGIBLE_LENGTH ? json : JSON.stringify(JSON.parse(json), null, 2);

function timeIsUp(seconds: number): Ending {
  const time = seconds < 120 ? `${seconds} seconds` : `${Math.round(seconds / 60)} minutes`;
  return { status: "FAILED", error: `It was stopped after ${time}, the most that a run may take.` };
}
