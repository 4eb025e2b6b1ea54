/*
 * Checks the reading of command lines, their writing, and that writing followed by reading gives
 * back the same words.
 */
import { expect, test } from "vitest";
import { formatAcpCommandLine, parseAcpCommandLine } from "./command-line.ts";

// Covers the edges: quotes inside a word, empty quoted words, a quote that never closes and a
// backslash at the very end.
test.each([
  ["", []],
  ["  npx\t-y\r\n acp ", ["npx", "-y", "acp"]],
  [`one'two 'three "four \\"five\\" \\n"`, ["onetwo three", 'four "five" \\n']],
  ["a\\ b '' \\'", ["a b", "", "'"]],
  ["'open  ended", ["open  ended"]],
  ["end\\", ["end\\"]],
  ["$HOME *.ts # no", ["$HOME", "*.ts", "#", "no"]],
])("%j is read as a shell would split it", (text, words) => {
  expect(parseAcpCommandLine(text)).toEqual(words);
});

test.each([
  [["npx", "-y", "@scope/agent@1.2.3", "--acp"], "npx -y @scope/agent@1.2.3 --acp"],
  [["a b", "", "*.ts", "it's"], `'a b' '' \\*.ts "it's"`],
  [["it's $HOME"], `'it'"'"'s $HOME'`],
])("%j is written for people to edit", (words, text) => {
  expect(formatAcpCommandLine(words)).toBe(text);
});

test("a command line that is only looked at stays what it was", () => {
  const characters = "ab:C \t\n'\"\\$`!&|;<>(){}[]*?#~^=,@%\u00a0é".split("");
  // A fixed start gives the same words on every run, so a failure can be repeated.
  let seed = 20_261_223;
  const random = (limit: number) => {
    // Math.imul keeps the low 32 bits and the shift makes them unsigned, so the quotient below
    // stays under 1 and the result under limit.
    seed = (Math.imul(seed, 1_103_515_245) + 12_345) >>> 0;
    return Math.floor((seed / 2 ** 32) * limit);
  };
  for (let round = 0; round < 5000; round += 1) {
    // Up to three words of up to six characters, so empty lists and empty words occur too.
    const words = Array.from({ length: random(4) }, () =>
      Array.from({ length: random(7) }, () => characters[random(characters.length)]).join(""),
    );
    expect(parseAcpCommandLine(formatAcpCommandLine(words))).toEqual(words);
  }
});
