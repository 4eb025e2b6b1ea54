import { Terminal } from "@xterm/xterm";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { countSameItems } from "#/utils/data/growing-list.ts";
import { restrictTerminal } from "./restrict-terminal.ts";
import { listTerminalTexts } from "./terminal-texts.ts";

const SCROLLBACK_LINES = 10_000;
/** More than that many lines of any usual width hold. */
const MAX_TEXT_LENGTH = 5_000_000;
/** A part is read in one go, which must not be noticed; between two the page can do other things. */
const PART_LENGTH = 50_000;

/** Ends whatever the text before has left open: a colour, a region, half a command. */
const FRESH_START = "\u001B[!p\u001B[?25l";

export function createTerminal(): Terminal {
  const terminal = new Terminal({
    fontFamily: "Menlo, Monaco, 'Courier New', monospace",
    fontSize: 14,
    // The rows clip what hangs out of them: with some fonts, DejaVu Sans Mono among them, underscores.
    lineHeight: 1.1,
    scrollback: SCROLLBACK_LINES,
    scrollSensitivity: 1,
    fastScrollSensitivity: 5,
    disableStdin: true,
    allowTransparency: true,
    minimumContrastRatio: 4.5,
    convertEol: true,
    // Else a command that clears the screen would take away what others have printed.
    scrollOnEraseInDisplay: true,
  });
  restrictTerminal(terminal);
  return terminal;
}

/** Returns the function that shows a list of events, of which it writes only those that are new. */
export function createReplay(terminal: Terminal) {
  let written: readonly ConversationEvent[] = [];
  return (events: readonly ConversationEvent[]): void => {
    let start = countSameItems(written, events);
    if (start < written.length) {
      start = 0;
      // In its turn, after what still waits to be read.
      terminal.write("", () => terminal.reset());
    }
    written = events;
    const limits = { maxLines: SCROLLBACK_LINES + terminal.rows, maxLength: MAX_TEXT_LENGTH };
    for (const text of listTerminalTexts(events.slice(start), limits)) {
      terminal.write(FRESH_START);
      for (let part = 0; part < text.length; part += PART_LENGTH) {
        terminal.write(text.slice(part, part + PART_LENGTH));
      }
    }
  };
}
