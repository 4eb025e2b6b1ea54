/*
 * Stores automations in a SQLite table and reads them back. Fields that are sorted by or needed
 * for scheduling have columns, the rest is JSON in one record, and tags are repeated in a table of
 * their own for filtering and counting. Saving works out when a cron trigger is due next; the
 * scheduler then finds due rows, moves their time on and marks them as triggered without rewriting
 * the record. Ids are converted on the way in and out, so callers see only the API's form.
 */
import { nextTime } from "../schedule.ts";
import type { Automation } from "./automation.ts";
import { fromStoredId, toStoredId } from "./ids.ts";
import type { Database } from "./open-database.ts";

type Row = {
  id: string;
  trigger: string;
  created_at: string;
  updated_at: string;
  last_triggered_at: string | null;
  next_due_at: string | null;
  record: string;
};

/**
 * Conditions that are set all have to hold; one that is null or left out doesn't restrict the
 * list.
 */
export type AutomationFilter = {
  tag?: string | null;
  factoryId?: string | null;
  inFactory?: boolean | null;
  /** As whom they run, seen from a user. */
  runAs?: { kind: string; user: string } | null;
};

export function keepAutomations(database: Database, now: () => Date) {
  const rowOf = (id: string) =>
    database.rows<Row>("SELECT * FROM automations WHERE id = ?", [toStoredId(id)])[0];

  function find(id: string): Automation | null {
    const row = rowOf(id);
    return row ? fromRow(row) : null;
  }

  return {
    find,
    /** The one that was made of a plugin under this id of its template. */
    findOfPlugin(templateId: string): Automation | null {
      const [row] = database.rows<Row>(
        `SELECT * FROM automations WHERE json_extract(record, '$.preset_metadata.template.id') = ?
          AND json_extract(record, '$.plugin_spec') IS NOT NULL`,
        [templateId],
      );
      return row ? fromRow(row) : null;
    },
    /** Adds an automation, or puts it in the place of the stored one. */
    save(automation: Automation): void {
      // What is taken out here has a column. It must not stay in the record as well, where it
      // would go stale when only the column is updated.
      const { id, trigger, created_at, updated_at, last_triggered_at, ...record } = automation;
      const key = toStoredId(id);
      const text = JSON.stringify(trigger);
      database.atOnce(() => {
        const before = rowOf(id);
        // What is due stays due when something else changes in the meantime.
        const isSameSchedule =
          before?.trigger === text && fromRow(before).enabled === automation.enabled;
        // The trigger is compared as JSON text, so even another order of its fields makes the time
        // be reckoned anew. Example: due at 10:00 and renamed at 10:01, it keeps 10:00 and still
        // starts; with a new schedule it gets the first time after 10:01.
        const due = isSameSchedule ? before.next_due_at : dueAfter(automation, now());
        database.write(
          `INSERT INTO automations VALUES (?, ?, ?, ?, ?, ?, ?) ON CONFLICT (id) DO UPDATE SET
            trigger = excluded.trigger, updated_at = excluded.updated_at,
            last_triggered_at = excluded.last_triggered_at, next_due_at = excluded.next_due_at,
            record = excluded.record`,
          [key, text, created_at, updated_at, last_triggered_at, due, JSON.stringify(record)],
        );
        database.write("DELETE FROM automation_tags WHERE automation_id = ?", [key]);
        // A tag that is given twice gets one row, so it counts once for its automation.
        for (const tag of new Set(automation.tags)) {
          database.write("INSERT INTO automation_tags VALUES (?, ?)", [key, tag]);
        }
      });
    },
    /** With its runs. */
    remove(id: string): void {
      database.write("DELETE FROM automations WHERE id = ?", [toStoredId(id)]);
    },
    /** The newest first, and how many there are on all pages. */
    page(limit: number, offset: number, filter: AutomationFilter = {}) {
      // Keeps the WHERE clause valid when no filter is set.
      const conditions = ["TRUE"];
      const values: string[] = [];
      if (filter.tag) {
        conditions.push("id IN (SELECT automation_id FROM automation_tags WHERE tag = ?)");
        values.push(filter.tag);
      }
      if (filter.factoryId) {
        conditions.push("json_extract(record, '$.factory_id') = ?");
        values.push(filter.factoryId);
      }
      // False is a filter too: it asks for those outside of any factory. Only null and undefined
      // leave it out.
      if (filter.inFactory != null) {
        conditions.push(
          `json_extract(record, '$.factory_id') IS ${filter.inFactory ? "NOT NULL" : "NULL"}`,
        );
      }
      if (filter.runAs) {
        const { kind, user } = filter.runAs;
        // IS gives false where the field is missing, while = would give NULL. NOT then keeps
        // automations that have no such field instead of dropping them.
        const isService = "json_extract(record, '$.run_as_kind') IS 'service'";
        if (kind === "service") conditions.push(isService);
        else {
          const isOwn = "json_extract(record, '$.user_id') IS ?";
          // Any kind but "service" and "me" means those of others, including automations without a
          // user.
          conditions.push(`NOT ${isService}`, kind === "me" ? isOwn : `NOT ${isOwn}`);
          values.push(user);
        }
      }
      const matching = `FROM automations WHERE ${conditions.join(" AND ")}`;
      // Uses the same conditions and values as the page, but no limit, so the total covers all
      // pages.
      const [count] = database.rows<{ total: number }>(
        `SELECT COUNT(*) AS total ${matching}`,
        values,
      );
      return {
        total: count?.total ?? 0,
        automations: database
          .rows<Row>(`SELECT * ${matching} ORDER BY created_at DESC, rowid DESC LIMIT ? OFFSET ?`, [
            ...values,
            limit,
            offset,
          ])
          .map(fromRow),
      };
    },
    /** In the order in which the list shows them first. */
    tags: () =>
      database.rows<{ tag: string; count: number }>(
        `SELECT tag, COUNT(*) AS count FROM automation_tags
          JOIN automations ON automations.id = automation_id
          GROUP BY tag ORDER BY MAX(created_at) DESC, MIN(automation_tags.rowid)`,
      ),
    /** Those that an event of this source may start. */
    waitingFor: (source: string): Automation[] =>
      database
        .rows<Row>("SELECT * FROM automations WHERE json_extract(trigger, '$.source') = ?", [
          source,
        ])
        .map(fromRow)
        .filter(({ enabled, trigger }) => enabled && trigger.type === "event"),
    /** When the next schedule is due. */
    nextDue: (): string | null =>
      database.rows<{ next_due_at: string }>(
        `SELECT next_due_at FROM automations WHERE next_due_at IS NOT NULL
          ORDER BY next_due_at LIMIT 1`,
      )[0]?.next_due_at ?? null,
    /** Those whose schedule is due, the longest first. */
    due: (limit: number): (Automation & { dueAt: string })[] =>
      database
        .rows<Row & { next_due_at: string }>(
          "SELECT * FROM automations WHERE next_due_at <= ? ORDER BY next_due_at LIMIT ?",
          [now().toISOString(), limit],
        )
        .map((row) => ({ ...fromRow(row), dueAt: row.next_due_at })),
    // Null takes the automation out of the schedule: the queries for due and scheduled ones pass
    // over it.
    setDue(id: string, time: string | null): void {
      database.write("UPDATE automations SET next_due_at = ? WHERE id = ?", [time, toStoredId(id)]);
    },
    // Also those whose time is still to come, so that they can be reckoned anew when the clock was
    // set back.
    scheduled: (): (Automation & { dueAt: string })[] =>
      database
        .rows<Row & { next_due_at: string }>(
          "SELECT * FROM automations WHERE next_due_at IS NOT NULL",
        )
        .map((row) => ({ ...fromRow(row), dueAt: row.next_due_at })),
    // Leaves updated_at alone, as a run is no change to the automation.
    markTriggered(id: string): void {
      database.write("UPDATE automations SET last_triggered_at = ? WHERE id = ?", [
        now().toISOString(),
        toStoredId(id),
      ]);
    },
  };
}

/**
 * Times are kept as ISO text in UTC, whose alphabetical order is that of time; the queries compare
 * and sort them as text. Null stands for disabled automations, event triggers and schedules
 * without a next time.
 */
const dueAfter = ({ enabled, trigger }: Automation, time: Date): string | null =>
  enabled && trigger.type === "cron" ? (nextTime(trigger, time)?.toISOString() ?? null) : null;

/**
 * The columns come after the record, so they win over a field of the same name in it.
 */
const fromRow = (row: Row): Automation => ({
  ...JSON.parse(row.record),
  id: fromStoredId(row.id),
  trigger: JSON.parse(row.trigger),
  created_at: row.created_at,
  updated_at: row.updated_at,
  last_triggered_at: row.last_triggered_at,
});
