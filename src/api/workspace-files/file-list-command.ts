import type { FileDiscoveryOptions } from "./file-discovery-options.ts";

export type FileList = {
  /** Relative to the workspace, with "/" between their names. */
  paths: string[];
  /** There are more than the limit allows. */
  isTruncated: boolean;
};

/** A drive or a network path. */
export function isWindowsPath(path: string): boolean {
  return /^(?:[a-z]:(?:[\\/]|$)|\\\\)/i.test(path);
}

function quoteShellArgument(text: string): string {
  return `'${text.replaceAll("'", String.raw`'\''`)}'`;
}

/** Stands for a line feed in a name, which would make two names of it. */
const LINE_FEED_MARK = "\u0001";

/** For the shells of all systems but Windows. */
export function buildFindCommand(options: FileDiscoveryOptions): string {
  const { excludedPatterns, maxFiles, includeSymlinks } = options;
  const tests = excludedPatterns.map((pattern) =>
    pattern.includes("/")
      ? `-path ${quoteShellArgument(pattern.startsWith("./") ? pattern : `./${pattern}`)}`
      : `-name ${quoteShellArgument(pattern)}`,
  );
  return [
    "find . ",
    tests.length > 0 && String.raw`-type d \( ${tests.join(" -o ")} \) -prune -o `,
    includeSymlinks ? String.raw`\( -type f -o \( -type l -exec test -f {} \; \) \)` : "-type f",
    String.raw` -print0 2>/dev/null | tr '\n\000' '\001\n' | sort`,
    // One more than wanted tells that there are more.
    maxFiles > 0 && ` | head -n ${maxFiles + 1}`,
  ]
    .filter(Boolean)
    .join("");
}

/** The command shell gives these a meaning, also between quotes. */
const isSafeWindowsPattern = (pattern: string): boolean => !/["%^&|<>!*?]/.test(pattern);

export function buildWindowsDirCommand(options: FileDiscoveryOptions, workingDir: string): string {
  const directory = workingDir
    .toLowerCase()
    .replace(/[\\/]+$/, "")
    .replaceAll("/", "\\");
  const filters = options.excludedPatterns
    .map((pattern) => pattern.replace(/^\.\//, "").replaceAll("/", "\\"))
    .filter(
      (pattern) =>
        isSafeWindowsPattern(pattern) &&
        // Full paths are filtered: a name that the workspace itself lies below would hide all.
        !`\\${directory}\\`.includes(`\\${pattern.toLowerCase()}\\`),
    )
    .map((pattern) => String.raw`/c:"\\${pattern.replaceAll("\\", "\\\\")}\\"`);
  return [
    "dir /b /s /a:-d 2>nul",
    ...(filters.length > 0 ? [`findstr /v /i /l ${filters.join(" ")}`] : []),
    "sort /M 65536",
  ].join(" | ");
}

export function parseFileList(output: string, limit: number): FileList {
  const found = new Set<string>();
  // There may be hundreds of thousands.
  for (const line of output.split("\n")) {
    const path = line.slice(line.startsWith("./") ? 2 : 0, line.endsWith("\r") ? -1 : undefined);
    if (path !== "") found.add(path.replaceAll(LINE_FEED_MARK, "\n"));
  }
  const paths = [...found];
  const isTruncated = limit > 0 && paths.length > limit;
  return { paths: isTruncated ? paths.slice(0, limit) : paths, isTruncated };
}

/** Reads full paths, and leaves out what `buildWindowsDirCommand` could not. */
export function parseWindowsFileList(
  output: string,
  workingDir: string,
  { excludedPatterns, maxFiles }: FileDiscoveryOptions,
): FileList {
  const prefix = `${workingDir.replaceAll("/", "\\").replace(/\\+$/, "")}\\`.toLowerCase();
  const excluded = new Set(
    excludedPatterns.filter((pattern) => !pattern.includes("/")).map((name) => name.toLowerCase()),
  );
  const paths = output
    .split("\n")
    .map((line) => line.trim())
    .map((line) => (line.toLowerCase().startsWith(prefix) ? line.slice(prefix.length) : line))
    .map((line) => line.replaceAll("\\", "/"))
    .filter((path) => {
      const directories = path.toLowerCase().split("/").slice(0, -1);
      return !directories.some((name) => excluded.has(name));
    });
  return parseFileList(paths.join("\n"), maxFiles);
}
