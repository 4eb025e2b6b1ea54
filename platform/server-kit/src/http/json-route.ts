/*
 * Makes a route of a function: its result, awaited if need be, becomes the JSON.
 */
import type { ApiRequest, Route } from "./route.ts";

export const jsonRoute = (
  method: Route["method"],
  path: string,
  answer: (request: ApiRequest) => unknown,
  status = 200,
): Route => ({
  method,
  path,
  handle: async (request) => ({ status, json: await answer(request) }),
});
