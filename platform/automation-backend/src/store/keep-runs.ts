import { randomUUID } from "node:crypto";
import { fromStoredId, toStoredId } from "./ids.ts";
import type { Database } from "./open-database.ts";
import type { FinalStatus, Run, RunChanges, RunDetails, RunStatus } from "./run.ts";

type Row = {
  id: string;
  automation_id: string;
  status: RunStatus;
  conversation_id: string | null;
  bash_command_id: string | null;
  sandbox_id: string | null;
  error_detail: string | null;
  cost: number | null;
  created_at: string;
  started_at: string | null;
  completed_at: string | null;
  timeout_at: string | null;
  has_event: 0 | 1;
  record: string | null;
};

type NewRun = {
  automationId: string;
  details: RunDetails;
  /** What has started it, as JSON. */
  eventText?: string | null;
  /** Why it is never done. */
  skippedFor?: string;
};

/** All but the event, which may be large. */
const COLUMNS = `id, automation_id, status, conversation_id, bash_command_id, sandbox_id, error_detail,
  cost, created_at, started_at, completed_at, timeout_at, event_payload IS NOT NULL AS has_event, record`;

/** Those that other programs have written are nobody's to do. */
const IS_ACTIVE = "record IS NOT NULL AND status IN ('PENDING', 'RUNNING')";

export function keepRuns(database: Database, now: () => Date) {
  function find(id: string): Run | null {
    return select("WHERE id = ?", toStoredId(id))[0] ?? null;
  }

  function put(run: Run, eventText: string | null = null): void {
    const row = { ...toRow(run), event_payload: eventText };
    const names = Object.keys(row);
    database.write(
      `REPLACE INTO automation_runs (${names.join(", ")}) VALUES (${names.map(() => "?").join(", ")})`,
      Object.values(row),
    );
  }

  /** Does nothing to a run that has ended, and tells whether it was still active. */
  function changeActive(id: string, changes: RunChanges, ending: Partial<Run> = {}): boolean {
    return database.atOnce(() => {
      const row = find(id);
      if (!row?.details || row.completedAt !== null) return false;
      const details = { ...row.details, ...changes.details };
      const changed = toRow({ ...row, ...changes, ...ending, details });
      const settings = Object.keys(changed).map((name) => `${name} = ?`);
      // It may be large, and tell much, and is of no use to a run that has ended.
      if (ending.completedAt) settings.push("event_payload = NULL");
      database.write(`UPDATE automation_runs SET ${settings.join(", ")} WHERE id = ?`, [
        ...Object.values(changed),
        changed.id,
      ]);
      return true;
    });
  }

  const select = (condition: string, ...values: (string | number)[]): Run[] =>
    database.rows<Row>(`SELECT ${COLUMNS} FROM automation_runs ${condition}`, values).map(fromRow);

  return {
    find,
    /** The event that has started a run that goes on, as JSON. */
    eventTextOf: (id: string): string | null =>
      database.rows<{ event_payload: string | null }>(
        "SELECT event_payload FROM automation_runs WHERE id = ?",
        [toStoredId(id)],
      )[0]?.event_payload ?? null,
    /** Adds a run as it is, or puts it in the place of the stored one. */
    put,
    /** Adds a run, which is PENDING unless it is skipped. */
    add({ automationId, details, eventText = null, skippedFor }: NewRun): Run {
      const time = now().toISOString();
      const run: Run = {
        id: randomUUID(),
        automationId,
        status: skippedFor === undefined ? "PENDING" : "SKIPPED",
        conversationId: null,
        commandId: null,
        sandboxId: null,
        error: skippedFor ?? null,
        cost: null,
        createdAt: time,
        startedAt: time,
        completedAt: skippedFor === undefined ? null : time,
        timeoutAt: null,
        hasEvent: eventText !== null,
        details,
      };
      put(run, eventText);
      return run;
    },
    change: (id: string, changes: RunChanges) => changeActive(id, changes),
    /** Ends a run, once: false when it had ended already. */
    end: (id: string, status: FinalStatus, changes: Omit<RunChanges, "status"> = {}) =>
      changeActive(id, changes, { status, completedAt: now().toISOString() }),
    /** Those that are to be done or being done, the oldest first. */
    active: () => select(`WHERE ${IS_ACTIVE} ORDER BY created_at, rowid`),
    activeOf: (automationId: string) =>
      select(`WHERE automation_id = ? AND ${IS_ACTIVE}`, toStoredId(automationId)),
    /** The newest first. */
    pageOf: (automationId: string, limit: number, offset: number) =>
      select(
        "WHERE automation_id = ? ORDER BY created_at DESC, rowid DESC LIMIT ? OFFSET ?",
        toStoredId(automationId),
        limit,
        offset,
      ),
    countsOf: (automationId: string): Record<string, number> =>
      Object.fromEntries(
        database
          .rows<{ status: string; count: number }>(
            `SELECT status, COUNT(*) AS count FROM automation_runs WHERE automation_id = ?
              GROUP BY status`,
            [toStoredId(automationId)],
          )
          .map(({ status, count }) => [status, count]),
      ),
  };
}

const toRow = (run: Run): Omit<Row, "has_event"> => ({
  id: toStoredId(run.id),
  automation_id: toStoredId(run.automationId),
  status: run.status,
  conversation_id: run.conversationId,
  bash_command_id: run.commandId,
  sandbox_id: run.sandboxId,
  error_detail: run.error,
  cost: run.cost,
  created_at: run.createdAt,
  started_at: run.startedAt,
  completed_at: run.completedAt,
  timeout_at: run.timeoutAt,
  record: run.details && JSON.stringify(run.details),
});

const fromRow = (row: Row): Run => ({
  id: fromStoredId(row.id),
  automationId: fromStoredId(row.automation_id),
  status: row.status,
  conversationId: row.conversation_id,
  commandId: row.bash_command_id,
  sandboxId: row.sandbox_id,
  error: row.error_detail,
  cost: row.cost,
  createdAt: row.created_at,
  startedAt: row.started_at,
  completedAt: row.completed_at,
  timeoutAt: row.timeout_at,
  hasEvent: row.has_event === 1,
  details: row.record === null ? null : JSON.parse(row.record),
});
