const SEPARATORS = new Set([" ", "\t", "\n", "\r"]);

/** What a shell would take for more than a letter. */
const NEEDS_QUOTES = /[\s"'\\$`&|;<>(){}*?#![\]~]/;

/** The words of a command line as a shell would read them, with nothing expanded. */
export function parseAcpCommandLine(text: string): string[] {
  const words: string[] = [];
  let word: string | null = null;
  let quote = "";
  for (let at = 0; at < text.length; at += 1) {
    const character = text.charAt(at);
    const next = text.charAt(at + 1);
    if (quote) {
      if (character === quote) quote = "";
      else if (quote === '"' && character === "\\" && (next === '"' || next === "\\")) {
        word += next;
        at += 1;
      } else word += character;
    } else if (SEPARATORS.has(character)) {
      if (word !== null) words.push(word);
      word = null;
    } else if (character === "'" || character === '"') {
      word ??= "";
      quote = character;
    } else if (character === "\\" && next) {
      word = (word ?? "") + next;
      at += 1;
    } else word = (word ?? "") + character;
  }
  return word === null ? words : [...words, word];
}

function formatWord(word: string): string {
  if (word === "") return "''";
  if (!NEEDS_QUOTES.test(word)) return word;
  if (word.includes("'")) {
    // Between double quotes, a shell would still expand these.
    return /[!$`]/.test(word)
      ? `'${word.replaceAll("'", `'"'"'`)}'`
      : `"${word.replaceAll(/["\\]/g, String.raw`\$&`)}"`;
  }
  if (/["\s\\]/.test(word)) return `'${word}'`;
  return word.replaceAll(/([A-Za-z]:)?([#!$&()*,:;<=>?@[\]^`{|}~])/g, String.raw`$1\$2`);
}

/** One line that `parseAcpCommandLine` reads as the same words, and a shell too. */
export function formatAcpCommandLine(words: readonly string[]): string {
  return words.map(formatWord).join(" ");
}

/** Settings hold the words, profiles one line. */
export function readAcpCommand(command: unknown): string[] {
  if (typeof command === "string") return parseAcpCommandLine(command);
  return Array.isArray(command) ? command.filter((word) => typeof word === "string") : [];
}
