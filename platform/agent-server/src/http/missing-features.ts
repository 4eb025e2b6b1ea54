import { ApiError, type Route } from "../../../server-kit/src/http/route.ts";

const FEATURES = {
  "/api/marketplaces": "Marketplaces",
};
const METHODS = ["GET", "POST", "PUT", "PATCH", "DELETE"] as const;

/**
 * What this server can't do yet. Callers take a 404 on a read for "this server has no such thing",
 * and go on without it; whoever wants to change something has to learn that nothing was done.
 */
export const missingFeatures: Route[] = Object.entries(FEATURES).flatMap(([path, feature]) =>
  METHODS.flatMap((method) =>
    [path, `${path}/:rest*`].map((pattern) => ({
      method,
      path: pattern,
      handle() {
        throw new ApiError(method === "GET" ? 404 : 501, `${feature} are not available yet.`);
      },
    })),
  ),
);
