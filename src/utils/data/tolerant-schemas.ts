import * as z from "zod/mini";
import { isRecord } from "./is-record.ts";

// For stored and received data, of which a part that can't be read must not cost the rest.

export const filledText = z.string().check(z.minLength(1));

// The library's own integers and records would add a kilobyte to every page.
export const countUpTo = (limit: number) =>
  z.number().check(z.refine((count) => Number.isInteger(count) && count >= 0 && count <= limit));
export const anyRecord = z.custom<Record<string, unknown>>(isRecord);

export const orNull = <Value>(schema: z.ZodMiniType<Value>) => z.catch(z.nullable(schema), null);

export const orUndefined = <Value>(schema: z.ZodMiniType<Value>) =>
  z.catch(z.optional(schema), undefined);

/** A list, without the items that can't be read. */
export const listOf = <Item>(itemSchema: z.ZodMiniType<Item>) =>
  z.pipe(
    z.array(z.unknown()),
    z.transform((items) =>
      items.flatMap((item) => {
        const read = itemSchema.safeParse(item);
        return read.success ? [read.data] : [];
      }),
    ),
  );

/** A record, without the values that can't be read. */
export const recordOf = <Value>(valueSchema: z.ZodMiniType<Value>) =>
  z.pipe(
    anyRecord,
    z.transform((record) =>
      Object.fromEntries(
        Object.entries(record).flatMap(([key, value]) => {
          const read = valueSchema.safeParse(value);
          return read.success ? [[key, read.data] as const] : [];
        }),
      ),
    ),
  );
