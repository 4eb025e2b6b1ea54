import type { Terminal } from "@xterm/xterm";

/** Operating system commands: titles, colours of the terminal itself, links, the clipboard. */
const SYSTEM_COMMANDS = [0, 1, 2, 4, 8, 10, 11, 12, 52, 104, 110, 111, 112];
const HIDE_CURSOR = 25;
const SCROLLED_OUT_LINES = 3;
/** The last character, lines, the scrolled screen, steps to a tab stop: as often as the text says. */
const REPEATING_COMMANDS = ["b", "L", "M", "S", "T", "I", "Z"];

/**
 * What a command has printed may come from anywhere. It can colour its text and move about in it, but
 * neither reach beyond the terminal nor take away what stands there already. To answer it, a terminal
 * would need an input.
 */
export function restrictTerminal(terminal: Terminal): void {
  const { parser } = terminal;
  const ignore = () => true;
  for (const command of SYSTEM_COMMANDS) parser.registerOscHandler(command, ignore);
  // More than the screen holds shows nothing new, and billions of them would stop the page.
  const isExcessive = ([count]: (number | number[])[]) =>
    Number(count) > Math.max(terminal.rows, terminal.cols);
  for (const final of REPEATING_COMMANDS) parser.registerCsiHandler({ final }, isExcessive);
  // Begins anew, without any history.
  parser.registerEscHandler({ final: "c" }, ignore);
  parser.registerCsiHandler({ final: "J" }, ([extent]) => extent === SCROLLED_OUT_LINES);
  // Modes of full-screen programs, above all a second screen that covers the first one.
  parser.registerCsiHandler({ prefix: "?", final: "h" }, ignore);
  parser.registerCsiHandler({ prefix: "?", final: "l" }, ([mode]) => mode !== HIDE_CURSOR);
}
