/*
 * Keeps named factories in SQLite and reads them with the number of their automations. Membership
 * lies in each automation's record, not here, so adding, renaming or removing a factory writes
 * only its own row.
 */
import type { Database } from "./open-database.ts";

/** A named group of automations. */
export type Factory = { id: string; name: string; automation_count: number };

/** Those with which drafts were tried out are shown nowhere, and hold no factory. */
const IS_IN_FACTORY = `json_extract(automations.record, '$.factory_id') = factories.id
  AND json_extract(automations.record, '$.state') IS NOT 'DRAFT'`;

/**
 * Counted at each read, so no write has to keep a number in step; a factory without automations
 * gives 0. Callers append their WHERE or ORDER BY to the outer query.
 */
const SELECT = `SELECT id, name,
  (SELECT COUNT(*) FROM automations WHERE ${IS_IN_FACTORY}) AS automation_count FROM factories`;

export const keepFactories = (database: Database) => ({
  find: (id: string) => database.rows<Factory>(`${SELECT} WHERE id = ?`, [id])[0] ?? null,
  add(id: string, name: string): void {
    database.write("INSERT INTO factories VALUES (?, ?)", [id, name]);
  },
  rename(id: string, name: string): void {
    database.write("UPDATE factories SET name = ? WHERE id = ?", [name, id]);
  },
  remove(id: string): void {
    database.write("DELETE FROM factories WHERE id = ?", [id]);
  },
  /** The newest first. */
  page: (limit: number, offset: number) => ({
    factories: database.rows<Factory>(`${SELECT} ORDER BY rowid DESC LIMIT ? OFFSET ?`, [
      limit,
      offset,
    ]),
    total: database.count("factories"),
  }),
});
