import { join } from "node:path";
import type {
  MarketplaceCatalogEntry,
  MarketplaceCatalogError,
} from "@velquin/agent-server-client";
import { z } from "zod";
import { listInside, readInside } from "../../../server-kit/src/files/inside-folder.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { readSkill } from "../workspace/load-skills.ts";
import { isPublicAddress, type Source } from "./locate-source.ts";
import { describeProblem, readPlugin } from "./read-plugin.ts";

const MAX_FILE_BYTES = 5_000_000;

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

const text = z.string().trim().min(1);
const texts = z.array(z.string()).default([]);

const Integration = z.looseObject({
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

const ForeignPlugin = z.object({
  name: text,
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
  const [integrations, skills, plugins, foreignPlugins, apps, templates] = await Promise.all([
    readList(root, "integrations.json", "mcp", Integration, describeIntegration),
    readFolders(root, "skills", "skill", describeSkill),
    readFolders(root, "plugins", "plugin", describePlugin),
    readList(root, "plugins.json", "plugin", ForeignPlugin, describeForeignPlugin),
    readFolders(root, "apps", "app", describeApp),
    readList(root, "automations.json", "automation", Template, describeTemplate),
  ]);
  const all = [integrations, skills, plugins, foreignPlugins, apps, templates];
  return withoutDoubles({
    offers: all.flatMap(({ offers }) => offers),
    problems: all.flatMap(({ problems }) => problems),
  });
}

/** The name that a marketplace gives itself, or null. */
export async function readMarketplaceName(root: string): Promise<string | null> {
  const about = await readJson(root, "marketplace.json", Marketplace).catch(ifMissing(null));
  return about && about.name;
}

const normalise = (...tags: (string | null | undefined)[]) => [
  ...new Set(tags.flatMap((tag) => tag?.trim().toLowerCase() || [])),
];

const plain = { description: null, requires: [], version: null, manifest: null, from: null };

function describeIntegration(manifest: z.infer<typeof Integration>): Offer {
  const { id, name, description, categories, keywords, connectionOptions } = manifest;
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
  if (name !== folder)
    throw new Error(`It calls itself "${name}", and has to be called "${folder}".`);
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
  const { name, description, category, keywords, ...from } = plugin;
  const tags = normalise(category, ...keywords);
  return { ...plain, kind: "plugin", name, title: name, description, tags, runs_code: true, from };
}

async function describeApp(root: string, path: string): Promise<Offer> {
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

/** Each entry of a list by itself, so that a broken one costs no other. */
async function readList<Entry>(
  root: string,
  file: string,
  kind: Offer["kind"],
  schema: z.ZodType<Entry>,
  describe: (entry: Entry) => Offer,
): Promise<Found> {
  const found: Found = { offers: [], problems: [] };
  try {
    const list = await readJson(root, file, z.array(z.unknown())).catch(ifMissing([]));
    for (const [index, item] of list.entries()) {
      const { data, error } = schema.safeParse(item);
      if (data) found.offers.push(describe(data));
      else
        found.problems.push({ entry: nameOf(item, index), kind, message: describeProblem(error) });
    }
  } catch (error) {
    found.problems.push({ entry: file, kind, message: describeProblem(error) });
  }
  return found;
}

async function readFolders(
  root: string,
  parent: string,
  kind: Offer["kind"],
  describe: (root: string, path: string, folder: string) => Promise<Offer>,
): Promise<Found> {
  const found: Found = { offers: [], problems: [] };
  const names = await listInside(root, parent).catch(() => []);
  for (const name of names.filter((name) => !name.startsWith(".")).toSorted()) {
    try {
      found.offers.push(await describe(root, `${parent}/${name}`, name));
    } catch (error) {
      found.problems.push({ entry: name, kind, message: describeProblem(error) });
    }
  }
  return found;
}

function withoutDoubles({ offers, problems }: Found): Found {
  const names = new Set<string>();
  const found: Found = { offers: [], problems };
  for (const offer of offers) {
    const { kind, name } = offer;
    if (names.has(`${kind} ${name}`)) {
      found.problems.push({ entry: name, kind, message: "There is another one of this name." });
    } else found.offers.push(offer);
    names.add(`${kind} ${name}`);
  }
  return found;
}

async function readJson<Content>(root: string, file: string, schema: z.ZodType<Content>) {
  return schema.parse(JSON.parse((await readInside(root, file, MAX_FILE_BYTES)).toString()));
}

const ifMissing =
  <Instead>(instead: Instead) =>
  (error: unknown): Instead => {
    if (error instanceof ApiError && error.status === 404) return instead;
    throw error;
  };

const Named = z.union([z.object({ id: text }), z.object({ name: text })]);

function nameOf(item: unknown, index: number): string {
  const { data } = Named.safeParse(item);
  if (!data) return `#${index + 1}`;
  return "id" in data ? data.id : data.name;
}
