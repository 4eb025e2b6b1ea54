import { mkdir, mkdtemp, rm } from "node:fs/promises";
import type { IncomingHttpHeaders } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Readable } from "node:stream";
import { text } from "node:stream/consumers";
import { routeFinder } from "../http/find-route.ts";
import { ApiError, type ApiAnswer } from "../http/route.ts";
import { openWorkspaceRoutes } from "./open-workspace-routes.ts";

type Extras = { json?: unknown; headers?: IncomingHttpHeaders; body?: Readable };
type Answer = { status: number; headers: Record<string, string>; text: string; json: unknown };

/** For tests: the routes over a home folder of their own, called without a server in between. */
export async function openTestWorkspace(secrets: Record<string, string> = {}) {
  const directory = await mkdtemp(join(tmpdir(), "workspace-"));
  const home = join(directory, "home");
  const project = join(home, "project");
  await mkdir(project, { recursive: true });
  const { routes, close } = openWorkspaceRoutes({
    home,
    bashEventsDirectory: join(directory, "bash_events"),
    extensionsPath: join(directory, "extensions"),
    workingDirectoryOf: (id) => (id === "known" ? project : null),
    secret: (name) => secrets[name] ?? null,
  });
  const findRoute = routeFinder(routes);
  return {
    directory,
    home,
    project,
    call: (method: string, address: string, extras?: Extras) =>
      callRoute(findRoute, method, address, extras),
    close: async () => {
      await close();
      await rm(directory, { recursive: true, force: true });
    },
  };
}

async function callRoute(
  findRoute: ReturnType<typeof routeFinder>,
  method: string,
  address: string,
  extras: Extras = {},
): Promise<Answer> {
  // Not through the URL class, which would resolve "..".
  const [path = "", query = ""] = address.split("?");
  const match = findRoute(method, path);
  if (!match) throw new Error(`No route for ${method} ${path}`);
  try {
    const answer = await match.route.handle({
      method,
      path,
      params: match.params,
      query: new URLSearchParams(query),
      headers: extras.headers ?? {},
      json: async () => extras.json ?? null,
      body: extras.body ?? Readable.from([]),
      signal: new AbortController().signal,
    });
    return await readAnswer(answer);
  } catch (error) {
    if (!(error instanceof ApiError)) throw error;
    return { status: error.status, headers: {}, text: error.message, json: error.answer };
  }
}

async function readAnswer(answer: ApiAnswer): Promise<Answer> {
  const { status = 200, headers = {} } = answer;
  if ("json" in answer) return { status, headers, text: "", json: answer.json };
  if (!("body" in answer)) return { status, headers, text: "", json: null };
  const { body } = answer;
  const content = body instanceof Readable ? await text(body) : Buffer.from(body).toString();
  return { status, headers, text: content, json: null };
}
