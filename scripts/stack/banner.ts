/*
 * Shows on the console, in a coloured frame, where the started stack can be reached, and writes
 * the same facts to the file log. `printBanner` chooses the title and addresses from the config,
 * and `drawBanner` does the layout.
 */
import { fileLog, stripAnsi } from "../logger.ts";
import type { LauncherConfig } from "./launcher-config.ts";
import { c } from "./launcher-log.ts";

const WIDTH = 62;

function row(text: string): string {
  // Colour codes take no room on the screen, so they are not counted: 40 visible characters get 22
  // spaces. A text wider than the frame gets none, as `repeat` throws on a negative count.
  const padding = " ".repeat(Math.max(0, WIDTH - stripAnsi(text).length));
  return `${c.bold}${c.green}║${c.reset}${text}${padding}${c.bold}${c.green}║${c.reset}`;
}

function border(left: string, right: string): string {
  return `${c.bold}${c.green}${left}${"═".repeat(WIDTH)}${right}${c.reset}`;
}

/** The frame that tells where to go, with what else is worth knowing below it. */
export function drawBanner(
  title: string,
  addresses: [label: string, address: string][],
  notes: string[],
): string {
  return [
    "",
    border("╔", "╗"),
    row(`  ${c.bold}${title}${c.reset}`),
    border("╠", "╣"),
    row(""),
    ...addresses.map(([label, url]) => row(`  ${label.padEnd(14)}${c.cyan}${url}${c.reset}`)),
    row(""),
    border("╚", "╝"),
    "",
    ...[...notes, "Press Ctrl+C to stop"].map((note) => `${c.dim}${note}${c.reset}`),
    "",
  ].join("\n");
}

export function printBanner(config: LauncherConfig): void {
  // `frontendOnly` is asked first and wins if both are set.
  const kind = config.frontendOnly ? "Frontend" : config.backendOnly ? "Backend" : "+ Automation";
  const title = `Agent Tavrel ${kind} Stack`;
  const address = `http://localhost:${config.ingressPort}/`;
  const addresses: [label: string, address: string][] = [["Ingress:", address]];
  if (config.launchFrontend) addresses.push(["Main UI:", address]);
  if (config.launchAutomation) addresses.push(["API Docs:", `${address}api/automation/docs`]);

  console.log(drawBanner(title, addresses, [`State directory: ${config.stateDir}`]));
  // The log gets neither frame nor colours. Its labels are padded to 17, one more than the length
  // of "State directory:".
  fileLog(
    "info",
    [
      `${title} — started`,
      ...addresses.map(([label, url]) => `  ${label.padEnd(17)}${url}`),
      `  ${"State directory:".padEnd(17)}${config.stateDir}`,
    ].join("\n"),
  );
}
