/*
 * Answers the routes under /api/tavrel-extensions and joins what stands behind them: the stored
 * installs, the programs that some apps run, and the server for their views. A new app comes in
 * switched off; the user's consent is stored with it and starts its program, and opening a view
 * wakes a program that has ended. The folder of an install doubles as its revision, so consent to
 * one install is refused for a later one. At the end the apps that are enabled and agreed to are
 * started again.
 */
import type { TavrelExtension, TavrelExtensionBackendStatus } from "@velquin/agent-server-client";
import { z } from "zod";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../../server-kit/src/http/route.ts";
import type { Installer } from "../extensions/installer.ts";
import {
  type InstallationOptions,
  type Installed,
  openInstallations,
  type WantedSource,
} from "../extensions/open-installations.ts";
import type { SettingsForConversations } from "../settings/settings-store.ts";
import { digestFiles } from "./digest-files.ts";
import { InstallRequest } from "./install-request.ts";
import { Manifest, readIcon, readManifest, readModule } from "./read-manifest.ts";
import { type AppToRun, runAppPrograms } from "./run-app-programs.ts";
import { serveAppViews } from "./serve-app-views.ts";

/**
 * Consent is optional here, because switching off and apps without a program do without it.
 * switchApp insists on it where it is needed.
 */
const Decision = z.object({
  enabled: z.boolean("'enabled' must be a boolean."),
  consent: z.object({ revision: z.string(), secret_refs: z.array(z.string()) }).optional(),
});

/** An icon may be a drawing with scripts and addresses in it. */
const ICON_HEADERS = {
  "Cache-Control": "no-cache",
  "Content-Security-Policy": "default-src 'none'; style-src 'unsafe-inline'; sandbox",
  "X-Content-Type-Options": "nosniff",
};

const Details = z.object({
  manifest: Manifest,
  /** Of all its files, as they were installed. */
  digest: z.string().default(""),
  enabled: z.boolean(),
  /** The secrets that the app's program may read. Null until the user has agreed to run it. */
  granted: z.array(z.string()).nullable(),
});

type App = Installed<z.infer<typeof Details>>;

type Options = InstallationOptions & {
  directory: string;
  settings: Pick<SettingsForConversations, "secret" | "secretValues">;
  /** Where browsers find the views of apps. */
  views: { host: string; port: number };
};

const updated = () =>
  new ApiError(409, "The app has been updated meanwhile. Review it, then enable it.");

/** Keeps the apps that the user has installed, and runs the programs that some of them bring. */
export async function openApps({ directory, settings, views: address, ...options }: Options) {
  const programs = runAppPrograms(settings, options.noteDraft);
  // Takes socketOf from the programs, so these have to exist first.
  const views = await serveAppViews({ ...address, socketOf: programs.socketOf });
  // The views go first, so that no open session still leads to a program that is ending.
  const stop = async (name: string) => {
    views.revoke(name);
    await programs.stop(name);
  };
  const installed = openInstallations(
    {
      directory,
      details: Details,
      // A manifest that can't be read throws before the files are digested. The app starts off and
      // without a grant; install may then take over both from the app it replaces.
      describe: async (folder) => {
        const manifest = await readManifest(folder);
        const digest = await digestFiles(folder);
        return { name: manifest.name, manifest, digest, enabled: false, granted: null };
      },
      release: stop,
    },
    options,
  );

  async function install(wanted: WantedSource, signal: AbortSignal, { force = false } = {}) {
    // Without an old app the fresh record stands as it is. With one, force is needed, and then the
    // digests decide: the same files keep an enabled app enabled with its grant, while one changed
    // byte switches it off and sets the grant back to null.
    const app = await installed.install(wanted, signal, (fresh, old) => {
      if (!old) return fresh;
      if (!force) {
        throw new ApiError(409, `Tavrel extension '${fresh.name}' is already installed.`);
      }
      // What the user has decided, he has decided about these files.
      const { enabled, granted } = old.digest === fresh.digest ? old : fresh;
      return { ...fresh, enabled, granted };
    });
    // Looked up again, since the list may have changed by now. start does nothing for an app that
    // is off or not agreed to.
    const current = installed.find(app.name);
    if (current) start(current);
    return app;
  }

  function find({ params }: ApiRequest): App {
    const app = installed.find(params.name ?? "");
    if (!app) throw new ApiError(404, `Tavrel extension '${params.name}' is not installed.`);
    return app;
  }

  /** Keeps what the user has decided about this install. Of a newer one he knows nothing. */
  function decide(app: App, decision: Partial<z.infer<typeof Details>>): App {
    const decided = installed.change(app, decision);
    if (decided) return decided;
    throw updated();
  }

  function toRecord(app: App): TavrelExtension {
    const { granted: _granted, folder: _folder, digest: _digest, ...record } = app;
    // Keys after the spread win, so the stored source gives way to the form that may be shown.
    return {
      ...record,
      version: app.manifest.version,
      description: app.manifest.description,
      source: installed.shownSource(app),
      install_path: installed.pathOf(app),
    };
  }

  /** Only what the user has agreed to. */
  function toRun(app: App): AppToRun | null {
    const { backend } = app.manifest;
    // A program that needs no secrets is granted [], which is truthy and counts as agreement. Null
    // means that the user has not agreed.
    if (!app.enabled || !backend || !app.granted) return null;
    const { name, granted: secretRefs } = app;
    return { name, folder: installed.pathOf(app), command: backend.command, secretRefs };
  }

  function start(app: App): void {
    const run = toRun(app);
    if (run) programs.start(run);
  }

  function describeBackend(app: App): TavrelExtensionBackendStatus {
    if (!app.manifest.backend) throw new ApiError(409, "This app has no program of its own.");
    // The revision is what consent has to quote. The grant's revision is the same folder once
    // there is a grant, even an empty one, and null before.
    return {
      state: programs.stateOf(app.name),
      revision: app.folder,
      secret_grant_revision: app.granted && app.folder,
      secret_refs: app.granted ?? [],
    };
  }

  // The checks come before decide, so a request that they refuse leaves the stored decision as it
  // was.
  async function switchApp(request: ApiRequest) {
    const { data, error } = Decision.safeParse(await request.json());
    if (error) throw new ApiError(422, error.issues.map(({ message }) => message).join(" "));
    const { enabled, consent } = data;
    const app = find(request);
    if (enabled && app.manifest.backend) {
      if (!consent) throw new ApiError(422, "This app runs a program, to which you have to agree.");
      // If an update came in after the user looked, he has agreed to other files than those
      // installed now.
      if (consent.revision !== app.folder) throw updated();
      const granted = consent.secret_refs;
      // Looks for the first name that the manifest doesn't ask for or that has no secret to give.
      // With secret_refs of TOKEN and COPY, a grant of OTHER stops here even if OTHER is saved.
      const unknown = granted.find(
        (name) =>
          !app.manifest.backend?.secret_refs.includes(name) || settings.secret(name) === null,
      );
      if (unknown) throw new ApiError(422, `The app can't get a secret "${unknown}".`);
      decide(app, { enabled, granted });
      // A program may still run with an earlier grant; it has to end before one starts with the
      // new.
      await stop(app.name);
      // Found anew, as the app from above may still show the state before the decision, and may
      // have been removed during the stop, which gives a 404.
      start(find(request));
    } else {
      decide(app, { enabled });
      if (!enabled) await stop(app.name);
    }
    return { name: app.name, enabled };
  }

  const base = "/api/tavrel-extensions";
  const routes: Route[] = [
    jsonRoute("GET", `${base}/installed`, () => ({
      tavrel_extensions: installed.list().map(toRecord),
    })),
    jsonRoute("POST", `${base}/install`, async (request) => {
      const { force, ...wanted } = await readBody(request, InstallRequest);
      return toRecord(await install(wanted, request.signal, { force }));
    }),
    jsonRoute("GET", `${base}/installed/:name`, (request) => toRecord(find(request))),
    jsonRoute("PATCH", `${base}/installed/:name`, switchApp),
    jsonRoute("DELETE", `${base}/installed/:name`, async (request) => {
      await installed.remove(find(request).name);
      return { message: "Tavrel extension uninstalled." };
    }),
    {
      method: "GET",
      path: `${base}/installed/:name/bundle`,
      async handle(request) {
        const app = find(request);
        // With no-cache the browser asks again before it uses its copy, so an update isn't hidden
        // by an old module.
        const headers = {
          "Content-Type": "text/javascript; charset=utf-8",
          "Cache-Control": "no-cache",
        };
        return { headers, body: await readModule(installed.pathOf(app), app.manifest) };
      },
    },
    {
      method: "GET",
      path: `${base}/installed/:name/icon`,
      async handle(request) {
        const app = find(request);
        if (!app.manifest.icon) throw new ApiError(404, "This app has no icon.");
        const { type, content } = await readIcon(installed.pathOf(app), app.manifest.icon);
        return { headers: { ...ICON_HEADERS, "Content-Type": type }, body: content };
      },
    },
    jsonRoute("GET", `${base}/installed/:name/backend`, (request) =>
      describeBackend(find(request)),
    ),
    jsonRoute("DELETE", `${base}/installed/:name/backend/secrets`, async (request) => {
      // Without the user's word for its program the app can't go on as it is.
      const app = decide(find(request), { enabled: false, granted: null });
      // Comes after the decision is stored, so a view asked for while the program ends meets a
      // disabled app and gets a 409.
      await stop(app.name);
      return describeBackend(app);
    }),
    jsonRoute("POST", `${base}/installed/:name/backend/session`, async (request) => {
      const run = toRun(find(request));
      if (!run) throw new ApiError(409, "Enable the app first.");
      // Before the view opens, so that its address isn't given out while the program is still
      // down.
      await programs.wake(run);
      return views.open(run.name, request.headers);
    }),
    {
      method: "DELETE",
      path: `${base}/installed/:name/backend/session`,
      handle({ params, headers }) {
        // The headers tell whose session ends; that of another window goes on.
        views.revoke(params.name ?? "", headers);
        return { status: 204 };
      },
    },
  ];

  // A failure here only gives a warning, so the routes still open and the user can switch off or
  // remove an app.
  try {
    installed.list().forEach(start);
  } catch (error) {
    options.warn(`The apps could not be started: ${String(error)}`);
  }
  // An install from here replaces an app of the same name instead of ending in a 409. Whether it
  // stays enabled still depends on the digest.
  const installer: Installer = {
    list: () => installed.list().map((app) => ({ ...app, source: installed.shownSource(app) })),
    install: (wanted, signal) => install(wanted, signal, { force: true }),
  };
  return {
    routes,
    installer,
    /** Where the views are, for the browser that has sent these headers. */
    viewsAddress: views.addressFor,
    async close(): Promise<void> {
      await Promise.all([programs.close(), views.close()]);
    },
  };
}
