/**
 * Turns a message into a list of instructions, in the order of its lines. `readInstructions`
 * splits each line into a word and the rest and leaves most words to `readInstruction`; it handles
 * `write` itself, since that one also uses up the lines below. Words that stand for a tool become
 * a `call` whose input is JSON text, and a message without a fitting line gives an empty list.
 */
export type Instruction =
  | { do: "call"; tool: string; input: string }
  | { do: "say"; text: string }
  | { do: "fail"; reason: string }
  | { do: "play"; script: string };

/**
 * The word must stand in lower case at the very start of the line, with something after the colon:
 * "run: ls" gives "run" and "ls", while "Run: ls" and a bare "run:" are ignored.
 */
const INSTRUCTION = /^(run|write|open|ask|call|say slowly|fail|play): *(.+)$/;

/** Reads what the rehearsal model is told to do: one instruction a line, other lines are ignored. */
export function readInstructions(message: string): Instruction[] {
  const lines = message.split(/\r?\n/);
  const instructions: Instruction[] = [];
  for (let line = 0; line < lines.length; line += 1) {
    const [, word, rest = ""] = INSTRUCTION.exec(lines[line] ?? "") ?? [];
    if (!word) continue;
    if (word === "write") {
      // After "write: a.txt", the lines "one", "run: ls", "end" give a file with the first two as
      // its text; "run: ls" is not obeyed. Without a line that is exactly "end", the file takes
      // all that is left.
      const end = lines.indexOf("end", line + 1);
      const text = lines.slice(line + 1, end === -1 ? undefined : end).join("\n");
      instructions.push(call("file_editor", { command: "create", path: rest, file_text: text }));
      // Points at the "end" line itself, as the loop's own increment then steps past it.
      line = end === -1 ? lines.length : end;
      continue;
    }
    instructions.push(readInstruction(word, rest));
  }
  return instructions;
}

function readInstruction(word: string, rest: string): Instruction {
  switch (word) {
    case "run":
      return call("terminal", { command: rest });
    case "open":
      return call("browser_navigate", { url: rest });
    case "ask": {
      // "Which? | Blue | Red" gives the question "Which?" and two options; without a bar the
      // options are empty.
      const [question, ...options] = rest.split("|").map((part) => part.trim());
      return call("ask_user", { question, options: options.map((label) => ({ label })) });
    }
    case "call": {
      // Only the first space parts tool from input; joining restores the others. The input goes on
      // as typed, neither parsed nor given a risk.
      const [tool = "", ...input] = rest.split(" ");
      return { do: "call", tool, input: input.join(" ") };
    }
    case "fail":
      return { do: "fail", reason: rest };
    case "play":
      return { do: "play", script: rest.trim() };
    default:
      return { do: "say", text: rest };
  }
}

/** Like any model it may be wrong about the risk. */
function call(tool: string, input: Record<string, unknown>): Instruction {
  return { do: "call", tool, input: JSON.stringify({ ...input, security_risk: "LOW" }) };
}
