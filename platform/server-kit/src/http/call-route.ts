/*
 * Finds the route for a method and an address, hands it a request made of plain values, and
 * returns what it answers. An `ApiError` thrown by the route becomes an answer with its status.
 */
import type { IncomingHttpHeaders } from "node:http";
import { Readable } from "node:stream";
import { routeFinder } from "./find-route.ts";
import { ApiError, type ApiAnswer, type Route } from "./route.ts";

export type Extras = { json?: unknown; headers?: IncomingHttpHeaders; body?: Readable };

/** For tests: calls routes without a server in between. As there, refusals are answers. */
export function routeCaller(routes: Route[]) {
  const findRoute = routeFinder(routes);
  return async (method: string, address: string, extras: Extras = {}): Promise<ApiAnswer> => {
    // Not through the URL class, which would resolve "..".
    const [path = "", query = ""] = address.split("?");
    const match = findRoute(method, path);
    // A route that isn't there is a mistake in the test, so it fails here and is not answered with
    // a 404.
    if (!match) throw new Error(`There is no route ${method} ${path}`);
    try {
      return await match.route.handle({
        method,
        path,
        params: match.params,
        query: new URLSearchParams(query),
        headers: extras.headers ?? {},
        // `json` doesn't read `body`: a route that uses both needs both in `extras`.
        json: async () => extras.json ?? null,
        body: extras.body ?? Readable.from([]),
        signal: new AbortController().signal,
      });
    } catch (error) {
      // Other errors are no refusals and have to fail the test.
      if (!(error instanceof ApiError)) throw error;
      return { status: error.status, json: error.answer };
    }
  };
}
