import { randomUUID } from "node:crypto";
import type { Database } from "./open-database.ts";

/** Somebody may still be setting up the automation for which he has uploaded one. */
const UNUSED_KEPT_MS = 7 * 86_400_000;

/** The archives of script automations. */
export function keepBundles(database: Database, now: () => Date) {
  return {
    /** Gives the path under which an automation names it. */
    add(name: string, content: Uint8Array): string {
      const path = `vq-internal://uploads/${encodeURIComponent(name)}-${randomUUID()}.tar.gz`;
      database.write("INSERT INTO bundles VALUES (?, ?, ?)", [path, now().toISOString(), content]);
      return path;
    },
    removeUnused(): void {
      database.write(
        `DELETE FROM bundles WHERE created_at < ? AND path NOT IN (
          SELECT ifnull(json_extract(record, '$.tarball_path'), '') FROM automations
          UNION SELECT ifnull(json_extract(record, '$.draft.tarball_path'), '') FROM drafts)`,
        [new Date(now().getTime() - UNUSED_KEPT_MS).toISOString()],
      );
    },
    has: (path: string) => database.rows("SELECT 1 FROM bundles WHERE path = ?", [path]).length > 0,
    find(path: string): Uint8Array | null {
      const [row] = database.rows<{ content: ArrayBuffer }>(
        "SELECT content FROM bundles WHERE path = ?",
        [path],
      );
      return row ? new Uint8Array(row.content) : null;
    },
  };
}
