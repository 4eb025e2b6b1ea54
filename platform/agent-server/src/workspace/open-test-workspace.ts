import { mkdir, mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Readable } from "node:stream";
import { text } from "node:stream/consumers";
import { type Extras, routeCaller } from "../../../server-kit/src/http/call-route.ts";
import type { ApiAnswer } from "../../../server-kit/src/http/route.ts";
import { openWorkspaceRoutes } from "./open-workspace-routes.ts";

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
    secrets: () => secrets,
    hiddenValues: () => Object.values(secrets),
    noteDraft: () => () => {},
    loadPluginSkills: async () => [],
  });
  const callRoute = routeCaller(routes);
  return {
    directory,
    home,
    project,
    call: async (method: string, address: string, extras?: Extras) =>
      readAnswer(await callRoute(method, address, extras)),
    closeRoutes: close,
    close: async () => {
      await close();
      await rm(directory, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

async function readAnswer(answer: ApiAnswer): Promise<Answer> {
  const { status = 200, headers = {} } = answer;
  if ("json" in answer) return { status, headers, text: "", json: answer.json };
  if (!("body" in answer)) return { status, headers, text: "", json: null };
  const { body } = answer;
  const content = body instanceof Readable ? await text(body) : Buffer.from(body).toString();
  return { status, headers, text: content, json: null };
}
