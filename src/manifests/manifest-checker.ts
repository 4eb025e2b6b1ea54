import { isRecord } from "#/utils/data/is-record.ts";

const MARKUP_PATTERN = /<[A-Za-z/!]/;
const SLUG_PATTERN = /^[a-z0-9]+(-[a-z0-9]+)*$/;

export const isSlug = (value: unknown): value is string =>
  typeof value === "string" && SLUG_PATTERN.test(value);

export const isOneOf = <Item extends string>(
  items: readonly Item[],
  value: unknown,
): value is Item => (items as readonly unknown[]).includes(value);

/** Collects what is wrong with a document that somebody else has published, instead of trusting it. */
export class ManifestChecker {
  readonly errors: string[] = [];

  fail(path: string, reason: string): false {
    this.errors.push(`${path}: ${reason}`);
    return false;
  }

  /** Texts for the user are shown as they are. */
  copy(value: unknown, path: string): value is string {
    if (typeof value !== "string" || value === "") {
      return this.fail(path, "must be a non-empty string");
    }
    return !MARKUP_PATTERN.test(value) || this.fail(path, "must not contain markup");
  }

  /** The texts under these names. */
  copies(container: Record<string, unknown>, names: readonly string[], path: string): void {
    for (const name of names) this.copy(container[name], `${path}.${name}`);
  }

  closed(container: Record<string, unknown>, allowed: readonly string[], path: string): void {
    for (const key of Object.keys(container)) {
      if (!allowed.includes(key)) this.fail(`${path}.${key}`, "is not allowed");
    }
  }

  record(value: unknown, path: string): value is Record<string, unknown> {
    return isRecord(value) || this.fail(path, "must be an object");
  }

  /** An object that has no other fields than these. */
  closedRecord(
    value: unknown,
    allowed: readonly string[],
    path: string,
  ): value is Record<string, unknown> {
    if (!this.record(value, path)) return false;
    this.closed(value, allowed, path);
    return true;
  }

  filledList(value: unknown, path: string): value is unknown[] {
    return (
      (Array.isArray(value) && value.length > 0) || this.fail(path, "must be a non-empty array")
    );
  }
}
