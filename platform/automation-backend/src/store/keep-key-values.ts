import { toStoredId } from "./ids.ts";
import type { Database } from "./open-database.ts";

type Entry = { key: string; sealedValue: string; updatedAt: string };

/** What scripts remember from one run to the next: each automation has a store of its own. */
export const keepKeyValues = (database: Database, now: () => Date) => ({
  /** Rises with every write to any of the store's keys. */
  versionOf: (automationId: string): number =>
    database.rows<{ version: number }>(
      "SELECT ifnull(MAX(version), 0) AS version FROM key_values WHERE automation_id = ?",
      [toStoredId(automationId)],
    )[0]?.version ?? 0,

  find: (automationId: string, key: string): Entry | null =>
    database.rows<Entry>(
      `SELECT key, value AS sealedValue, updated_at AS updatedAt FROM key_values
        WHERE automation_id = ? AND key = ?`,
      [toStoredId(automationId), key],
    )[0] ?? null,

  page(automationId: string, limit: number, offset: number) {
    const id = toStoredId(automationId);
    const [count] = database.rows<{ total: number }>(
      "SELECT COUNT(*) AS total FROM key_values WHERE automation_id = ?",
      [id],
    );
    const keys = database.rows<{ key: string }>(
      "SELECT key FROM key_values WHERE automation_id = ? ORDER BY key LIMIT ? OFFSET ?",
      [id, limit, offset],
    );
    return { keys: keys.map(({ key }) => key), total: count?.total ?? 0 };
  },

  write(automationId: string, entry: Omit<Entry, "updatedAt">, version: number): void {
    database.write("REPLACE INTO key_values VALUES (?, ?, ?, ?, ?)", [
      toStoredId(automationId),
      entry.key,
      version,
      now().toISOString(),
      entry.sealedValue,
    ]);
  },

  /**
   * The values of a batch's operations, each as the text that was sent: numbers that JavaScript would
   * round, and names that it would put in another order, stay as they are. Null where one is missing.
   */
  readValues: (batch: string): (string | null)[] =>
    database
      .rows<{ value: string | null }>(
        "SELECT value -> '$.value' AS value FROM json_each(?, '$.operations') ORDER BY key",
        [batch],
      )
      .map(({ value }) => value),
});
