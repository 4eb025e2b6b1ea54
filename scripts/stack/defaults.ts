import { loadSharedDefaults } from "../shared-defaults.ts";

/** Read while the modules load, so that a broken installation stops before anything has started. */
export const SHARED_DEFAULTS = loadSharedDefaults();
