/*
 * Joins the packaged plugins with those from plugins.json, packaged ones first, keeping
 * duplicates.
 */
import { PACKAGED_PLUGINS } from "./generated/plugins-and-apps.js";
import elsewhere from "./plugins.json" with { type: "json" };

export { APPS_CATALOG } from "./generated/plugins-and-apps.js";

export const PLUGINS_MARKETPLACE = { plugins: [...PACKAGED_PLUGINS, ...elsewhere] };
