import { getOwn } from "./get-own.ts";

/** Puts values where a published text has their names in double braces. */
export const fillPlaceholders = (text: string, values: Readonly<Record<string, string>>): string =>
  text.replace(/\{\{([\w.]+)\}\}/g, (_placeholder, name: string) => getOwn(values, name) ?? "");
