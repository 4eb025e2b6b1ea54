/*
 * Imitates the installation of one extension, the demo whose bundle and manifest are imported as
 * text. Installing sets `installed`, and the handlers under its name work only while that is set.
 * Each later change goes through store(), which also writes to session storage, from where the
 * entry is read when the module loads.
 */
import type {
  InstallTavrelExtensionRequest,
  TavrelExtension,
  TavrelExtensionManifest,
} from "@velquin/agent-server-client";
// eslint-disable-next-line import/default -- It is the text that is imported.
import BUNDLE from "@velquin/extensions/apps/demo-page/extension.js?raw";
import MANIFEST_TEXT from "@velquin/extensions/apps/demo-page/manifest.json?raw";
import { http, HttpResponse } from "msw";
import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { refuse } from "./refuse.ts";

/**
 * Only the end of a requested source is compared with this, so it does not matter which folders
 * come before it.
 */
const SOURCE = "src/fixtures/tavrel-extensions/demo-page";
const STORAGE_KEY = "velquin-tavrel-extension-dev-installation";
const MANIFEST = JSON.parse(MANIFEST_TEXT) as TavrelExtensionManifest;

/** At most the demo. It outlives a reload, after which an app has to start by itself. */
let installed = parseStoredJson(readBrowserStorage("sessionStorage", STORAGE_KEY)) as
  TavrelExtension | undefined;

/**
 * Handlers change `installed` through this alone, so that the variable and the storage do not
 * drift apart.
 */
function store(extension: TavrelExtension | undefined): void {
  installed = extension;
  writeBrowserStorage("sessionStorage", STORAGE_KEY, extension ? JSON.stringify(extension) : null);
}

/** Answers for the installed extension, if it has the name that the address tells. */
const answerFor =
  (answer: (extension: TavrelExtension, request: Request) => Response | Promise<Response>) =>
  ({ params: { name }, request }: { params: { name: string }; request: Request }) =>
    installed?.name === name
      ? answer(installed, request)
      : refuse(404, `Tavrel extension '${name}' is not installed.`);

const PATH = "*/api/tavrel-extensions/installed";

export const tavrelExtensionHandlers = [
  http.get(PATH, () => HttpResponse.json({ tavrel_extensions: installed ? [installed] : [] })),
  http.post<never, Partial<InstallTavrelExtensionRequest>>(
    "*/api/tavrel-extensions/install",
    async ({ request }) => {
      const { source, ref, repo_path, force } = await request.json();
      // Backslashes become slashes first, so a Windows path that ends in
      // "src\fixtures\tavrel-extensions\demo-page" fits too. A missing source is also refused
      // here.
      if (!source?.replaceAll("\\", "/").endsWith(SOURCE)) {
        return refuse(400, `Mock mode only installs '${SOURCE}'.`);
      }
      // With `force` a second install replaces the entry, which then starts disabled again,
      // whatever it was before.
      if (installed && !force) {
        return refuse(409, `Tavrel extension '${MANIFEST.name}' is already installed.`);
      }
      // An empty `ref` or `repo_path` counts as not given, hence `||` and not `??`.
      const extension: TavrelExtension = {
        name: MANIFEST.name,
        version: MANIFEST.version,
        description: MANIFEST.description,
        enabled: false,
        source,
        resolved_ref: ref || "mock-working-tree",
        repo_path: repo_path || null,
        installed_at: new Date().toISOString(),
        install_path: `/mock/tavrel-extensions/${MANIFEST.name}`,
        manifest: MANIFEST,
      };
      store(extension);
      return HttpResponse.json(extension);
    },
  ),
  http.get<{ name: string }>(
    `${PATH}/:name/bundle`,
    answerFor(() => {
      // With "no-cache" a browser may keep the bundle but has to ask again before it uses it.
      const headers = {
        "Content-Type": "text/javascript; charset=utf-8",
        "Cache-Control": "no-cache",
      };
      return new Response(BUNDLE, { headers });
    }),
  ),
  http.get<{ name: string }>(
    `${PATH}/:name`,
    answerFor((extension) => HttpResponse.json(extension)),
  ),
  http.patch<{ name: string }>(
    `${PATH}/:name`,
    answerFor(async (extension, request) => {
      const { enabled } = (await request.json()) as { enabled?: unknown };
      // The body is unchecked until here: the text "true" gets a 422, and only a real boolean is
      // stored.
      if (typeof enabled !== "boolean") return refuse(422, "'enabled' must be a boolean.");
      // Stores a changed copy, in which the source and the install time stay as they were.
      store({ ...extension, enabled });
      return HttpResponse.json({ name: extension.name, enabled });
    }),
  ),
  http.delete<{ name: string }>(
    `${PATH}/:name`,
    answerFor(() => {
      // From here on requests under this name get a 404, and an install needs no `force`.
      store(undefined);
      return HttpResponse.json({ message: "Tavrel extension uninstalled." });
    }),
  ),
];
