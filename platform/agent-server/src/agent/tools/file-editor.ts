/*
 * Lets the agent view and edit text files, in a general form and in one that may write only the
 * plan. Both first settle which place a path leads to, then hand it to applyEdit, which checks the
 * file, reads it and either shows it or writes the new text. The new text is worked out in full
 * before anything is written, so an edit that doesn't fit leaves the disk as it was. Byte order
 * marks and line ends are taken away for the edit and put back afterwards.
 */
import { isUtf8 } from "node:buffer";
import { constants } from "node:fs";
import { mkdir, readlink, realpath, stat } from "node:fs/promises";
import { dirname, relative, resolve, sep } from "node:path";
import { z } from "zod";
import { decodeText } from "../../../../server-kit/src/files/decode-text.ts";
import { fileRefusal } from "../../../../server-kit/src/files/file-refusal.ts";
import {
  findInside,
  findPlaceInside,
  walkInside,
} from "../../../../server-kit/src/files/inside-folder.ts";
import { readdir, readFile } from "../../../../server-kit/src/files/patient-files.ts";
import { replaceContent } from "../../../../server-kit/src/files/replace-content.ts";
import { HIDDEN_SECRET } from "../../../../server-kit/src/secrets/secret-mask.ts";
import { PLAN_PATH } from "../../workspace/plan-path.ts";
import type { AgentSession } from "../agent-session.ts";
import { keepLineEnds } from "./keep-line-ends.ts";
import { defineTool, type ToolResult } from "./tool.ts";

const BYTE_ORDER_MARK = "\uFEFF";
const NOT_UTF8 =
  "This file is not in UTF-8: an edit with this tool would damage it, so change it in the terminal.";
/**
 * Counted in bytes and checked before reading, while the limit below counts the characters of an
 * answer.
 */
const MAX_FILE_BYTES = 1_000_000;
const MAX_VIEW_CHARACTERS = 30_000;
/**
 * O_NOFOLLOW makes opening fail when the last part of the path is a link. Windows doesn't have it:
 * there it is undefined, which counts as 0 in the bitwise or.
 */
const { O_NOFOLLOW, O_RDONLY } = constants;

/**
 * One flat object for all four commands, so nearly every field is optional. Which of them a
 * command needs is checked in applyTo.
 */
const input = z.object({
  command: z.enum(["view", "create", "str_replace", "insert"]),
  path: z.string().min(1).describe("Relative to the working directory, or absolute"),
  file_text: z.string().optional().describe("create: the whole text of the file"),
  old_str: z.string().optional().describe("str_replace: occurs exactly once in the file"),
  new_str: z.string().optional().describe("str_replace, insert: the new text"),
  insert_line: z.number().int().min(0).optional().describe("insert: the line to insert after"),
  view_range: z
    .array(z.number().int())
    .length(2)
    .optional()
    .describe("view: the first and the last line; -1 is the end of the file"),
});
type FileEdit = z.infer<typeof input>;

export const fileEditor = defineTool({
  name: "file_editor",
  kind: "FileEditor",
  description:
    "Shows a file with line numbers or lists a folder (view), writes a whole file (create), replaces a text that occurs exactly once (str_replace), or inserts lines (insert).",
  runsAlone: true,
  input,
  async run(edit, session) {
    const { workingDirectory, notedProject } = session;
    const file = resolve(workingDirectory, edit.path);
    // The separator at the end keeps /work/app2 from passing for a part of /work/app. The working
    // directory is tried first, and the noted project only when that doesn't hold the file.
    const root = [workingDirectory, notedProject ?? workingDirectory].find((folder) =>
      file.startsWith(resolve(folder) + sep),
    );
    // Also the way for the working directory itself, since its path has no separator after it and
    // so matches no root.
    if (!root) return applyEdit(edit, await followLinks(file), session);
    // The user allows what the path says, so a link must not lead on to a file somewhere else.
    const create = edit.command === "create";
    // Only create may name a place that doesn't exist yet. The other commands need a file that can
    // be found.
    const way = await (create ? findPlaceInside : findInside)(root, relative(root, file));
    const apply = (place: string) => applyEdit(edit, place, session);
    return walkInside(root, way, apply, { create });
  },
});

export const planningFileEditor = defineTool({
  name: "planning_file_editor",
  kind: "PlanningFileEditor",
  description: `Shows any file of the workspace (view), and writes the plan (create, str_replace, insert with the path ${PLAN_PATH}). No other file can be changed.`,
  harmless: true,
  runsAlone: true,
  input,
  async run(edit, session) {
    const { workingDirectory } = session;
    const isView = edit.command === "view";
    // Both sides are resolved, so "./" in front or an absolute path to the plan is accepted as
    // well.
    if (!isView && resolve(workingDirectory, edit.path) !== resolve(workingDirectory, PLAN_PATH)) {
      throw new Error(`Only ${PLAN_PATH} can be changed here.`);
    }
    // Nobody is asked before the plan is written, so it must not be a link to something else.
    const way = isView ? await findInside(workingDirectory, edit.path) : PLAN_PATH;
    const apply = (place: string) => applyEdit(edit, place, session);
    // With str_replace or insert on a plan that isn't there, the missing text is refused later, in
    // applyTo.
    return walkInside(workingDirectory, way, apply, { create: !isView });
  },
});

/** The user's own links lead where he wants them to, also to a file that isn't there yet. */
async function followLinks(file: string): Promise<string> {
  // realpath fails for a link whose target is missing, so the link is then read by hand. Its
  // target counts from the real folder of the link: /a/link to "../b/new" gives /b/new. What is no
  // link keeps its path.
  return realpath(file).catch(async () => {
    const target = await readlink(file).catch(() => null);
    return target === null ? file : resolve(await realpath(dirname(file)), target);
  });
}

/** No link may have taken the place of the file. */
async function applyEdit(
  edit: FileEdit,
  file: string,
  { noteDraft }: AgentSession,
): Promise<ToolResult> {
  const common = { command: edit.command, path: edit.path, error: null };
  const found = await stat(file).catch(() => null);
  if (edit.command === "view" && found?.isDirectory()) {
    const entries = await readdir(file, { withFileTypes: true });
    const names = entries.map((entry) => entry.name + (entry.isDirectory() ? "/" : "")).sort();
    const text = cut(names.join("\n"));
    return { ...common, text, output: text, prev_exist: true };
  }
  // Comes before reading, since opening a pipe, for example, could wait for ever.
  if (found && !found.isFile()) throw new Error(`${edit.path} is no file.`);
  if (found && found.size > MAX_FILE_BYTES) {
    throw new Error(`${edit.path} is too large for this tool. Use the terminal.`);
  }
  const bytes = found ? await readFile(file, { flag: O_RDONLY | O_NOFOLLOW }) : null;
  // A zero byte marks binary content. Text in UTF-16 usually has such bytes too, and is refused
  // with it.
  if (bytes?.includes(0)) throw new Error(`${edit.path} is no text file.`);
  // Such a file can still be viewed, with a note below it, but not edited: writing it back as
  // UTF-8 would change bytes that the edit never named.
  const isForeign = bytes !== null && !isUtf8(bytes);
  // An empty file has an empty buffer, which is truthy, so it is decoded and not taken for a
  // missing one.
  const old = bytes && decodeText(bytes);

  if (edit.command === "view") {
    const lines = existing(old, edit.path).replace(BYTE_ORDER_MARK, "").split(/\r?\n/);
    const [from = 1, last = -1] = edit.view_range ?? [];
    const first = Math.max(1, from);
    const shown = lines.slice(first - 1, last < 0 ? undefined : last);
    const numbered = shown.map((line, index) => `${first + index}\t${line}`);
    return {
      ...common,
      text: cut(numbered.join("\n")) + (isForeign ? `\n[${NOT_UTF8}]` : ""),
      output: cut(shown.join("\n")),
      prev_exist: true,
    };
  }

  if (isForeign) throw new Error(NOT_UTF8);
  // Has to stay before mkdir: an edit that is refused must not leave new folders behind.
  const text = editedText(edit, old);
  await mkdir(dirname(file), { recursive: true });
  await replaceContent(file, Buffer.from(text), noteDraft).catch((error: unknown) => {
    throw fileRefusal(error, edit.path);
  });
  return {
    ...common,
    text: old === null ? `${edit.path} was created.` : `${edit.path} was changed.`,
    output: "",
    prev_exist: old !== null,
    old_content: old,
    new_content: text,
  };
}

/** What the edit doesn't name stays, also where the model can't see it: a mark in front, and line ends. */
function editedText(edit: FileEdit, old: string | null): string {
  const given = [edit.file_text, edit.old_str, edit.new_str];
  // old_str is checked too, since the model may have copied the mask from a view, and the file
  // doesn't hold it.
  if (given.some((text) => text?.includes(HIDDEN_SECRET))) {
    throw new Error(
      `${HIDDEN_SECRET} stands for a secret that you can't see, and would take its place in the file. Leave that part of the file as it is, or change it with a command that reads the secret from its environment variable.`,
    );
  }
  // Also a create over an existing file keeps the mark, because the model was never shown it.
  const mark = old?.startsWith(BYTE_ORDER_MARK) ? BYTE_ORDER_MARK : "";
  const text = old?.slice(mark.length) ?? null;
  // Line ends that are written out are meant.
  const isExact = given.some((part) => part?.includes("\r"));
  if (text === null || isExact) return mark + applyTo(text, edit);
  // For a file with "a\r\nb", the edit sees "a\nb", so an old_str with plain line breaks matches.
  // keepLineEnds then gives the lines their former ends.
  return mark + keepLineEnds(text, applyTo(text.replaceAll("\r\n", "\n"), edit));
}

function applyTo(old: string | null, edit: FileEdit): string {
  if (edit.command === "create") {
    if (edit.file_text === undefined) throw new Error("create needs file_text.");
    return edit.file_text;
  }
  const text = existing(old, edit.path);
  if (edit.command === "insert") {
    if (edit.insert_line === undefined || edit.new_str === undefined) {
      throw new Error("insert needs insert_line and new_str.");
    }
    const lines = text.split("\n");
    if (edit.insert_line > lines.length) {
      throw new Error(`${edit.path} has only ${lines.length} lines.`);
    }
    return lines.toSpliced(edit.insert_line, 0, edit.new_str).join("\n");
  }
  // An empty text is refused as well, since splitting by it would cut between all characters.
  if (!edit.old_str) throw new Error("str_replace needs old_str.");
  // One occurrence gives exactly two pieces. Three give four, so that more holds two and the
  // message below says 3.
  const [before = "", after, ...more] = text.split(edit.old_str);
  if (after === undefined) {
    throw new Error(
      `old_str does not occur in ${edit.path}. View the file, and copy the text without the line numbers.`,
    );
  }
  if (more.length > 0) {
    throw new Error(`old_str occurs ${more.length + 1} times in ${edit.path}. Add context to it.`);
  }
  // Joined by hand, so a "$&" in the new text stays as it is, which String.replace would expand.
  // Without new_str the old text is just removed.
  return before + (edit.new_str ?? "") + after;
}

function existing(text: string | null, path: string): string {
  // Compared with null, since an empty file is an existing one.
  if (text === null) throw new Error(`${path} does not exist.`);
  return text;
}

function cut(text: string): string {
  // Between two lines, since half a secret can't be told from other text.
  const end = text.lastIndexOf("\n", MAX_VIEW_CHARACTERS);
  // The last line break within the limit is where the text ends. Without one, or with one only at
  // the very start, it is cut hard at the limit.
  return text.length > MAX_VIEW_CHARACTERS
    ? `${text.slice(0, end > 0 ? end : MAX_VIEW_CHARACTERS)}\n[… cut here. Ask for a range of lines.]`
    : text;
}
