/*
 * Turns a template and its answers into a create request, with an archive where the chosen action
 * needs one. The draft is derived first, then the archive is built unless an earlier attempt has
 * already uploaded the same one, and last the request body is completed with the path of the
 * upload. The caller owns the map of uploads and must pass the same one again for a retry to
 * profit from it.
 */
import type { AutomationTarget } from "#/api/automation-service/create-endpoints.ts";
import { AutomationSetupService } from "#/api/automation-service/setup-calls.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { connect } from "#/api/connect.ts";
import { deriveSetupDraft, type DraftOptions } from "#/manifests/derive-setup-draft.ts";
import {
  isBundleEntry,
  isTarballAction,
  type MaybeActionKind,
  selectedActionKind,
  type SetupFormValues,
} from "#/manifests/setup-form.ts";
import type { SetupManifestEntry } from "#/manifests/setup-manifest.ts";
import type { Automation } from "#/types/automation.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { packSetupBundle } from "./pack-setup-bundle.ts";

/** A template, and what the user has answered and chosen. */
export type TemplateRequest = {
  entry: SetupManifestEntry;
  values: SetupFormValues;
  options: DraftOptions;
};

/**
 * The tarball is asked about first, so it wins over the kind of action. Whatever is neither a
 * tarball nor "plugin" counts as "prompt", also when no kind is selected.
 */
export function getCreateTarget(
  entry: SetupManifestEntry,
  actionKind: MaybeActionKind,
): AutomationTarget {
  if (isTarballAction(entry, actionKind)) return "custom";
  return selectedActionKind(entry, actionKind) === "plugin" ? "plugin" : "prompt";
}

/** The same text for the same answers. */
export const describeRequest = ({ entry, values, options }: TemplateRequest): string =>
  JSON.stringify([entry.id, options, values], (_name, value: unknown) =>
    value instanceof File ? [value.name, value.size, value.lastModified] : value,
  );

async function buildArchive(
  { entry, values }: TemplateRequest,
  template: unknown,
  isRetry: boolean,
) {
  // A bundle is packed from the manifest and the config of the draft, so it needs no file from the
  // user and can be built again at any time.
  if (isBundleEntry(entry)) return packSetupBundle(entry, isRecord(template) && template.config);
  const { tarball } = values;
  if (tarball instanceof File) return new Uint8Array(await tarball.arrayBuffer());
  // A reload has taken the file. What was made of it before can still be found.
  if (isRetry) return null;
  throw new Error("Choose a tarball before creating this automation.");
}

/** `uploads` outlives a failed attempt: archives by where they went and what they were made of. */
export async function createFromSetup(
  active: ActiveBackend,
  request: TemplateRequest,
  { lostSince, uploads }: { lostSince: number | null; uploads: Map<string, string> },
): Promise<Automation> {
  const { entry, values, options } = request;
  const draft = deriveSetupDraft(entry, values, options);
  if (!draft) throw new Error(`'${entry.id}' produced no create request.`);
  // Another backend or a changed answer gives another key, and so a new upload. A file counts by
  // name, size and time of change, since plain JSON would turn every file into `{}` and make two
  // different ones look the same.
  const key = getBackendScopeKey(active) + describeRequest(request);
  // Once the key has a path, the archive stays null and `buildBody` takes the path from the map.
  const needsArchive = isTarballAction(entry, options.actionKind) && !uploads.has(key);
  return connect(active, AutomationSetupService).createFromSetup(
    getCreateTarget(entry, options.actionKind),
    {
      name: entry.id,
      archive: needsArchive
        ? await buildArchive(request, draft.template, lostSince !== null)
        : null,
      buildBody(uploadedPath) {
        // The path is kept before the body is returned, so it survives when the create request
        // itself fails.
        if (uploadedPath) uploads.set(key, uploadedPath);
        const tarballPath = uploads.get(key);
        // Prompts and plugins have no path, and their draft goes out as it is.
        return tarballPath ? { ...draft, tarball_path: tarballPath } : draft;
      },
      lostSince,
    },
  );
}
