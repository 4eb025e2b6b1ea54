/*
 * Opens a read-only terminal in a container and returns the means to show events, set its colours
 * and close it. It follows the size of the container by itself until close is called, which the
 * caller has to do.
 */
import { FitAddon } from "@xterm/addon-fit";
import type { Terminal } from "@xterm/xterm";
import type { ColorThemeKey } from "#/themes/color-theme/color-themes.ts";
import { createReplay, createTerminal } from "./terminal-replay.ts";
import { buildTerminalTheme } from "./terminal-theme.ts";
import "@xterm/xterm/css/xterm.css";

/** The colour of text in the container, as the page's style sheets have it now. */
function measureForeground(container: HTMLElement): string {
  // The computed colour of an element has the variable resolved. The probe has to sit inside the
  // container to inherit the value that holds there.
  const probe = document.createElement("span");
  probe.hidden = true;
  probe.style.color = "var(--vq-surface-foreground)";
  container.append(probe);
  const { color } = getComputedStyle(probe);
  probe.remove();
  return color && color !== "rgba(0, 0, 0, 0)" ? color : getComputedStyle(container).color;
}

/** The colour that shows through the container. */
function measureSurface(container: HTMLElement): string {
  // Translucent backgrounds compute to `rgba(` and are passed over: a container with rgba(0, 0, 0,
  // 0) in a parent with rgb(20, 20, 20) gives the parent's colour.
  for (let element: Element | null = container; element; element = element.parentElement) {
    const { backgroundColor } = getComputedStyle(element);
    if (backgroundColor.startsWith("rgb(")) return backgroundColor;
  }
  return "rgb(0, 0, 0)";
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
  // Returning false keeps xterm from handling the key itself, so Tab, for one, still moves the
  // focus on.
  terminal.attachCustomKeyEventHandler((event) => {
    scrollByKey(terminal, event);
    return false;
  });
  // The textarea exists only once the terminal is open, and fit needs its measurements, so both
  // come after this.
  terminal.open(container);
  terminal.textarea?.setAttribute("aria-label", label);
  fitAddon.fit();

  let frame = 0;
  const observer = new ResizeObserver(() => {
    // Several changes of size within a frame lead to one fit.
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => {
      // A hidden container measures 0, and fitting to that would rewrap the text to a tiny width.
      if (container.clientWidth > 0 && container.clientHeight > 0) fitAddon.fit();
    });
  });
  observer.observe(container);

  return {
    showEvents: createReplay(terminal),
    setColorTheme(key: ColorThemeKey): void {
      terminal.options.theme = buildTerminalTheme(key, {
        foreground: measureForeground(container),
        surface: measureSurface(container),
      });
    },
    close(): void {
      // Both the observer and a waiting frame are stopped before dispose, else a late fit would
      // reach a terminal that is gone.
      observer.disconnect();
      cancelAnimationFrame(frame);
      terminal.dispose();
    },
  };
}
