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

export type Automations = ReturnType<typeof keepAutomations>;

export function keepAutomations(database: Database, now: () => Date) {
  const rowOf = (id: string) =>
    database.rows<Row>("SELECT * FROM automations WHERE id = ?", [toStoredId(id)])[0];

  return {
    find(id: string): Automation | null {
      const row = rowOf(id);
      return row ? fromRow(row) : null;
    },
    /** Adds an automation, or puts it in the place of the stored one. */
    save(automation: Automation): void {
      const { id, trigger, created_at, updated_at, last_triggered_at, tags, ...rest } = automation;
      const key = toStoredId(id);
      const text = JSON.stringify(trigger);
      database.atOnce(() => {
        const before = rowOf(id);
        // What is due stays due when something else changes in the meantime.
        const isSameSchedule =
          before?.trigger === text && fromRow(before).enabled === automation.enabled;
        const due = isSameSchedule ? before.next_due_at : dueAfter(automation, now());
        database.write(
          `INSERT INTO automations VALUES (?, ?, ?, ?, ?, ?, ?) ON CONFLICT (id) DO UPDATE SET
            trigger = excluded.trigger, updated_at = excluded.updated_at,
            last_triggered_at = excluded.last_triggered_at, next_due_at = excluded.next_due_at,
            record = excluded.record`,
          [
            key,
            text,
            created_at,
            updated_at,
            last_triggered_at,
            due,
            JSON.stringify({ ...rest, tags }),
          ],
        );
        database.write("DELETE FROM automation_tags WHERE automation_id = ?", [key]);
        for (const tag of new Set(tags)) {
          database.write("INSERT INTO automation_tags VALUES (?, ?)", [key, tag]);
        }
      });
    },
    /** With its runs. */
    remove: (id: string) => {
      database.write("DELETE FROM automations WHERE id = ?", [toStoredId(id)]);
    },
  };
}

export const dueAfter = ({ enabled, trigger }: Automation, time: Date): string | null =>
  enabled && trigger.type === "cron" ? (nextTime(trigger, time)?.toISOString() ?? null) : null;

const fromRow = (row: Row): Automation => ({
  ...JSON.parse(row.record),
  id: fromStoredId(row.id),
  trigger: JSON.parse(row.trigger),
  created_at: row.created_at,
  updated_at: row.updated_at,
  last_triggered_at: row.last_triggered_at,
});
