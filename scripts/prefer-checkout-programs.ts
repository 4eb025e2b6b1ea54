import { existsSync } from "node:fs";
import { delimiter, resolve } from "node:path";

/**
 * Puts the programs that come with this checkout before those of the machine, as the packaged
 * application does with its own.
 */
export function preferCheckoutPrograms(): void {
  // They would only hand over to the machine's, and hide that those are missing.
  if (process.env.VQ_PLATFORM === "real") return;
  const programs = resolve(import.meta.dirname, "../platform/bin");
  if (!existsSync(programs)) return;
  process.env.PATH = [programs, process.env.PATH ?? ""].join(delimiter);
}
