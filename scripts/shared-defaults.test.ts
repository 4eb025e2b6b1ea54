/*
 * Checks the validation of the shared defaults against the real config file, once untouched and
 * once as a copy damaged in several places, so that the limits of what is accepted show up in one
 * list of names.
 */
import { expect, test } from "vitest";
import { loadSharedDefaults, validateSharedDefaults } from "./shared-defaults.ts";

test("the shipped file is valid and returned as it is", () => {
  const defaults = loadSharedDefaults();
  expect(validateSharedDefaults(defaults)).toBe(defaults);
});

test("every missing entry is named, in the order of the file", () => {
  const defaults = structuredClone(loadSharedDefaults()) as unknown as Record<string, object>;
  // 65535 is the highest port and passes, while 65536 is out of range and "18000" is text.
  Object.assign(defaults.ports ?? {}, { agentServer: "18000", proxy: 65536, vscode: 65535 });
  Object.assign(defaults.telemetry ?? {}, { posthogApiKey: "", posthogHost: "   " });
  defaults.packages = [];
  delete defaults.drav;
  const missing = ["ports.agentServer", "ports.proxy", "packages", "drav", "telemetry.posthogHost"];
  expect(() => validateSharedDefaults(defaults)).toThrow(
    expect.objectContaining({
      code: "ERR_INVALID_SHARED_DEFAULTS",
      missingEntries: missing,
      message: `config/defaults.json is stale or outdated (missing required entries: ${missing.join(", ")}). Reinstall or rebuild Velquin Agent Tavrel with a current config/defaults.json.`,
    }),
  );
});
