import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Readable } from "node:stream";
import { onTestFinished } from "vitest";
import { ApiError, type Route } from "../http/route.ts";
import { openSettings } from "./open-settings.ts";

type Options = Partial<Parameters<typeof openSettings>[0]>;

/** Settings in a folder of their own, unless one is given. */
export async function openTestSettings(options: Options = {}) {
  const directory = options.directory ?? (await mkdtemp(join(tmpdir(), "settings-")));
  onTestFinished(() => rm(directory, { recursive: true, force: true }));
  const warnings: string[] = [];
  const { routes, forConversations } = await openSettings({
    secretKey: "first key",
    warn: (message) => warnings.push(message),
    ...options,
    directory,
  });

  /** Calls a route, such as "GET /api/settings", the way the server does: refusals are answers. */
  async function call(address: string, body: unknown = null, headers = {}) {
    const [method, target = ""] = address.split(" ");
    const { pathname, searchParams } = new URL(target, "http://server");
    const { route, params } = findRoute(routes, method, pathname);
    try {
      const answer = await route.handle({
        method: route.method,
        path: pathname,
        params,
        query: searchParams,
        headers,
        json: async () => body,
        body: Readable.from([]),
        signal: new AbortController().signal,
      });
      return "json" in answer ? answer.json : "body" in answer ? answer.body : null;
    } catch (error) {
      if (!(error instanceof ApiError)) throw error;
      return { status: error.status, ...(error.answer as object) };
    }
  }
  return { directory, warnings, call, forConversations };
}

function findRoute(routes: Route[], method: string | undefined, pathname: string) {
  for (const route of routes) {
    const pattern = new RegExp(`^${route.path.replaceAll(/:(\w+)/g, "(?<$1>[^/]+)")}$`);
    const match = route.method === method && pattern.exec(pathname);
    if (match) return { route, params: { ...match.groups } };
  }
  throw new Error(`There is no route ${method} ${pathname}`);
}
