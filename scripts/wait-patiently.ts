import { vi } from "vitest";

/** Only what hangs should end by the clock: on a busy machine everything takes several times as long. */
const PATIENCE = 60_000;

const { waitFor } = vi;
vi.waitFor = (check, options) =>
  waitFor(check, { timeout: PATIENCE, ...(typeof options === "object" && options) });

if (typeof document !== "undefined") {
  const { configure } = await import("@testing-library/dom");
  configure({ asyncUtilTimeout: PATIENCE });
}
