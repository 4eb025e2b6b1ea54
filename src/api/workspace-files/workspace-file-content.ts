import {
  readCloudConversationFile,
  readCloudConversationFileBytes,
} from "#/api/cloud/conversation-service.api.ts";
import { readFileAsDataUrl } from "#/utils/data/read-file-as-data-url.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { readBytesUpTo } from "#/utils/data/read-bytes-up-to.ts";
import {
  containsNulByte,
  type FileKind,
  getFileExtension,
  getFileKind,
  getFileMimeType,
  isReadAsText,
  MAX_TEXT_BYTES,
} from "./file-kind.ts";

export type WorkspaceFileContent = {
  /** As the user has selected it. */
  path: string;
  kind: FileKind;
  mimeType: string;
  /** Null for what is not written as text. */
  text: string | null;
  /** Where images and frames find the file. Null where only its text is there. */
  staticUrl: string | null;
};

/** The one kind of pictures that is written as text. */
const isSvg = (path: string): boolean => getFileExtension(path) === "svg";

function buildWorkspaceFileUrl(baseUrl: string, path: string): string {
  return baseUrl + path.split("/").filter(Boolean).map(encodePathSegment).join("/");
}

/** The browser keeps what it has loaded, and asks again only for another address. */
function withCacheBust(address: string, version: string): string {
  return `${address}${address.includes("?") ? "&" : "?"}v=${encodeURIComponent(version)}`;
}

const binaryContent = (path: string, staticUrl: string | null): WorkspaceFileContent => ({
  path,
  kind: "binary",
  mimeType: "application/octet-stream",
  text: null,
  staticUrl,
});

/** Changes when the file does, as far as the server tells, and else with each edit of the agent. */
function getVersion({ headers }: Response, revision: number): string {
  const changed = Date.parse(headers.get("Last-Modified") ?? "");
  return Number.isNaN(changed) ? String(revision) : `${changed}-${headers.get("Content-Length")}`;
}

/** Reads a file below the address of a workspace session. */
export async function readServedFile(
  { baseUrl, path, revision }: { baseUrl: string; path: string; revision: number },
  /** Begins the session anew, for a server that has forgotten it. */
  renewSession: () => Promise<unknown>,
): Promise<WorkspaceFileContent> {
  const address = buildWorkspaceFileUrl(baseUrl, path);
  const load = () => fetch(address, { credentials: "include", cache: "no-store" });
  let response = await load();
  if (response.status === 401) {
    await renewSession();
    response = await load();
  }
  if (!response.ok) throw new Error(`Failed to read ${path}: ${response.status}`);

  const staticUrl = withCacheBust(address, getVersion(response, revision));
  const kind = getFileKind(path);
  const mimeType = getFileMimeType(path);
  if (kind !== "text" && !isSvg(path)) {
    // The browser loads it from there by itself.
    await response.body?.cancel();
    return { path, kind, mimeType, text: null, staticUrl };
  }
  const bytes = await readBytesUpTo(MAX_TEXT_BYTES, response);
  if (!bytes || containsNulByte(bytes)) return binaryContent(path, staticUrl);
  return { path, kind, mimeType, text: new TextDecoder().decode(bytes), staticUrl };
}

/** Reads a file of a cloud conversation. The cloud serves none to frames and images. */
export async function readCloudFile(
  conversationId: string,
  /** Absolute. */
  cloudPath: string,
  path: string,
): Promise<WorkspaceFileContent> {
  const kind = getFileKind(path);
  const mimeType = getFileMimeType(path);
  if (kind === "text") {
    const text = await readCloudConversationFile(conversationId, cloudPath);
    if (containsNulByte(new TextEncoder().encode(text))) return binaryContent(path, null);
    return { path, kind, mimeType, text, staticUrl: null };
  }
  const bytes = new Uint8Array(await readCloudConversationFileBytes(conversationId, cloudPath));
  if (isReadAsText(bytes)) return binaryContent(path, null);
  const text = isSvg(path) ? new TextDecoder().decode(bytes) : null;
  const staticUrl = await readFileAsDataUrl(new Blob([bytes], { type: mimeType }));
  return { path, kind, mimeType, text, staticUrl };
}
