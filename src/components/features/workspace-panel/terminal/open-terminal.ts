import { FitAddon } from "@xterm/addon-fit";
import { Terminal } from "@xterm/xterm";
import type { ColorThemeKey } from "#/themes/color-theme/color-themes.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { countSameItems } from "#/utils/data/growing-list.ts";
import { restrictTerminal } from "./restrict-terminal.ts";
import { listTerminalTexts } from "./terminal-entries.ts";
import { buildTerminalTheme } from "./terminal-theme.ts";
import "@xterm/xterm/css/xterm.css";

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
    scrollback: SCROLLBACK_LINES,
    scrollSensitivity: 1,
    fastScrollSensitivity: 5,
    disableStdin: true,
    allowTransparency: true,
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

/** The colour of text in the container, as the page's style sheets have it now. */
function measureForeground(container: HTMLElement): string {
  const probe = document.createElement("span");
  probe.hidden = true;
  probe.style.color = "var(--vq-surface-foreground)";
  container.append(probe);
  const { color } = getComputedStyle(probe);
  probe.remove();
  return color && color !== "rgba(0, 0, 0, 0)" ? color : getComputedStyle(container).color;
}

/** The keys that move through the text. All others are left to the page. */
function scrollByKey(terminal: Terminal, { type, key }: KeyboardEvent): void {
  if (type !== "keydown") return;
  if (key === "ArrowUp") terminal.scrollLines(-1);
  else if (key === "ArrowDown") terminal.scrollLines(1);
  else if (key === "PageUp") terminal.scrollPages(-1);
  else if (key === "PageDown") terminal.scrollPages(1);
  else if (key === "Home") terminal.scrollToTop();
  else if (key === "End") terminal.scrollToBottom();
}

/** A terminal that only shows, and fills the container. */
export function openTerminal(container: HTMLElement, label: string) {
  const terminal = createTerminal();
  const fitAddon = new FitAddon();
  terminal.loadAddon(fitAddon);
  terminal.attachCustomKeyEventHandler((event) => {
    scrollByKey(terminal, event);
    return false;
  });
  terminal.open(container);
  terminal.textarea?.setAttribute("aria-label", label);
  fitAddon.fit();

  let frame = 0;
  const observer = new ResizeObserver(() => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => {
      if (container.clientWidth > 0 && container.clientHeight > 0) fitAddon.fit();
    });
  });
  observer.observe(container);

  return {
    showEvents: createReplay(terminal),
    setColorTheme(key: ColorThemeKey): void {
      terminal.options.theme = buildTerminalTheme(key, measureForeground(container));
    },
    close(): void {
      observer.disconnect();
      cancelAnimationFrame(frame);
      terminal.dispose();
    },
  };
}
