/*
 * Turns the folder of a marketplace into offers and problems. Its JSON lists and its subfolders
 * are read one after the other, a describing function makes an offer of each entry, and a shared
 * shelf collects the results. The shelf holds the counters, the deadline and the names already
 * taken for the whole run, so what is read earlier uses up room of what comes later. A failing
 * entry becomes a problem beside the offers instead of an exception.
 */
import { join } from "node:path";
import type {
  MarketplaceCatalogEntry,
  MarketplaceCatalogError,
} from "@velquin/agent-server-client";
import { z } from "zod";
import { listInside } from "../../../server-kit/src/files/inside-folder.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { readSkill } from "../workspace/load-skills.ts";
import { isPublicAddress, type Source } from "../../../server-kit/src/sources/locate-source.ts";
import { readForeignJson } from "../../../server-kit/src/sources/read-foreign-json.ts";
import { describeProblem, ItemName, readPlugin } from "./read-plugin.ts";

const MAX_FILE_BYTES = 5_000_000;
/** A marketplace may be made to hold up this server, or the page that shows it. */
const LIMITS = { entries: 3000, length: 5_000_000, milliseconds: 30_000 };
/** Folders that are read at a time: most of it is waiting for the disk. */
const BATCH_SIZE = 20;

/** Something that a marketplace offers, without what depends on where it was fetched from. */
export type Offer = Pick<
  MarketplaceCatalogEntry,
  | "kind"
  | "name"
  | "title"
  | "description"
  | "tags"
  | "runs_code"
  | "requires"
  | "version"
  | "manifest"
> & {
  /** Null for what isn't installed from files. Without a source it lies in the marketplace itself. */
  from: (Omit<Source, "source"> & { source?: string }) | null;
};

type Problem = Omit<MarketplaceCatalogError, "marketplace">;
type Found = { offers: Offer[]; problems: Problem[] };

/**
 * Trimmed before it is measured: " a " becomes "a", and "   " fails.
 */
const text = z.string().trim().min(1);
/**
 * A missing list becomes an empty one, while null fails.
 */
const texts = z.array(z.string()).default([]);

/**
 * Loose, because the whole entry is passed on as the manifest, with keys that are not named here.
 * One connection option that doesn't fit fails the entire entry.
 */
export const Integration = z.looseObject({
  id: text,
  name: text,
  description: z.string().default(""),
  categories: texts,
  keywords: texts,
  connectionOptions: z.array(
    z.looseObject({
      provider: z.string(),
      transport: z
        .discriminatedUnion("kind", [
          z.looseObject({ kind: z.literal("stdio"), command: text, args: z.array(z.string()) }),
          z.looseObject({ kind: z.enum(["shttp", "sse"]), url: z.url({ protocol: /^https?$/ }) }),
        ])
        .optional(),
    }),
  ),
});

const Template = z.looseObject({
  id: text,
  name: text,
  description: z.string().default(""),
  category: z.string().optional(),
  version: z.string().optional(),
  requires: z.looseObject({
    integrations: z.record(z.string(), z.looseObject({ required: z.boolean().optional() })),
    builtInIntegrations: texts,
  }),
});

/**
 * Not loose like the others: unknown keys are dropped here, since describeForeignPlugin puts
 * whatever it doesn't take out into `from`.
 */
const ForeignPlugin = z.object({
  name: ItemName,
  source: z.string().refine(isPublicAddress, "It has to begin with github: or https:"),
  ref: z.string().optional(),
  repo_path: z.string().optional(),
  description: z.string().default(""),
  category: z.string().optional(),
  keywords: texts,
});

const App = z.looseObject({
  name: text,
  display_name: text.optional(),
  version: z.string(),
  description: z.string().default(""),
});

const Marketplace = z.object({ name: text });

/** What a marketplace offers, and what of it can't be read. It is data: nothing in it is run. */
export async function readMarketplace(root: string): Promise<Found> {
  // The order decides between equal names of one kind: a plugin in a folder is added before one in
  // plugins.json, and the later one becomes a problem.
  const shelf = openShelf(root);
  await readList(shelf, "integrations.json", "mcp", Integration, describeIntegration);
  await readFolders(shelf, "skills", "skill", describeSkill);
  await readFolders(shelf, "plugins", "plugin", describePlugin);
  await readList(shelf, "plugins.json", "plugin", ForeignPlugin, describeForeignPlugin);
  await readFolders(shelf, "apps", "app", describeApp);
  await readList(shelf, "automations.json", "automation", Template, describeTemplate);
  return shelf.found;
}

/** The name that a marketplace gives itself, or null. */
export async function readMarketplaceName(root: string): Promise<string | null> {
  // Null stands for a 404 alone. Broken JSON or a blank name still rejects.
  const about = await readJson(root, "marketplace.json", Marketplace).catch(ifMissing(null));
  return about && about.name;
}

/**
 * Blank and absent tags vanish, and doubles go after lower-casing: " Data", "data" and null give
 * ["data"].
 */
const normalise = (...tags: (string | null | undefined)[]) => [
  ...new Set(tags.flatMap((tag) => tag?.trim().toLowerCase() || [])),
];

/**
 * Has to be spread first, so that what each kind knows replaces it. The empty `requires` list is
 * one array shared by the offers, so it must not be changed in place.
 */
const plain = { description: null, requires: [], version: null, manifest: null, from: null };

function describeIntegration(manifest: z.infer<typeof Integration>): Offer {
  const { id, name, description, categories, keywords, connectionOptions } = manifest;
  // One way to connect by stdio is enough for `runs_code`, even if others go over HTTP. An option
  // without a transport doesn't count.
  return {
    ...plain,
    kind: "mcp",
    name: id,
    title: name,
    description,
    tags: normalise(...categories, ...keywords),
    runs_code: connectionOptions.some(({ transport }) => transport?.kind === "stdio"),
    manifest,
  };
}

async function describeSkill(root: string, path: string, folder: string): Promise<Offer> {
  const { name, description = null, category, version = null } = await readSkill(root, path);
  // Agents and users find a skill by its folder, so a differing name is refused rather than
  // corrected.
  if (name !== folder)
    throw new Error(`It calls itself "${name}", and has to be called "${folder}".`);
  // Agents take what ends so for a file, and it may be the user's own one.
  ItemName.refine((text) => !text.endsWith(".md"), "No skill can be called so.").parse(name);
  const tags = normalise(category);
  const from = { repo_path: path };
  return {
    ...plain,
    kind: "skill",
    name,
    title: name,
    description,
    tags,
    runs_code: false,
    version,
    from,
  };
}

async function describePlugin(root: string, path: string, folder: string): Promise<Offer> {
  // The folder's name serves as the plugin's name if the manifest gives none.
  const { name, description, version, tags } = await readPlugin(join(root, path), folder);
  const from = { repo_path: path };
  return {
    ...plain,
    kind: "plugin",
    name,
    title: name,
    description,
    tags: normalise(...tags),
    runs_code: true,
    version,
    from,
  };
}

function describeForeignPlugin(plugin: z.infer<typeof ForeignPlugin>): Offer {
  // What remains is `source`, with `ref` and `repo_path` if they were given. A new field in the
  // schema has to be taken out here, or it ends up in `from`.
  const { name, description, category, keywords, ...from } = plugin;
  const tags = normalise(category, ...keywords);
  return { ...plain, kind: "plugin", name, title: name, description, tags, runs_code: true, from };
}

async function describeApp(root: string, path: string): Promise<Offer> {
  // The name comes from the manifest and isn't compared with the folder. Version "0.9.1" earns the
  // tag "beta", "1.0.0" none.
  const manifest = await readJson(root, join(path, "manifest.json"), App);
  const { name, display_name, version, description } = manifest;
  return {
    ...plain,
    kind: "app",
    name,
    title: display_name ?? name,
    description,
    tags: version.startsWith("0.") ? ["beta"] : [],
    runs_code: true,
    version,
    manifest,
    from: { repo_path: path },
  };
}

function describeTemplate(manifest: z.infer<typeof Template>): Offer {
  const { id, name, description, category, version = null, requires } = manifest;
  // An integration counts as required unless it says false: { a: {}, b: { required: false } }
  // leaves ["a"]. The built-in ones are appended afterwards.
  const integrations = Object.entries(requires.integrations)
    .filter(([, { required }]) => required !== false)
    .map(([integration]) => integration);
  return {
    ...plain,
    kind: "automation",
    name: id,
    title: name,
    description,
    tags: normalise(category),
    runs_code: true,
    requires: [...integrations, ...requires.builtInIntegrations],
    version,
    manifest,
  };
}

type Shelf = ReturnType<typeof openShelf>;

/** Collects what is found, each entry by itself, so that a broken one costs no other. */
function openShelf(root: string) {
  const found: Found = { offers: [], problems: [] };
  const names = new Set<string>();
  // Set once when the shelf is opened, so the time of all lists and folders counts together.
  const endsAt = Date.now() + LIMITS.milliseconds;
  // Characters of JSON, of offers and problems alike.
  let length = 0;

  // Checks no limit itself, so that the notice about a full shelf still finds its place.
  function report(problem: Problem): void {
    found.problems.push(problem);
    length += JSON.stringify(problem).length;
  }

  return {
    root,
    found,
    report,
    /** Returns whether there was room for it. */
    async add(kind: Offer["kind"], entry: string, describe: () => Offer | Promise<Offer>) {
      const count = found.offers.length + found.problems.length;
      // Looked at before an entry is described, so the last one let in may overshoot the length.
      // With 3000 entries there, the next is refused. As each list or folder goes on to try its
      // own first entry, the notice can appear once for each of them.
      if (count >= LIMITS.entries || length > LIMITS.length || Date.now() > endsAt) {
        report({ entry, kind, message: "From here on it holds more than can be shown." });
        return false;
      }
      try {
        const offer = await describe();
        // With the kind in front, a skill and a plugin may share a name.
        const name = `${kind} ${offer.name}`;
        if (names.has(name)) throw new Error("There is another one of this name.");
        // Taken only once the description has succeeded, so a broken entry doesn't block a good
        // one of the same name.
        names.add(name);
        length += JSON.stringify(offer).length;
        found.offers.push(offer);
      } catch (error) {
        report({ entry, kind, message: describeProblem(error) });
      }
      // Also after a problem: false means that the shelf is full, and ends the caller's loop.
      return true;
    },
  };
}

async function readList<Entry>(
  shelf: Shelf,
  file: string,
  kind: Offer["kind"],
  schema: z.ZodType<Entry>,
  describe: (entry: Entry) => Offer,
): Promise<void> {
  try {
    // The items stay unknown here and meet the schema one by one, or a single bad one would fail
    // the whole list. A missing file is an empty list.
    const list = await readJson(shelf.root, file, z.array(z.unknown())).catch(ifMissing([]));
    for (const [index, item] of list.entries()) {
      // Put off until `add` calls it, so that a schema error is caught there and reported under
      // this entry.
      const read = () => describe(schema.parse(item));
      if (!(await shelf.add(kind, nameOf(item, index), read))) return;
    }
  } catch (error) {
    // Reached when the file as a whole is unusable, such as broken JSON or something other than a
    // list.
    shelf.report({ entry: file, kind, message: describeProblem(error) });
  }
}

async function readFolders(
  shelf: Shelf,
  parent: string,
  kind: Offer["kind"],
  describe: (root: string, path: string, folder: string) => Promise<Offer>,
): Promise<void> {
  // A folder that can't be listed counts as empty, without a problem.
  const names = await listInside(shelf.root, parent).catch(() => []);
  // Sorted, so that the same entries win or are cut off whatever order the disk gives.
  const visible = names.filter((name) => !name.startsWith(".")).toSorted();
  for (let start = 0; start < visible.length; start += BATCH_SIZE) {
    // The calls start here, all of a batch at once: 45 folders make batches of 20, 20 and 5.
    const batch = visible.slice(start, start + BATCH_SIZE).map((name) => ({
      name,
      offer: describe(shelf.root, `${parent}/${name}`, name),
    }));
    // What fails is reported in its turn.
    await Promise.allSettled(batch.map(({ offer }) => offer));
    // By now each promise is settled, and a rejected one throws again inside `add`. Going through
    // them in order keeps the result independent of which was read fastest.
    for (const { name, offer } of batch) {
      if (!(await shelf.add(kind, name, () => offer))) return;
    }
  }
}

const readJson = async <Content>(root: string, file: string, schema: z.ZodType<Content>) =>
  schema.parse(await readForeignJson(root, file, MAX_FILE_BYTES));

/**
 * Other errors are thrown on, so that a broken file doesn't pass for a missing one.
 */
const ifMissing =
  <Instead>(instead: Instead) =>
  (error: unknown): Instead => {
    if (error instanceof ApiError && error.status === 404) return instead;
    throw error;
  };

const Named = z.union([z.object({ id: text }), z.object({ name: text })]);

/**
 * Names an entry before its schema is checked, so that even a broken one can be reported. A usable
 * id goes before the name; with neither, the third item is "#3".
 */
function nameOf(item: unknown, index: number): string {
  const { data } = Named.safeParse(item);
  if (!data) return `#${index + 1}`;
  return "id" in data ? data.id : data.name;
}
