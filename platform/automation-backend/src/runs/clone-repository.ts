import { dirname } from "node:path";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import {
  findObject,
  type GitPlace,
  openGitPlace,
} from "../../../server-kit/src/programs/run-git.ts";
import { runGitRemotely, wantsLogin } from "../../../server-kit/src/programs/run-git-remotely.ts";
import type { LocatedRepository } from "./locate-repository.ts";

/** Nobody waits for it, and the time of the run goes on. */
const LONGEST_STEP_MS = 3_600_000;

/**
 * Clones a repository into a folder that is not there yet. It may come from anywhere: none of its hooks
 * and settings counts.
 */
export async function cloneRepository(
  repository: LocatedRepository,
  {
    ref,
    directory,
    signal,
  }: { ref?: string | null | undefined; directory: string; signal: AbortSignal },
): Promise<void> {
  const { address, credentials, tokenName } = repository;
  // What else git takes for a revision here could be an option.
  if (ref && !/^\w[\w./-]*$/.test(ref)) {
    throw new ApiError(422, `"${ref}" names no branch, tag or commit.`);
  }
  const run = async (place: GitPlace, command: string, variables: Record<string, string>) => {
    const { exitCode, stderr } = await runGitRemotely(place, command, {
      address,
      credentials,
      protocols: "https:http:ssh",
      variables,
      timeoutMs: LONGEST_STEP_MS,
      signal,
    });
    signal.throwIfAborted();
    if (exitCode === 0) return;
    const hint =
      wantsLogin(stderr) && tokenName
        ? ` Save a token that may read it as the secret ${tokenName}.`
        : "";
    throw new ApiError(502, `${address} could not be cloned.${hint} ${stderr.trim()}`.trim());
  };

  const outside = await openGitPlace(dirname(directory), { mayFetch: true });
  await run(
    outside,
    'clone --quiet --no-checkout --template= --no-recurse-submodules -- "$REPOSITORY" "$FOLDER"',
    { FOLDER: directory },
  );
  const inside = await openGitPlace(directory, { mayFetch: true });
  if (ref) await run(inside, 'checkout --quiet --force "$REVISION" --', { REVISION: ref });
  // A new repository has nothing yet that could be checked out.
  else if (await findObject(inside, "HEAD^{commit}")) await run(inside, "reset --quiet --hard", {});
}
