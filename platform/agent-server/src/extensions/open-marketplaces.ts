/*
 * Serves the routes under /api/marketplaces: adding, trusting, refreshing and removing
 * marketplaces, one catalog of their offers, and installing from them. Lookups and the catalog go
 * through a list of shelves put together anew, with the extensions package first and then what the
 * user has added. The offers of a shelf are read from its folder once and kept in memory, so a
 * refresh or removal has to drop them. Skills, plugins and apps go to their installers, an MCP
 * server into the settings, with its origin noted in a state file; the catalog asks the same
 * places what is installed.
 */
import { existsSync } from "node:fs";
import { join, posix } from "node:path";
import type {
  Marketplace,
  MarketplaceCatalog,
  MarketplaceCatalogEntry,
  MarketplaceCatalogError,
} from "@velquin/agent-server-client";
import { z } from "zod";
import { openStateFile } from "../../../server-kit/src/files/state-file.ts";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../../server-kit/src/http/route.ts";
import type { Installer, McpServers } from "./installer.ts";
import { isSamePlace, isServerOf } from "./is-installed.ts";
import {
  EXTENSIONS_SOURCE,
  nameOfSource,
  refusal,
  type Source,
} from "../../../server-kit/src/sources/locate-source.ts";
import {
  type InstallationOptions,
  type Installed,
  openInstallations,
  type WantedSource,
} from "./open-installations.ts";
import { type Offer, readMarketplace, readMarketplaceName } from "./read-marketplace.ts";
import { ItemName } from "./read-plugin.ts";

/**
 * Serves twice: as the extra field stored with each added marketplace, and as the body of a PATCH,
 * so trust is all that route can change.
 */
const Details = z.object({ trusted: z.boolean() });

/** The extensions package, which every installation has. */
const OWN_NAME = "velquin-extensions";

/** A marketplace names itself, and must not pass for this one. */
const isLikeOwnName = (name: string) =>
  name
    .normalize("NFKC")
    .toLowerCase()
    .replace(/[ ._-]+/g, "-") === OWN_NAME;

/** Which entries the MCP servers in the settings are from: their addresses may have been changed. */
const ServerKeys = z.looseObject({ keys: z.record(z.string(), z.string()).default({}) });

const AddRequest = z.object({
  source: z.string().trim().min(1),
  name: ItemName.optional(),
  ref: z.string().trim().nullish(),
  repo_path: z.string().trim().nullish(),
  trusted: z.boolean().default(false),
  token_secret: z.string().nullish(),
});
const InstallRequest = z.discriminatedUnion("kind", [
  z.object({
    kind: z.enum(["skill", "plugin", "app"]),
    name: z.string(),
    force: z.boolean().default(false),
  }),
  z.object({
    kind: z.literal("mcp"),
    name: z.string(),
    settings_key: z.string(),
    mcp_server: z.record(z.string(), z.unknown()),
  }),
]);

/**
 * The record of a marketplace with two places for internal use. The error count is left out since
 * it takes reading the files; toRecord adds it.
 */
type Shelf = {
  marketplace: Omit<Marketplace, "error_count">;
  /** Where its files are here. */
  folder: string;
  /** Its own files as others fetch them. */
  place: WantedSource;
};

type Options = InstallationOptions & {
  installers: Record<"skill" | "plugin" | "app", Installer>;
  mcpServers: McpServers;
};

/** Keeps copies of the marketplaces that the user has added, and installs from all of them. */
export function openMarketplaces(directory: string, options: Options): Route[] {
  const { extensionsPath, secret, installers, mcpServers } = options;
  const added = openInstallations(
    {
      directory,
      details: Details,
      async describe(folder, wanted) {
        const { offers, problems } = await readMarketplace(folder);
        // A marketplace with nothing but problems passes, and they then show in its error count
        // and in the catalog.
        if (offers.length + problems.length === 0) {
          throw refusal(
            wanted.source,
            "It holds no skills, plugins, apps or anything else to install.",
          );
        }
        // The name asked for wins, then the one in the marketplace's own files, then one made from
        // the source. AddRequest has checked only the first, hence the check below.
        const name = wanted.name ?? (await readMarketplaceName(folder)) ?? nameOfSource(wanted);
        if (!ItemName.safeParse(name).success) {
          throw refusal(wanted.source, `"${name}" is no usable name. Give it another one.`);
        }
        // Fetched files have no say in trust. The callbacks in add and refresh overwrite this,
        // with the choice in the request or the one made before.
        return { name, trusted: false };
      },
    },
    options,
  );

  // Maps a key in the MCP settings to the id of a catalog entry, such as "files" to
  // "mcp:files@tools". install writes it and readCatalog compares it, so both have to build the id
  // alike.
  const installedServers = openStateFile(join(directory, "mcp_servers.json"), ServerKeys, options);

  /** A copy never changes: each refresh makes a new one. */
  const contents = new Map<string, ReturnType<typeof readMarketplace>>();
  // Keeps the promise and not its result, so requests that come while a folder is being read share
  // that one reading.
  function read({ folder }: Shelf) {
    const known = contents.get(folder) ?? readMarketplace(folder);
    contents.set(folder, known);
    return known;
  }

  function listAll(): Shelf[] {
    const own: Shelf[] =
      extensionsPath && existsSync(extensionsPath)
        ? [
            {
              marketplace: {
                name: OWN_NAME,
                scope: "instance",
                source: EXTENSIONS_SOURCE,
                ref: null,
                resolved_ref: null,
                last_refreshed_at: null,
                is_default: true,
                token_secret: null,
                trusted: true,
              },
              folder: extensionsPath,
              place: { source: EXTENSIONS_SOURCE },
            },
          ]
        : [];
    return [...own, ...added.list().map(toShelf)];
  }

  function toShelf(item: Installed<z.infer<typeof Details>>): Shelf {
    return {
      marketplace: {
        name: item.name,
        scope: "personal",
        source: added.shownSource(item),
        ref: item.requested_ref,
        resolved_ref: item.resolved_ref,
        last_refreshed_at: item.installed_at,
        is_default: false,
        token_secret: item.token_secret,
        trusted: item.trusted,
      },
      folder: added.pathOf(item),
      place: added.wantedOf(item),
    };
  }

  const toRecord = async (shelf: Shelf): Promise<Marketplace> => ({
    ...shelf.marketplace,
    error_count: (await read(shelf)).problems.length,
  });

  function find({ params }: ApiRequest): Shelf {
    const found = listAll().find(({ marketplace }) => marketplace.name === params.name);
    if (!found) throw new ApiError(404, `There is no marketplace "${params.name}".`);
    return found;
  }

  /** One that the user has added. */
  function findAdded(request: ApiRequest) {
    // find has answered 404 for an unknown name. One that it knows but the installations don't is
    // the extensions package, which can't be changed here.
    const item = added.find(find(request).marketplace.name);
    if (item) return item;
    throw new ApiError(409, "This marketplace belongs to the whole installation.");
  }

  async function add(request: ApiRequest): Promise<Marketplace> {
    const { trusted, ...wanted } = await readBody(request, AddRequest);
    if (wanted.token_secret && secret(wanted.token_secret) === null) {
      throw new ApiError(422, `There is no secret "${wanted.token_secret}".`);
    }
    const item = await added.install(wanted, request.signal, (fresh, old) => {
      // old is set when the name is taken. The package's name is compared loosely:
      // "Velquin_Extensions" becomes "velquin-extensions" and is refused too.
      if (old || isLikeOwnName(fresh.name)) {
        throw new ApiError(
          409,
          `There is a marketplace "${fresh.name}" already. Give this one another name.`,
        );
      }
      return { ...fresh, trusted };
    });
    return toRecord(toShelf(item));
  }

  async function refresh(request: ApiRequest): Promise<Marketplace> {
    const shelf = find(request);
    // The extensions package stays in the same folder, so without this its old reading would be
    // served again. An added marketplace gets a new folder, and the reading of the old one is of
    // no more use.
    contents.delete(shelf.folder);
    if (shelf.marketplace.scope === "instance") return toRecord(shelf);
    const item = await added.install(shelf.place, request.signal, (fresh, old) => {
      // Without this, a refresh would reset trust to the false from describe. No old entry means
      // that it was removed during the fetch, and it must not come back.
      if (old) return { ...fresh, trusted: old.trusted };
      throw new ApiError(404, "The marketplace has been removed in the meantime.");
    });
    return toRecord(toShelf(item));
  }

  async function readCatalog(): Promise<MarketplaceCatalog> {
    const installed = {
      skill: installers.skill.list(),
      plugin: installers.plugin.list(),
      app: installers.app.list(),
    };
    const servers = mcpServers.list();
    const { keys } = installedServers.read();

    function stateOf(
      { kind, name, manifest }: Offer,
      id: string,
      from: Source | null,
    ): InstallState {
      if (kind === "automation") return { install_state: null, installed_from: null };
      if (kind === "mcp") {
        // Either sign is enough: the recorded id still holds after the user has edited the server,
        // and the manifest finds servers that were not added through a marketplace.
        const isThere = Object.entries(servers).some(
          ([key, server]) => keys[key] === id || isServerOf(server, manifest),
        );
        return { install_state: isThere ? "installed" : "available", installed_from: null };
      }
      const there = installed[kind].filter((item) => item.name === name);
      // With "notes" installed from one repository and offered by another, the name matches but
      // the place doesn't, so the answer is other_source with the first repository. Without any
      // "notes" it is available.
      const isSame = there.some((item) => from && isSamePlace(item, from));
      if (isSame || !there[0]) {
        return { install_state: isSame ? "installed" : "available", installed_from: null };
      }
      return { install_state: "other_source", installed_from: there[0].source };
    }

    const entries: MarketplaceCatalogEntry[] = [];
    const errors: MarketplaceCatalogError[] = [];
    for (const shelf of listAll()) {
      const marketplace = shelf.marketplace.name;
      const { offers, problems } = await read(shelf);
      errors.push(...problems.map((problem) => ({ marketplace, ...problem })));
      for (const offer of offers) {
        const { from: _from, ...entry } = offer;
        // Uses the shown source, since this goes to the client and the plugin installer lists
        // shown sources as well.
        const place = placeOf(offer, { ...shelf.place, source: shelf.marketplace.source ?? "" });
        const id = `${offer.kind}:${offer.name}@${marketplace}`;
        entries.push({
          ...entry,
          id,
          marketplace,
          install_source: place && {
            source: place.source,
            ref: place.ref ?? null,
            repo_path: place.repo_path ?? null,
          },
          ...stateOf(offer, id, place),
        });
      }
    }
    return { entries, errors };
  }

  async function install(request: ApiRequest): Promise<{ success: true }> {
    const wanted = await readBody(request, InstallRequest);
    const { kind, name } = wanted;
    const shelf = find(request);
    const { offers } = await read(shelf);
    const offer = offers.find((candidate) => candidate.kind === kind && candidate.name === name);
    if (!offer) throw new ApiError(404, `This marketplace has no ${kind} "${name}".`);
    // The settings in the request count too, since they are what gets stored: a command there runs
    // code whatever the offer says.
    const runsCode = offer.runs_code || (kind === "mcp" && "command" in wanted.mcp_server);
    if (runsCode && !shelf.marketplace.trusted) {
      throw new ApiError(403, "This runs code. Trust the marketplace first.");
    }
    if (wanted.kind === "mcp") {
      // The settings come first: if adding fails, no key is recorded for a server that isn't
      // there.
      mcpServers.add(wanted.settings_key, wanted.mcp_server);
      installedServers.update(({ keys }) => {
        keys[wanted.settings_key] = `mcp:${name}@${shelf.marketplace.name}`;
      });
      return { success: true };
    }
    const place = placeOf(offer, shelf.place);
    if (!place) throw new ApiError(422, `"${name}" can't be installed.`);
    // The user means what he has been shown, and not what has come to the repository since.
    const copy = offer.from?.source === undefined && {
      folder: join(shelf.folder, offer.from?.repo_path ?? ""),
      revision: shelf.marketplace.resolved_ref,
    };
    const installer = installers[wanted.kind];
    // Installing again from the same place is no conflict and needs no force; only another place
    // under the same name does.
    const other = installer.list().find((item) => item.name === name && !isSamePlace(item, place));
    if (other && !wanted.force) {
      throw new ApiError(409, `There is a ${kind} "${name}" from ${other.source} already.`);
    }
    // A copy goes along only where the files lie in the marketplace itself: folder "/m" and path
    // "plugins/notes" give "/m/plugins/notes". An offer with a source of its own is fetched from
    // there.
    await installer.install({ ...place, name, ...(copy && { copy }) }, request.signal);
    return { success: true };
  }

  const base = "/api/marketplaces";
  return [
    jsonRoute("GET", base, () => Promise.all(listAll().map(toRecord))),
    jsonRoute("POST", base, add),
    jsonRoute("GET", `${base}/catalog`, readCatalog),
    jsonRoute("PATCH", `${base}/:name`, async (request) => {
      // Awaited before the lookup, so that nothing else runs between finding the entry and
      // changing it.
      const decision = await readBody(request, Details);
      const item = findAdded(request);
      return toRecord(toShelf(added.change(item, decision) ?? item));
    }),
    jsonRoute("DELETE", `${base}/:name`, async (request) => {
      const item = findAdded(request);
      contents.delete(added.pathOf(item));
      await added.remove(item.name);
      return { success: true };
    }),
    jsonRoute("POST", `${base}/:name/refresh`, refresh),
    jsonRoute("POST", `${base}/:name/install`, install),
  ];
}

type InstallState = Pick<MarketplaceCatalogEntry, "install_state" | "installed_from">;

/** Where an offer is fetched from; null for what isn't installed from files. */
function placeOf({ from }: Offer, marketplace: WantedSource): WantedSource | null {
  if (!from) return null;
  if (from.source !== undefined) return { ...from, source: from.source };
  // The offer lies in the marketplace's repository and keeps its ref. Paths are joined with
  // slashes on every platform: "tools" and "plugins/notes" give "tools/plugins/notes".
  return {
    ...marketplace,
    repo_path: posix.join(marketplace.repo_path ?? "", from.repo_path ?? ""),
  };
}
