/*
 * Builds a lookup of the catalogue entries whose setup passes validateSetupEntry, once when the
 * module loads, and offers it as a list and by id. Entries without a setup are passed over
 * silently; faulty or repeated ones are left out with a warning.
 */
import { AUTOMATION_CATALOG } from "@velquin/extensions/automations";
import { isRecord } from "#/utils/data/is-record.ts";
import type { SetupManifestEntry } from "./setup-manifest.ts";
import { validateSetupEntry } from "./validate-setup-entry.ts";

/** The ready-made automations whose forms can be shown. Of the others, nothing reaches a screen. */
export function createSetupRegistry(candidates: unknown) {
  const entries = new Map<string, SetupManifestEntry>();
  for (const candidate of Array.isArray(candidates) ? (candidates as unknown[]) : []) {
    if (!isRecord(candidate) || candidate.setup === undefined) continue;
    const { valid, errors } = validateSetupEntry(candidate);
    const entry = candidate as unknown as SetupManifestEntry;
    if (!valid) console.warn(`Rejected a setup manifest: ${errors.join("; ")}`);
    else if (entries.has(entry.id)) {
      // Catalogue order decides: the first valid entry keeps the id.
      console.warn(`Rejected a setup manifest: id "${entry.id}" is already registered`);
    } else entries.set(entry.id, entry);
  }
  return { entries: [...entries.values()], findById: (id: string) => entries.get(id) ?? null };
}

export const SETUP_REGISTRY = createSetupRegistry(AUTOMATION_CATALOG);
