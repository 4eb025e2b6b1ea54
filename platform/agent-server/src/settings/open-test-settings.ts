/*
 * Opens real settings for a test and gives it a short way to call their routes without a network.
 * Folder, key and collector of warnings have defaults that a test can override, so two servers can
 * share one folder. The folder is removed when the test ends, even one that was passed in.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { onTestFinished } from "vitest";
import { routeCaller } from "../../../server-kit/src/http/call-route.ts";
import { openSettings } from "./open-settings.ts";

type Options = Partial<Parameters<typeof openSettings>[0]>;

/** Settings in a folder of their own, unless one is given. */
export async function openTestSettings(options: Options = {}) {
  const directory = options.directory ?? (await mkdtemp(join(tmpdir(), "settings-")));
  // Registered before the opening, so the folder goes even if that fails. Two servers on one
  // folder remove it twice, which `force` allows.
  onTestFinished(() => rm(directory, { recursive: true, force: true, maxRetries: 5 }));
  const warnings: string[] = [];
  // The options come after the defaults and win over them; a test that passes its own `warn` finds
  // `warnings` empty.
  const { routes, forConversations } = await openSettings({
    secretKey: "first key",
    warn: (message) => warnings.push(message),
    ...options,
    directory,
  });

  const callRoute = routeCaller(routes);
  /** Calls a route, such as "GET /api/settings". */
  async function call(address: string, json: unknown = null, headers = {}) {
    const [method = "", target = ""] = address.split(" ");
    const answer = await callRoute(method, target, { json, headers });
    // An answer without JSON gives its bare body, such as the value of a secret, or null if it has
    // none.
    if (!("json" in answer)) return "body" in answer ? answer.body : null;
    const { status = 200 } = answer;
    // Success gives just the JSON, a failure also its status, as in { status: 404, detail: "…" }.
    // `Object` lets even null be spread.
    return status < 400 ? answer.json : { status, ...Object(answer.json) };
  }
  return { directory, warnings, call, forConversations };
}
