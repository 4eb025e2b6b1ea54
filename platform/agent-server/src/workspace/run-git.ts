import { execFile } from "node:child_process";
import { ApiError } from "../http/route.ts";

const OPTIONS = ["--no-optional-locks", "--literal-pathspecs"];
const CONFIGURATION = ["-c", "core.fsmonitor=false", "-c", "log.showSignature=false"];

/**
 * A repository may name programs that git then runs, for instance as filters. So git gets what it
 * needs to find itself and the user's configuration, and none of the server's keys.
 */
const PASSED_ON = ["PATH", "HOME", "XDG_CONFIG_HOME", "USERPROFILE", "SYSTEMROOT"];

/** Its message is what git said, which also tells the user how to mend it. */
class GitError extends ApiError {
  readonly exitCode: unknown;

  constructor(exitCode: unknown, message: string) {
    super(500, message);
    this.exitCode = exitCode;
  }
}

export async function runGit(directory: string, ...args: string[]): Promise<Buffer> {
  const environment = Object.fromEntries(PASSED_ON.map((name) => [name, process.env[name]]));
  const options = {
    cwd: directory,
    env: { ...environment, LC_ALL: "C" },
    encoding: "buffer",
    maxBuffer: 64_000_000,
    timeout: 30_000,
  } as const;
  return new Promise((resolve, reject) => {
    execFile("git", [...OPTIONS, ...CONFIGURATION, ...args], options, (error, stdout, stderr) => {
      if (!error) resolve(stdout);
      else if (error.code === "ENOENT") reject(new ApiError(501, "git is not installed here."));
      else reject(new GitError(error.code, stderr.toString().trim() || error.message));
    });
  });
}

/** The id of what a revision such as "HEAD^" names, or null. */
export async function findObject(directory: string, revision: string): Promise<string | null> {
  try {
    const id = await runGit(directory, "rev-parse", "--verify", "--quiet", revision);
    return id.toString().trim();
  } catch (error) {
    if (error instanceof GitError && error.exitCode === 1) return null;
    throw error;
  }
}

export async function findCommit(directory: string, id: string): Promise<string> {
  // Whatever else names a revision could also be an option.
  const commit = /^[0-9a-f]{4,64}$/i.test(id) && (await findObject(directory, `${id}^{commit}`));
  if (!commit) throw new ApiError(404, "There is no such commit.");
  return commit;
}

/** Tells from the failure of a command that its folder lies in no repository. */
export function isOutsideRepository(error: unknown): boolean {
  return error instanceof GitError && error.message.includes("not a git repository");
}
