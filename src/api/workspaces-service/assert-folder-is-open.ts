import { getApiErrorBody } from "#/utils/errors/api-error-message.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { isSdkHttpError } from "#/utils/errors/sdk-http-error.ts";
import { HostFoldersService } from "./host-folders-service.ts";

/** What a server says that doesn't know the question. */
const UNKNOWN_ROUTE = "Not Found";

/**
 * Fails when the agent server's machine has no such folder, or closes it to the server. A start would
 * create it anew, and the agent would find none of the user's files.
 */
export async function assertFolderIsOpen(path: string): Promise<void> {
  try {
    await HostFoldersService.searchAllSubdirectories(path);
  } catch (error) {
    const isRefusal = isSdkHttpError(error) && [400, 403, 404].includes(error.status);
    const body = getApiErrorBody(error);
    if (isRefusal && isRecord(body) && body.detail !== UNKNOWN_ROUTE) throw error;
  }
}
