import { createHash } from "node:crypto";
import { readdirSync, renameSync, rmSync, statSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import type { z } from "zod";
import { hasCode } from "../has-code.ts";
import { ApiError } from "../http/route.ts";
import { isRecord } from "../json/is-record.ts";
import { readWhatFits, type Substitutes } from "../json/read-what-fits.ts";
import { isSealed, type SecretBox } from "../secrets/secret-box.ts";
import { readFileSync, writeFileSync } from "./patient-files.ts";
import { withLock } from "./with-lock.ts";
import { isUntouchedFor } from "./untouched-for.ts";

/** By then whoever wrote a draft has put it in its place, or never will. */
const DRAFT_LIFE_MS = 10_000;

export type StateFile<State> = {
  read(): State;
  /** Stores the state as `change` leaves it. When that throws, everything stays as it was. */
  update<Result>(change: (state: State) => Result): Result;
};

export type VersionedFile<State> = StateFile<State> & {
  /** Another text after each change, also by another server. */
  version(): string;
};

type Options = {
  secrets: SecretBox;
  warn: (message: string) => void;
  substitutes?: Substitutes;
};

/**
 * A JSON file that is read anew each time and written whole. No two changes overwrite one another,
 * not even those of a second server on the same folder. Parts that make no sense are left out, and the
 * next write keeps a copy of the file as it was. A file that is no JSON at all is refused, and stays.
 */
export function openStateFile<State>(
  path: string,
  schema: z.ZodType<State>,
  { secrets, warn, substitutes }: Options,
): VersionedFile<State> {
  let lastWarning = "";

  /** Writes a copy, unless the same thing was kept before. */
  function keepAside(text: string, identity: string): string {
    const digest = createHash("sha256").update(identity).digest("hex").slice(0, 8);
    const copy = `${path}.unreadable-${digest}`;
    try {
      writeFileSync(copy, text, { mode: 0o600, flag: "wx", flush: true });
    } catch (error) {
      if (!hasCode(error, "EEXIST")) throw error;
    }
    return copy;
  }

  function readAll() {
    const text = readText(path) ?? "{}";
    const stored = parseJson(text);
    if (!isRecord(stored)) {
      throw new ApiError(
        422,
        `The file ${path} is damaged: it is no valid JSON. Correct it, or move it away to begin without it.`,
      );
    }
    const { state, leftOut } = readWhatFits(schema, stored, substitutes);
    const warning = leftOut.join(", ");
    if (warning && warning !== lastWarning) {
      warn(`Left out of ${path}, since it can't be read: ${warning}. Correct it there.`);
    }
    lastWarning = warning;
    return { text, state, isWhole: leftOut.length === 0 };
  }

  function update<Result>(change: (state: State) => Result): Result {
    const draft = `${path}.${process.pid}.new`;
    return withLock(path, () => {
      const { text, state, isWhole } = readAll();
      const result = change(state);
      const checked = schema.safeParse(state);
      if (!checked.success) throw new ApiError(422, describe(checked.error));
      if (!isWhole) keepAside(text, text);
      try {
        writeFileSync(draft, JSON.stringify(checked.data, null, 2), { mode: 0o600, flush: true });
        renameSync(draft, path);
      } finally {
        rmSync(draft, { force: true });
      }
      return result;
    });
  }

  removeOldDrafts(path);
  const text = readText(path) ?? "{}";
  const foreign = foreignSecrets(parseJson(text), secrets);
  if (foreign.length > 0) {
    const copy = keepAside(text, foreign.join());
    warn(
      `VQ_SECRET_KEY does not decrypt ${foreign.length} secrets in ${path}. They count as not set; a copy of the file is kept as ${copy}.`,
    );
  }
  return { read: () => readAll().state, version: () => versionOf(path), update };
}

/** Reads the state only when it has changed: for what every poll of a page asks. Don't change it. */
export function keepRead<State>(file: VersionedFile<State>): () => State {
  let known: { version: string; state: State } | undefined;
  return () => {
    const version = file.version();
    if (known?.version !== version) known = { version, state: file.read() };
    return known.state;
  };
}

/** A server that was killed in the middle of a write has left one, with secrets since deleted. */
function removeOldDrafts(path: string): void {
  const folder = dirname(path);
  const drafts = readdirSync(folder).filter(
    (name) => name.startsWith(`${basename(path)}.`) && name.endsWith(".new"),
  );
  for (const draft of drafts.map((name) => join(folder, name))) {
    if (isUntouchedFor(draft, DRAFT_LIFE_MS)) rmSync(draft, { force: true });
  }
}

function readText(path: string): string | null {
  try {
    return readFileSync(path, "utf8");
  } catch (error) {
    if (hasCode(error, "ENOENT")) return null;
    throw error;
  }
}

function versionOf(path: string): string {
  const found = statSync(path, { throwIfNoEntry: false });
  return found ? `${found.ino} ${found.mtimeMs} ${found.size}` : "";
}

/** Undefined for a text that is no JSON. */
function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

function foreignSecrets(value: unknown, secrets: SecretBox): string[] {
  if (isSealed(value)) return secrets.open(value) === null ? [value] : [];
  if (typeof value !== "object" || value === null) return [];
  return Object.values(value).flatMap((inner) => foreignSecrets(inner, secrets));
}

const describe = (error: z.ZodError) =>
  error.issues.map(({ path, message }) => `${path.join(".")}: ${message}`).join("; ");
