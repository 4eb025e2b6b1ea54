/*
 * Answers for the automation service with fixed data, a description of its API and, for what
 * remains under the prefix, status 501. The description is made from the same list that is served,
 * so a route added to that list is described as well. The exported list puts the exact paths
 * before the catch-all ones, which would match them too.
 */
import { describeApi, describeApiAsPage } from "../../server-kit/src/http/describe-api.ts";
import { ApiError, type Route } from "../../server-kit/src/http/route.ts";

const API_PREFIX = "/api/automation";

const PACKAGE_VERSION = "1.40.0";
const SDK_VERSION = "1.69.0";

/**
 * The type demands a summary, since each of these routes appears in the API's description.
 */
const services: (Route & { summary: string })[] = [
  {
    method: "GET",
    path: `${API_PREFIX}/health`,
    summary: "Whether the service is ready.",
    openTo: "anyone",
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
    // The body is a bare JSON string, not an object.
    handle: () => ({ json: SDK_VERSION }),
  },
  {
    method: "GET",
    path: `${API_PREFIX}/v1`,
    summary: "The automations, the newest first.",
    // None can be created yet.
    handle: () => ({ json: { automations: [], total: 0 } }),
  },
  {
    method: "POST",
    path: `${API_PREFIX}/v1/telemetry/consent`,
    summary: "Takes the user's choice about analytics.",
    // This service sends none, whatever the choice.
    handle: () => ({ status: 204 }),
  },
];

/**
 * The routes that serve the description and the catch-all ones aren't part of it.
 */
const api = { title: "Velquin Automations", version: PACKAGE_VERSION, routes: services };

const descriptions: Route[] = [
  {
    method: "GET",
    path: `${API_PREFIX}/openapi.json`,
    openTo: "anyone",
    handle: () => ({ json: describeApi(api) }),
  },
  {
    method: "GET",
    path: `${API_PREFIX}/docs`,
    openTo: "anyone",
    handle: () => ({
      headers: { "Content-Type": "text/html; charset=utf-8" },
      body: describeApiAsPage(api),
    }),
  },
];

/**
 * One route for each method, as a route has just one. A 501 tells callers that the service knows
 * the request but can't do it yet.
 */
const others = (["GET", "POST", "PUT", "PATCH", "DELETE"] as const).map((method): Route => ({
  method,
  path: `${API_PREFIX}/:path*`,
  handle: ({ path }) => {
    throw new ApiError(501, `${method} ${path} is not available yet`);
  },
}));

export const automationRoutes: Route[] = [...services, ...descriptions, ...others];
