/*
 * Lets an organisation install, list, switch and remove apps, and serves the code of each. An
 * install fetches the source into a temporary folder, reads manifest and module into a `CloudApp`
 * and drops the folder, so later requests are answered from memory. The list belongs to
 * `currentOrganization()`, so these routes must run within an organisation's memory. The name from
 * the manifest identifies an app there.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { TavrelExtension } from "@velquin/agent-server-client";
import { z } from "zod";
import { InstallRequest } from "../../agent-server/src/apps/install-request.ts";
import { readManifest, readModule } from "../../agent-server/src/apps/read-manifest.ts";
import { fetchSource } from "../../server-kit/src/sources/fetch-source.ts";
import { withoutSecrets } from "../../server-kit/src/sources/locate-source.ts";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { readBody } from "../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../server-kit/src/http/route.ts";
import { putItem, removeItem } from "../../server-kit/src/json/items.ts";
import { type CloudApp, currentOrganization } from "./organization-memory.ts";

const BASE = "/api/organizations/:org/tavrel-extensions";
/**
 * Resolved from this module's own folder, so the directory the process was started in doesn't
 * matter.
 */
const extensionsPath = join(import.meta.dirname, "../../extensions");

/**
 * Throws 404 for an unknown name, so callers can use the result without a null check.
 */
function findApp({ params }: ApiRequest): CloudApp {
  const app = currentOrganization().apps.find(({ name }) => name === params.name);
  if (!app) throw new ApiError(404, `Tavrel extension '${params.name}' is not installed.`);
  return app;
}

/**
 * Takes the code out of the record; only the bundle route sends it.
 */
const toRecord = ({ module: _module, ...record }: CloudApp): TavrelExtension => record;

async function fetchApp(wanted: z.output<typeof InstallRequest>, signal: AbortSignal) {
  // `mkdtemp` makes a new folder for each call, so installs that run side by side don't mix their
  // files.
  const folder = await mkdtemp(join(tmpdir(), "cloud-app-"));
  try {
    const { revision } = await fetchSource(wanted, folder, { signal, extensionsPath });
    const manifest = await readManifest(folder);
    const { name, version, description } = manifest;
    // The module is read into the record here, while the folder still exists. The source passes
    // through `withoutSecrets` because `toRecord` sends it back to clients. A fetched app starts
    // disabled.
    const app: CloudApp = {
      name,
      version,
      description,
      enabled: false,
      source: withoutSecrets(wanted.source),
      requested_ref: wanted.ref,
      resolved_ref: revision,
      repo_path: wanted.repo_path,
      installed_at: new Date().toISOString(),
      manifest,
      module: await readModule(folder, manifest),
    };
    return app;
  } finally {
    // Runs after success and failure alike, so a broken manifest leaves no folder behind.
    await rm(folder, { recursive: true, force: true });
  }
}

/** The apps of an organisation. */
export const appRoutes: Route[] = [
  jsonRoute("GET", `${BASE}/installed`, () => ({
    tavrel_extensions: currentOrganization().apps.map(toRecord),
  })),
  jsonRoute("POST", `${BASE}/install`, async (request) => {
    const wanted = await readBody(request, InstallRequest);
    // The app has to be fetched before the conflict check, since its name is known only from its
    // manifest.
    const app = await fetchApp(wanted, request.signal);
    const { apps } = currentOrganization();
    // Nothing is awaited between this check and `putItem`, so two installs of the same app that
    // finish together can't both pass it. `force` skips the check.
    if (!wanted.force && apps.some(({ name }) => name === app.name)) {
      throw new ApiError(409, `Tavrel extension '${app.name}' is already installed.`);
    }
    putItem(apps, "name", app);
    return toRecord(app);
  }),
  jsonRoute("PATCH", `${BASE}/installed/:name`, async (request) =>
    toRecord(
      Object.assign(findApp(request), await readBody(request, z.object({ enabled: z.boolean() }))),
    ),
  ),
  jsonRoute("DELETE", `${BASE}/installed/:name`, (request) => {
    // Looking the app up first turns an unknown name into a 404 instead of a message of success.
    removeItem(currentOrganization().apps, "name", findApp(request).name);
    return { message: "Tavrel extension uninstalled." };
  }),
  {
    method: "GET",
    path: `${BASE}/installed/:name/bundle`,
    // A plain route rather than `jsonRoute`, because the body is script text and needs its own
    // content type.
    handle: (request) => ({
      headers: { "Content-Type": "text/javascript; charset=utf-8" },
      body: findApp(request).module,
    }),
  },
];
