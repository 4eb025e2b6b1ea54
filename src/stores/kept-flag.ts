import * as z from "zod/mini";
import { readStored, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";

/**
 * Keeps a flag of a store that every page has, in the form of the larger stores: what keeps those would
 * weigh more than all of it.
 */
export const readKeptFlag = (key: string, name: string): boolean =>
  readStored("localStorage", key, z.object({ state: z.record(z.string(), z.unknown()) }))?.state[
    name
  ] === true;

export const keepFlag = (key: string, name: string, isSet: boolean): boolean =>
  writeBrowserStorage("localStorage", key, JSON.stringify({ state: { [name]: isSet } }));
