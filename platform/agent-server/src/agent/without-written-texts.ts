import { basename } from "node:path";

/** One of the workspace, and so neither ~/.bashrc nor /dev/stdout, which hands the text on. */
const FILE = String.raw`>>?[ \t]*((?!\S*\.\.)[\w.][\w./-]*)[ \t]*`;
/**
 * Before it stand only simple commands: no quote or comment that would make another thing of it, and no
 * change of the folder.
 */
const BEGINNING = new RegExp(
  String.raw`^(?![^<]*\bcd\b)(?:[\w\s./~&;-]*[;&\n])?[ \t]*cat[ \t]*(?:${FILE})?<<[ \t]*(['"]?)(\w+)\2[ \t]*(?:${FILE})?\n`,
);

/**
 * A command without the here-documents that it only writes into files, which the file editor does without
 * a question, too. Where it names such a file again it may run it, so that text stays.
 */
export function withoutWrittenTexts(command: string): string {
  const names = new Map<string, number>();
  for (const [word] of command.matchAll(/[\w.~-]+/g)) names.set(word, (names.get(word) ?? 0) + 1);

  let kept = "";
  let rest = `${command}\n`;
  for (let match; (match = BEGINNING.exec(rest));) {
    const [beginning, before, quote, end = "", after] = match;
    const file = before ?? after;
    const last = rest.indexOf(`\n${end}\n`, beginning.length - 1);
    if (!file || last < 0) break;
    const text = rest.slice(beginning.length, last);
    const isNamedAgain = names.get(basename(file)) !== 1;
    const isExpanded = !quote && /[$`]/.test(text);
    kept += beginning + (isNamedAgain || isExpanded ? text : "");
    rest = rest.slice(last + end.length + 1);
  }
  return kept + rest;
}
