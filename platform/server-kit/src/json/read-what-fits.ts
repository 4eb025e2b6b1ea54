import type { z } from "zod";

type Path = readonly PropertyKey[];
type Holder = Record<PropertyKey, unknown>;

/** By the path of a value, such as "limits.steps": what counts in its place when it can't be read. */
export type Substitutes = Record<string, unknown>;

/**
 * Reads a record of which parts may make no sense, as after a slip in an edit by hand. Only these are
 * left out, or the whole entry where it can't do without them. `leftOut` has their paths.
 */
export function readWhatFits<State>(
  schema: z.ZodType<State>,
  record: Record<string, unknown>,
  substitutes: Substitutes = {},
): { state: State; leftOut: string[] } {
  const rest = structuredClone(record);
  const leftOut = new Set<string>();
  for (;;) {
    const parsed = schema.safeParse(rest);
    if (parsed.success) return { state: parsed.data, leftOut: [...leftOut] };
    const odd = new Map(
      parsed.error.issues.map((issue) => {
        const path = findOdd(rest, issue.path);
        if (path.length === 0) throw parsed.error;
        return [path.join("."), path];
      }),
    );
    // What comes later in a list goes first, and what lies deeper: so all other paths stay right.
    const inOrder = [...odd].reverse().sort(([, one], [, other]) => other.length - one.length);
    for (const [name, path] of inOrder) {
      replace(rest, path, leftOut.has(name) ? undefined : substitutes[name]);
      leftOut.add(name);
    }
  }
}

/** The path of the value itself or, where that is missing, of what can't do without it. */
function findOdd(record: Holder, path: Path): Path {
  let inner: unknown = record;
  const missing = path.findIndex((key) => {
    if (typeof inner !== "object" || inner === null || !Object.hasOwn(inner, key)) return true;
    inner = (inner as Holder)[key];
    return false;
  });
  return missing < 0 ? path : path.slice(0, missing);
}

function replace(record: Holder, path: Path, substitute: unknown): void {
  const holder = path.slice(0, -1).reduce((inner, key) => inner[key] as Holder, record);
  const key = path.at(-1) ?? "";
  if (substitute !== undefined) holder[key] = substitute;
  else if (Array.isArray(holder)) holder.splice(Number(key), 1);
  else delete holder[key];
}
