import { isCorsOrNetworkErrorMessage } from "#/utils/errors/user-facing-error.ts";

/** What the desktop's window puts in front of what went wrong in its process. */
const DESKTOP_WRAPPER = /^Error invoking remote method '[^']+': (?:\w*Error: )?/;

/** What to tell the user of a call to the bridge that failed; null when that says nothing. */
export function getDravErrorMessage(error: unknown): string | null {
  if (!(error instanceof Error) || isCorsOrNetworkErrorMessage(error.message)) return null;
  return error.message.replace(DESKTOP_WRAPPER, "") || null;
}
