import { randomUUID } from "node:crypto";
import type { Database } from "./open-database.ts";

/** The archives of script automations. */
export function keepBundles(database: Database, now: () => Date) {
  return {
    /** Gives the path under which an automation names it. */
    add(name: string, content: Uint8Array): string {
      const path = `vq-internal://uploads/${encodeURIComponent(name)}-${randomUUID()}.tar.gz`;
      database.write("INSERT INTO bundles VALUES (?, ?, ?)", [path, now().toISOString(), content]);
      return path;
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
