import Libsql from "libsql";
import { ApiError } from "../../../server-kit/src/http/route.ts";

type Value = string | number | null | Uint8Array;

export type Database = {
  rows<Row>(sql: string, values?: Value[]): Row[];
  /** What the column `record` of the rows holds as JSON. */
  records<Item>(sql: string, values?: Value[]): Item[];
  count(table: string): number;
  /** Tells how many rows it has written or removed. */
  write(sql: string, values?: Value[]): number;
  /** All of it is written, or nothing. */
  atOnce<Result>(work: () => Result): Result;
  close(): void;
};

/** So long it waits for another program, such as `sqlite3`, that writes to the same file. */
const BUSY_MS = 2000;

/** Opens or makes the file. ":memory:" keeps everything in memory. */
export function openDatabase(path: string, versions: string[]): Database {
  const connection = explained(() => new Libsql(path, { timeout: BUSY_MS }));
  const statements = new Map<string, Libsql.Statement>();

  function prepare(sql: string): Libsql.Statement {
    const known = statements.get(sql);
    if (known) return known;
    const statement = connection.prepare(sql);
    statements.set(sql, statement);
    return statement;
  }

  const database: Database = {
    // The values go in as one list: a single one that is null or bytes would end the process.
    rows: <Row>(sql: string, values: Value[] = []) =>
      explained(() => prepare(sql).all(values) as Row[]),
    records: <Item>(sql: string, values: Value[] = []) =>
      database
        .rows<{ record: string }>(sql, values)
        .map(({ record }) => JSON.parse(record) as Item),
    count: (table) =>
      database.rows<{ total: number }>(`SELECT COUNT(*) AS total FROM ${table}`)[0]?.total ?? 0,
    write: (sql, values = []) => explained(() => prepare(sql).run(values).changes),
    atOnce(work) {
      if (connection.inTransaction) return work();
      explained(() => connection.exec("BEGIN IMMEDIATE"));
      try {
        const result = work();
        explained(() => connection.exec("COMMIT"));
        return result;
      } catch (error) {
        // A full disk has undone it already.
        if (connection.inTransaction) connection.exec("ROLLBACK");
        throw error;
      }
    },
    close: () => {
      connection.close();
    },
  };

  try {
    explained(() => {
      connection.pragma("journal_mode = WAL");
      connection.pragma("foreign_keys = ON");
    });
    database.atOnce(() => bringUpToDate(connection, versions));
  } catch (error) {
    connection.close();
    throw error;
  }
  return database;
}

/** Each version is the statements that lead to it from the one before. */
function bringUpToDate(connection: Libsql.Database, versions: string[]): void {
  const [{ user_version: found }] = connection.pragma("user_version") as [{ user_version: number }];
  if (found > versions.length) {
    throw new Error("The automations were written by a newer version of this program. Install it.");
  }
  for (const statements of versions.slice(found)) connection.exec(statements);
  connection.exec(`PRAGMA user_version = ${versions.length}`);
}

const EXPLANATIONS: [code: RegExp, status: number, detail: string][] = [
  [/FULL/, 507, "The disk is full, so nothing was saved. Free some space on it, then try again."],
  [/BUSY|LOCKED/, 503, "Another program is writing to the automations. Try again in a moment."],
  [
    /CORRUPT|NOTADB/,
    503,
    "The file with the automations is damaged. Put a copy of it in its place, or move it away to begin anew, then restart.",
  ],
  [/READONLY|CANTOPEN|PERM/, 503, "The file with the automations can't be written."],
  [/IOERR/, 503, "The file with the automations can't be read or written. Check its disk."],
];

/** Says what whoever runs the service can do about it. */
function explained<Result>(work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    const code = error instanceof Libsql.SqliteError ? error.code : "";
    const known = EXPLANATIONS.find(([pattern]) => pattern.test(code));
    if (!known) throw error;
    throw Object.assign(new ApiError(known[1], known[2]), { cause: error });
  }
}
