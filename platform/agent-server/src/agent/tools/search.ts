/*
 * Searches the workspace by content, through `git grep`, and by file name, through `findFiles`.
 * Both tools first resolve the given path with `locateInWorkspace`, which rejects places outside
 * of the workspace, and both return at most `MAX_RESULTS` entries with a `truncated` flag. They
 * differ in what they skip: grep follows the ignore rules of Git, while glob leaves out only
 * node_modules and .git, so it also lists ignored build output.
 */
import { stat } from "node:fs/promises";
import { basename, dirname, isAbsolute, join } from "node:path";
import { z } from "zod";
import { runFile } from "../../../../server-kit/src/files/patient-files.ts";
import { openGitPlace } from "../../../../server-kit/src/programs/run-git.ts";
import { findFiles } from "./find-files.ts";
import { defineTool } from "./tool.ts";
import { locateInWorkspace } from "./locate-in-workspace.ts";

const MAX_RESULTS = 200;
const MAX_LINE_LENGTH = 300;
/**
 * Reaching this many bytes is no failure: `runFile` is then rejected, and the handler below keeps
 * the output read so far.
 */
const MAX_GREP_BYTES = 1_000_000;

export const grep = defineTool({
  name: "grep",
  kind: "Grep",
  description:
    "Finds the lines of the workspace's text files that match a POSIX extended regular expression. Ignored files are left out.",
  harmless: true,
  input: z.object({
    pattern: z.string().min(1),
    path: z.string().default(".").describe("File or folder to search"),
    include: z.string().optional().describe('Glob for the names of the files, such as "*.ts"'),
  }),
  async run({ pattern, path, include }, { workingDirectory, signal, mask }) {
    const place = await locateInWorkspace(workingDirectory, path);
    const isFolder = (await stat(place)).isDirectory();
    const cwd = isFolder ? place : dirname(place);
    // A folder is searched at any depth, with `include` put into the glob. A single file is
    // searched from its parent folder, by its literal name, so that brackets or stars in the name
    // aren't read as wildcards; its matches then read like "b.md:1:two".
    const files = isFolder
      ? [`:(glob)**/${include ?? "*"}`, ":(exclude,glob)**/node_modules/**"]
      : [`:(literal)${basename(place)}`];
    // Git is here anyway, knows what to ignore, and no pattern can hold up this process.
    const output = await runFile(
      "git",
      [
        "grep",
        "--no-index",
        "--exclude-standard",
        "--color=never",
        "-InE",
        "-e",
        pattern,
        "--",
      ].concat(files),
      {
        cwd,
        env: (await openGitPlace(cwd)).environment,
        maxBuffer: MAX_GREP_BYTES,
        timeout: 60_000,
        signal,
      },
    ).then(
      ({ stdout }) => stdout,
      (error: Error & { code?: unknown; stdout?: string; stderr?: string }) => {
        // `git grep` exits with 1 when nothing matches, which is an empty result and no error.
        if (error.code === 1) return "";
        if (error.code === "ERR_CHILD_PROCESS_STDIO_MAXBUFFER") return error.stdout ?? "";
        throw new Error(error.stderr || error.message);
      },
    );
    // `hide` gets the output before it is split and shortened; done afterwards, a value that
    // crosses the 300th character would reach it cut in two.
    const lines = mask().hide(output).split("\n").filter(Boolean);
    const matches = lines.slice(0, MAX_RESULTS).map((line) => line.slice(0, MAX_LINE_LENGTH));
    return {
      text: matches.join("\n") || "No matches.",
      pattern,
      search_path: place,
      include_pattern: include ?? null,
      matches,
      truncated: lines.length > MAX_RESULTS,
    };
  },
});

export const glob = defineTool({
  name: "glob",
  kind: "Glob",
  description: 'Finds files of the workspace by name, such as "src/**/*.ts".',
  harmless: true,
  input: z.object({
    pattern: z
      .string()
      .min(1)
      .refine((pattern) => !isAbsolute(pattern) && !pattern.split("/").includes(".."), {
        message: "The pattern must stay inside of the search path.",
      }),
    path: z.string().default(".").describe("Folder to search"),
  }),
  async run({ pattern, path }, { workingDirectory, signal }) {
    const folder = await locateInWorkspace(workingDirectory, path);
    const options = {
      cwd: folder,
      dot: true,
      followSymbolicLinks: false,
      ignore: ["**/node_modules/**", "**/.git/**"],
    };
    const names = await findFiles(pattern, options, signal);
    const isInside = (name: string) =>
      locateInWorkspace(workingDirectory, join(folder, name)).then(
        () => true,
        () => false,
      );
    // Sorting before the cut makes the choice of the 200 names independent of the order in which
    // they were found, and limits the checks below to as many.
    const found = names.sort().slice(0, MAX_RESULTS);
    // A pattern that begins with the name of a link gets behind it.
    const areInside = await Promise.all(found.map(isInside));
    // Names that lead outside are dropped silently, so `files` can be shorter than 200 even when
    // `truncated` is true.
    const files = found.filter((_, index) => areInside[index]);
    return {
      text: files.join("\n") || "No files.",
      pattern,
      search_path: folder,
      files,
      truncated: names.length > MAX_RESULTS,
    };
  },
});
