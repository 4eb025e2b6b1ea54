import { dropUndefined } from "./drop-undefined.ts";

/** The fields that have a value; undefined when none has. */
export function compact<Fields extends object>(fields: Fields | undefined): Fields | undefined {
  const present = dropUndefined(fields ?? {}) as Fields;
  return Object.keys(present).length > 0 ? present : undefined;
}
