import type { ExecFileException } from "node:child_process";
import { devNull } from "node:os";
import { runFile } from "../files/patient-files.ts";
import { hasCode } from "../has-code.ts";
import { ApiError } from "../http/route.ts";

const OPTIONS = ["--no-pager", "--no-optional-locks", "--literal-pathspecs"];

/** For git itself, and for the programs of the user's own settings; none of the server's keys. */
const PASSED_ON = ["PATH", "HOME", "XDG_CONFIG_HOME", "USERPROFILE", "SYSTEMROOT"];

type Setting = { key: string; value: string };
type ScopedSetting = Setting & { scope: string };

/** They count for more than those of the user and of the repository. */
const SETTINGS: Setting[] = [
  // A folder of files may be made to look like a repository, with settings of its own.
  { key: "safe.bareRepository", value: "explicit" },
  { key: "core.hooksPath", value: devNull },
  { key: "core.fsmonitor", value: "false" },
  { key: "log.showSignature", value: "false" },
  // Each submodule has settings of its own.
  { key: "submodule.recurse", value: "false" },
  { key: "protocol.ext.allow", value: "never" },
];

/** What else names a program, and is out of force when it is empty. */
const PROGRAM =
  /^(filter\..+\.(clean|smudge|process|required)|credential\.(.+\.)?helper|core\.(sshcommand|askpass|alternaterefscommand))$/s;
/**
 * What chooses the way to a host, on which a program or a proxy may wait for the user's password. Only
 * size and version of the requests are harmless, and often set.
 */
const WAY_TO_HOST =
  /^(remote\..+\.(uploadpack|proxy|proxyauthmethod)|core\.gitproxy|http\.(?!(postbuffer|version)$).+)$/s;
/** Git would fetch an object that is missing by itself, and the user's filter for large files a file. */
const OFFLINE = { GIT_ALLOW_PROTOCOL: "none", GIT_LFS_SKIP_SMUDGE: "1" };
/** Programs that the user's own filter for large files would run for the repository. */
const LARGE_FILE_PROGRAM = /^lfs\.(extension|customtransfer)\./;
const LARGE_FILE_FILTER = ["clean", "smudge", "process", "required"];

/** Its message is what git said, which also tells the user how to mend it. */
class GitError extends ApiError {
  readonly exitCode: unknown;

  constructor(exitCode: unknown, message: string) {
    super(500, message);
    this.exitCode = exitCode;
  }
}

/** A folder to run git in; it need not lie in a repository. */
export type GitPlace = {
  directory: string;
  /** With these variables git runs no program that the repository names, and reaches no host unasked. */
  environment: Record<string, string>;
};

export async function runGit(place: GitPlace, ...args: string[]): Promise<Buffer> {
  try {
    const { stdout } = await runFile("git", [...OPTIONS, ...args], {
      cwd: place.directory,
      env: place.environment,
      encoding: "buffer",
      maxBuffer: 64_000_000,
      timeout: 30_000,
    });
    return stdout;
  } catch (error) {
    if (hasCode(error, "ENOENT")) throw new ApiError(501, "git is not installed here.");
    if (!(error instanceof Error && "stderr" in error)) throw error;
    const { code, stderr, message } = error as ExecFileException;
    throw new GitError(code, explain(String(stderr).trim()) || message);
  }
}

/** Git alone would only say that the way to the host is closed. */
function explain(message: string): string {
  const isAway = /^fatal: transport '.*' not allowed$/m.test(message);
  return isAway ? "Parts of this repository have never been fetched to this machine." : message;
}

/**
 * A repository may come from anywhere, and the user only looks at it. The programs of the user's own
 * settings stay, such as a filter for large files, without which each of them would count as changed.
 * Only who is to fetch may reach other hosts, and only by a way that the repository hasn't chosen.
 */
export async function openGitPlace(
  directory: string,
  { mayFetch = false } = {},
): Promise<GitPlace> {
  const inherited = PASSED_ON.flatMap((name) => {
    const value = process.env[name];
    return value === undefined ? [] : [[name, value]];
  });
  const environment: Record<string, string> = {
    ...Object.fromEntries(inherited),
    LC_ALL: "C",
    GIT_TERMINAL_PROMPT: "0",
  };
  const place = {
    directory,
    environment: { ...environment, ...asVariables(SETTINGS), ...OFFLINE },
  };
  const settings = parseSettings(await runGit(place, "config", "--list", "--show-scope", "-z"));
  if (!settings.some(({ scope }) => scope === "command")) {
    throw new ApiError(501, "The git that is installed here is too old: 2.31 is the first to do.");
  }
  const ofRepository = settings.filter(({ scope }) => /^(local|worktree)$/.test(scope));
  const names = (pattern: RegExp) =>
    new Set(ofRepository.map(({ key }) => key).filter((key) => pattern.test(key)));

  const programs = names(PROGRAM);
  if ([...programs].some((key) => key.includes("\uFFFD"))) {
    throw new ApiError(
      400,
      "A setting of this repository names a program, but has no legible name.",
    );
  }
  const ofUser = settings.filter(
    ({ scope, key }) => /^(system|global)$/.test(scope) && programs.has(key),
  );
  const largeFiles = names(LARGE_FILE_PROGRAM).size > 0 ? LARGE_FILE_FILTER : [];
  const overridden = asVariables([
    ...SETTINGS,
    ...[...programs].map((key) => ({ key, value: key === "core.sshcommand" ? "ssh" : "" })),
    ...ofUser,
    ...largeFiles.map((name) => ({ key: `filter.lfs.${name}`, value: "" })),
  ]);
  const isOffline = !mayFetch || names(WAY_TO_HOST).size > 0;
  return {
    directory,
    environment: { ...environment, ...overridden, ...(isOffline && OFFLINE) },
  };
}

/** Not as options of git: in these a "=" in the name of a setting would end it. */
function asVariables(settings: Setting[]): Record<string, string> {
  const variables = settings.flatMap(({ key, value }, index) => [
    [`GIT_CONFIG_KEY_${index}`, key],
    [`GIT_CONFIG_VALUE_${index}`, value],
  ]);
  return { GIT_CONFIG_COUNT: String(settings.length), ...Object.fromEntries(variables) };
}

function parseSettings(output: Buffer): ScopedSetting[] {
  const parts = output.toString().split("\0").slice(0, -1);
  const settings: ScopedSetting[] = [];
  for (let index = 0; index < parts.length; index += 2) {
    const [, key = "", value = "true"] =
      /^([^\n]*)(?:\n(.*))?$/s.exec(parts[index + 1] ?? "") ?? [];
    settings.push({ scope: parts[index] ?? "", key, value });
  }
  return settings;
}

/** The id of what a revision such as "HEAD^" names, or null. */
export async function findObject(place: GitPlace, revision: string): Promise<string | null> {
  try {
    const id = await runGit(place, "rev-parse", "--verify", "--quiet", revision);
    return id.toString().trim();
  } catch (error) {
    if (error instanceof GitError && error.exitCode === 1) return null;
    throw error;
  }
}

export async function findCommit(place: GitPlace, id: string): Promise<string> {
  // Whatever else names a revision could also be an option.
  const commit = /^[0-9a-f]{4,64}$/i.test(id) && (await findObject(place, `${id}^{commit}`));
  if (!commit) throw new ApiError(404, "There is no such commit.");
  return commit;
}

/** Tells from the failure of a command that its folder lies in no repository. */
export function isOutsideRepository(error: unknown): boolean {
  const isOutside = error instanceof GitError && error.message.includes("not a git repository");
  return isOutside || isDisguisedFolder(error);
}

/** Tells that its folder is made up to look like the inside of a repository. */
export function isDisguisedFolder(error: unknown): boolean {
  return error instanceof GitError && error.message.includes("cannot use bare repository");
}
