/*
 * Tells what the service is and can do, and takes the choice about analytics. Only the
 * capabilities are worked out from the store, anew for each request; the other answers are fixed
 * once the module has loaded.
 */
import about from "../../package.json" with { type: "json" };
import type { DescribedRoute } from "../../../server-kit/src/http/describe-api.ts";
import { capabilitiesOf } from "../capabilities.ts";
import { API_PREFIX, type Context } from "../context.ts";

export const PACKAGE_VERSION = about.version;
const SDK_VERSION = "1.69.0";

export const serviceRoutes = ({ store }: Context): DescribedRoute[] => [
  {
    method: "GET",
    path: `${API_PREFIX}/health`,
    summary: "Whether the service is ready.",
    openTo: "anyone",
    // Reads nothing from the store, so the answer says that the process responds and no more than
    // that.
    handle: () => ({ json: { status: "ok" } }),
  },
  {
    method: "GET",
    path: `${API_PREFIX}/server_info`,
    summary: "The versions of the service.",
    handle: () => ({ json: { package_version: PACKAGE_VERSION, sdk_version: SDK_VERSION } }),
  },
  {
    method: "GET",
    path: `${API_PREFIX}/sdk-version`,
    summary: "The version of the SDK.",
    // The answer is a bare JSON string, not an object as for `server_info`, so a client has to
    // read it as such.
    handle: () => ({ json: SDK_VERSION }),
  },
  {
    method: "GET",
    path: `${API_PREFIX}/v1/capabilities`,
    summary: "What can be set up here: kinds of triggers, time zones, sources of events.",
    handle: () => ({ json: capabilitiesOf(store) }),
  },
  {
    method: "POST",
    path: `${API_PREFIX}/v1/telemetry/consent`,
    summary: "Takes the user's choice about analytics.",
    // This service sends none, whatever the choice.
    handle: () => ({ status: 204 }),
  },
];
