import type { Database } from "./open-database.ts";

export type ValidationError = { field: string | null; code: string; message: string };

/** An automation that is still being set up. */
export type Draft = {
  id: string;
  endpoint: string;
  name: string | null;
  /** The request that would create the automation. */
  draft: Record<string, unknown>;
  validation_errors: ValidationError[] | null;
  dispatchable: boolean;
  source_automation_id: string | null;
  /** The automation with which it has been tried out, and how that went last. */
  materialized_automation_id: string | null;
  last_test_run_id: string | null;
  created_at: string;
  updated_at: string;
};

export const keepDrafts = (database: Database) => ({
  find: (id: string) =>
    database.records<Draft>("SELECT record FROM drafts WHERE id = ?", [id])[0] ?? null,
  save(draft: Draft): void {
    database.write("REPLACE INTO drafts VALUES (?, ?, ?)", [
      draft.id,
      draft.updated_at,
      JSON.stringify(draft),
    ]);
  },
  remove: (id: string) => database.write("DELETE FROM drafts WHERE id = ?", [id]) > 0,
  /** The last changed first. */
  page: (limit: number, offset: number) => ({
    drafts: database.records<Draft>(
      "SELECT record FROM drafts ORDER BY updated_at DESC LIMIT ? OFFSET ?",
      [limit, offset],
    ),
    total: database.count("drafts"),
  }),
});
