import type { Terminal } from "@xterm/xterm";

/** Operating system commands: titles, colours of the terminal itself, links, the clipboard. */
const SYSTEM_COMMANDS = [0, 1, 2, 4, 8, 10, 11, 12, 52, 104, 110, 111, 112];
const HIDE_CURSOR = 25;
const SCROLLED_OUT_LINES = 3;

/**
 * What a command has printed may come from anywhere. It can colour its text and move about in it, but
 * neither reach beyond the terminal nor take away what stands there already. To answer it, a terminal
 * would need an input.
 */
export function restrictTerminal({ parser }: Pick<Terminal, "parser">): void {
  const ignore = () => true;
  for (const command of SYSTEM_COMMANDS) parser.registerOscHandler(command, ignore);
  // Begins anew, without any history.
  parser.registerEscHandler({ final: "c" }, ignore);
  parser.registerCsiHandler({ final: "J" }, ([extent]) => extent === SCROLLED_OUT_LINES);
  // Modes of full-screen programs, above all a second screen that covers the first one.
  parser.registerCsiHandler({ prefix: "?", final: "h" }, ignore);
  parser.registerCsiHandler({ prefix: "?", final: "l" }, ([mode]) => mode !== HIDE_CURSOR);
}
