import { accessSync, constants } from "node:fs";
import { homedir } from "node:os";
import { delimiter, join } from "node:path";
import { installSystemPackage } from "./install-system-package.ts";

const names = [
  "chromium",
  "chromium-browser",
  "google-chrome",
  "google-chrome-stable",
  "microsoft-edge",
];

const WINDOWLESS = "chromium-headless-shell";

/** Where the installers of macOS and Windows put them, outside of the search path. */
function installedPrograms(environment: NodeJS.ProcessEnv): string[] {
  if (process.platform === "darwin") {
    return ["Chromium", "Google Chrome", "Microsoft Edge"].flatMap((name) =>
      ["/", homedir()].map((base) => join(base, `Applications/${name}.app/Contents/MacOS/${name}`)),
    );
  }
  if (process.platform !== "win32") return [];
  const { LOCALAPPDATA, ProgramFiles, "ProgramFiles(x86)": ProgramFilesX86 } = environment;
  const folders = [LOCALAPPDATA, ProgramFiles, ProgramFilesX86].filter((folder) => folder != null);
  return ["Chromium/Application/chrome", "Google/Chrome/Application/chrome"]
    .concat("Microsoft/Edge/Application/msedge")
    .flatMap((program) => folders.map((folder) => join(folder, `${program}.exe`)));
}

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

function findInPath(programs: string[], environment: NodeJS.ProcessEnv): string | undefined {
  const folders = (environment.PATH ?? "").split(delimiter);
  return programs.flatMap((name) => folders.map((folder) => join(folder, name))).find(isExecutable);
}

/** The installed Chromium, or a browser built on it: `VQ_TAVREL_CHROMIUM`, else the first found. */
export function findChromium(environment = process.env): string | null {
  return (
    environment.VQ_TAVREL_CHROMIUM ||
    findInPath(names, environment) ||
    installedPrograms(environment).find(isExecutable) ||
    null
  );
}

/** Chromium without a window shows a page in a third of the processor's time, if it is installed. */
export function findWindowlessChromium(environment = process.env): string | null {
  return (
    environment.VQ_TAVREL_CHROMIUM ||
    findInPath([WINDOWLESS], environment) ||
    findChromium(environment)
  );
}

/** Finds Chromium, or installs it from the system's packages where this user may do that. */
export function ensureChromium(): string {
  const found = findChromium();
  if (found) return found;
  installSystemPackage("chromium");
  installSystemPackage(WINDOWLESS);
  const installed = findChromium();
  if (installed) return installed;
  throw new Error(
    "The journeys need Chromium. Install it (for example: sudo apt-get install chromium), or name its program in VQ_TAVREL_CHROMIUM.",
  );
}
