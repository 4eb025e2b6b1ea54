import { ApiError } from "../http/route.ts";

const REFUSALS: Record<string, [status: number, reason: string]> = {
  ENOENT: [404, "does not exist"],
  ENOTDIR: [400, "is not a folder"],
  EISDIR: [400, "is a folder"],
  EACCES: [403, "is closed to the user that this server runs as"],
  EPERM: [403, "is closed to the user that this server runs as"],
  ENOSPC: [507, "does not fit on the disk"],
  EDQUOT: [507, "does not fit on the disk"],
};

/** What a caller gets to see of a failure of the file system; other failures come back unchanged. */
export function fileRefusal(error: unknown, path: string): unknown {
  const code = error instanceof Error && "code" in error ? String(error.code) : "";
  const refusal = REFUSALS[code];
  return refusal ? new ApiError(refusal[0], `${path} ${refusal[1]}.`) : error;
}
