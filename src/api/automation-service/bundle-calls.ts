/*
 * Moves script archives to and from the backend as raw bytes. An upload comes first and yields a
 * path, which the request that creates the automation then names; a download goes by the id of the
 * finished automation.
 */
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { getAutomationIdEndpoint } from "#/manifests/automation-interface.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { requireBundleEndpoint } from "./create-endpoints.ts";
import { requestAutomation } from "./request-automation.ts";
import { sendDirectly } from "./send-directly.ts";

const MAX_UPLOAD_NAME_LENGTH = 255;

/** Stores the archive of a script. Its path is for the request that creates the automation. */
export async function uploadAutomationTarball(
  active: ActiveBackend,
  name: string,
  archive: Uint8Array<ArrayBuffer>,
): Promise<string> {
  // A longer name is cut without an error: of 300 characters, the first 255 are sent.
  const { answer } = await sendDirectly(active, {
    path: requireBundleEndpoint("uploads"),
    query: { name: name.slice(0, MAX_UPLOAD_NAME_LENGTH) },
    type: "application/gzip",
    body: archive,
  });
  // Object() turns a null answer into an empty object, so it ends in the error below and not in a
  // TypeError.
  const { tarball_path } = Object(answer) as { tarball_path?: unknown };
  if (isFilledText(tarball_path)) return tarball_path;
  throw new Error("The upload returned no tarball path.");
}

export async function fetchTarballBytes(
  active: ActiveBackend,
  automationId: string,
): Promise<Uint8Array<ArrayBuffer>> {
  const path = getAutomationIdEndpoint("tarball", automationId);
  const request = { method: "GET", path, responseType: "arrayBuffer" } as const;
  // A view on the received buffer; the bytes are not copied.
  return new Uint8Array(await requestAutomation<ArrayBuffer>(active, request));
}
