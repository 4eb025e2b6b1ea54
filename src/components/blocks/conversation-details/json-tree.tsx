/*
 * Draws a value as nested, foldable lines by rendering itself for the parts of lists and records.
 * Anything else ends the recursion as a single line of JSON.
 */
import { isRecord } from "#/utils/data/is-record.ts";

const VALUE_CLASSES: Partial<Record<string, string>> = {
  string: "text-success-soft-foreground",
  number: "text-warning-soft-foreground",
  boolean: "text-info",
};

/** Data whose parts can be folded. */
export function JsonTree({ name, value }: { name?: string; value: unknown }) {
  const label = name !== undefined && <span className="text-contrast">{name}: </span>;
  const isList = Array.isArray(value);
  if (!isList && !isRecord(value)) {
    return (
      <div className="wrap-anywhere">
        {label}
        <span className={VALUE_CLASSES[typeof value] ?? "text-muted"}>{JSON.stringify(value)}</span>
      </div>
    );
  }
  // Works for lists, too, whose parts are then named by index.
  const entries = Object.entries(value);
  const parts = entries.map(([key, part]) => <JsonTree key={key} name={key} value={part} />);
  // The nameless root gets no fold of its own: `{ a: [1, 2] }` begins with `a: [2]`, which holds
  // `0: 1` and `1: 2`.
  if (name === undefined) return parts;
  return (
    <details open>
      <summary className="cursor-pointer">
        {label}
        <span className="text-muted">{isList ? `[${entries.length}]` : `{${entries.length}}`}</span>
      </summary>
      <div className="border-border-subtle ms-1 border-s ps-3">{parts}</div>
    </details>
  );
}
