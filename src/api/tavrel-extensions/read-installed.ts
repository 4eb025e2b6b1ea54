/*
 * Turns a backend's answer into a list of apps that the page can work with. Schemas replace most
 * unusable fields by a fallback, and only an answer without a usable shape, or with too long a
 * list, throws.
 */
import type { TavrelExtension, TavrelExtensionManifest } from "@velquin/agent-server-client";
import * as z from "zod/mini";
import { filledText, listOf, orNull, orUndefined } from "#/utils/data/tolerant-schemas.ts";

const text = z.catch(z.string(), "");
const textOrNull = orNull(z.string());
const optionalText = orUndefined(z.string());

const pageSchema = z.object({
  id: filledText,
  title: filledText,
  path: z.string(),
  nav_label: optionalText,
});

/**
 * A version other than 1 is read as 1, and unusable `contributes` as no pages, so that a flaw in
 * the manifest's details doesn't cost the whole app.
 */
const manifestSchema: z.ZodMiniType<TavrelExtensionManifest> = z.object({
  schema_version: z.catch(z.literal(1), 1),
  name: text,
  display_name: optionalText,
  version: text,
  description: optionalText,
  entrypoint: text,
  icon: optionalText,
  backend: orUndefined(z.object({ secret_refs: z.catch(listOf(z.string()), []) })),
  contributes: z.catch(z.object({ pages: listOf(pageSchema) }), { pages: [] }),
});

/**
 * `enabled` and `installed_at` have no fallback: an entry without them doesn't fit.
 */
const extensionSchema: z.ZodMiniType<TavrelExtension> = z.object({
  name: filledText,
  version: text,
  description: textOrNull,
  enabled: z.boolean(),
  source: text,
  requested_ref: textOrNull,
  resolved_ref: textOrNull,
  repo_path: textOrNull,
  installed_at: z.string(),
  manifest: manifestSchema,
});

const answerSchema = z.object({ tavrel_extensions: z.optional(listOf(extensionSchema)) });

/** In characters as JSON. An app has about a thousand, and a page with many more would hang. */
const MAX_LIST_LENGTH = 1_000_000;

/** Every page works with the list, and no backend may bring it down. */
export function readInstalled(answer: unknown): TavrelExtension[] {
  const { data } = answerSchema.safeParse(answer);
  if (!data) throw new Error("The backend answered with something else than apps.");
  // An answer that leaves the list out counts as one without apps.
  const { tavrel_extensions: extensions = [] } = data;
  if (JSON.stringify(extensions).length <= MAX_LIST_LENGTH) return extensions;
  throw new Error("The backend answered with more apps than can be shown.");
}
