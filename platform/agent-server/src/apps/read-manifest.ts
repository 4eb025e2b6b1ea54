/*
 * Checks an app's manifest.json against a schema and reads the files it names. readManifest parses
 * first, then reads the module and the icon through the same two functions that are exported for
 * fetching them, so it returns a manifest only when those reads succeed. Whatever fails on the way
 * comes out as one ApiError with status 422.
 */
import { extname } from "node:path";
import { z } from "zod";
import { readInside } from "../../../server-kit/src/files/inside-folder.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { secretName } from "../../../server-kit/src/secrets/secret-name.ts";
import { AUTOMATION_KEY } from "../../../server-kit/src/secrets/stack-keys.ts";
import { readForeignJson } from "../../../server-kit/src/sources/read-foreign-json.ts";

const MAX_MANIFEST_BYTES = 100_000;
const MAX_MODULE_BYTES = 20_000_000;
const MAX_ICON_BYTES = 1_000_000;

const ICON_TYPES: Record<string, string> = {
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".gif": "image/gif",
  ".webp": "image/webp",
  ".ico": "image/x-icon",
  ".avif": "image/avif",
};

/**
 * Has no anchors, so it can stand alone for a name and repeat between slashes in a page's path.
 * "weekly-report" fits; "-a", "a--b" and "A" don't.
 */
const SLUG = "[a-z0-9]+(-[a-z0-9]+)*";
const slug = z
  .string()
  .max(64)
  .regex(
    new RegExp(`^${SLUG}$`),
    "only small letters and digits, with single hyphens between them",
  );
/**
 * Trims before it measures: a text of blanks becomes empty and fails, and the parsed value is the
 * trimmed one.
 */
const text = (length: number) => z.string().trim().min(1).max(length);

export const Manifest = z.object({
  schema_version: z.literal(1),
  name: slug,
  display_name: text(100).optional(),
  version: text(100),
  description: text(1000).optional(),
  entrypoint: text(1000),
  icon: text(1000)
    .refine((path) => iconType(path), `one of ${Object.keys(ICON_TYPES).join(", ")}`)
    .optional(),
  backend: z
    .object({
      command: z.array(z.string().max(1000)).min(1).max(100),
      secret_refs: z
        .array(
          z
            .string()
            .regex(secretName, "no name of a secret")
            // It is the key to this server.
            .refine((name) => name !== AUTOMATION_KEY, "a secret that no app gets"),
        )
        .max(100)
        .default([]),
    })
    .optional(),
  contributes: z
    .object({
      pages: z
        .array(
          z.object({
            id: slug,
            title: text(100),
            path: z
              .string()
              .max(1000)
              .regex(new RegExp(`^/?${SLUG}(/${SLUG})*$`), 'such as "/reports/weekly"'),
            nav_label: text(100).optional(),
          }),
        )
        .max(50)
        .default([]),
    })
    .default({ pages: [] }),
});

/** What the author of an app says about it. */
export type Manifest = z.infer<typeof Manifest>;

/** Reads the manifest of an app that has just come in, and makes sure that what it names is there. */
export async function readManifest(folder: string): Promise<Manifest> {
  try {
    const manifest = Manifest.parse(
      await readForeignJson(folder, "manifest.json", MAX_MANIFEST_BYTES),
    );
    // The content is dropped here, since a read that succeeds is the whole check.
    await readModule(folder, manifest);
    if (manifest.icon) await readIcon(folder, manifest.icon);
    return manifest;
  } catch (error) {
    // A ZodError's own message is a dump of its issues, so it is made readable first.
    const reason = error instanceof z.ZodError ? z.prettifyError(error) : (error as Error).message;
    throw new ApiError(422, `This is no app with a valid manifest.json. ${reason}`);
  }
}

export async function readModule(folder: string, { entrypoint }: Manifest): Promise<Buffer> {
  return readInside(folder, entrypoint, MAX_MODULE_BYTES);
}

export async function readIcon(folder: string, path: string) {
  return { type: iconType(path), content: await readInside(folder, path, MAX_ICON_BYTES) };
}

/**
 * An unknown ending gives an empty string, which the schema's refine takes as a refusal;
 * "Logo.PNG" gives "image/png". The schema can name this constant before it is set, because refine
 * calls it only during a parse.
 */
const iconType = (path: string) => ICON_TYPES[extname(path).toLowerCase()] ?? "";
