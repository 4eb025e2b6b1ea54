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

/** The installed Chromium, or a browser built on it: `VQ_TAVREL_CHROMIUM`, else the first found. */
export function findChromium(environment = process.env): string | null {
  if (environment.VQ_TAVREL_CHROMIUM) return environment.VQ_TAVREL_CHROMIUM;
  const folders = (environment.PATH ?? "").split(delimiter);
  const candidates = names.flatMap((name) => folders.map((folder) => join(folder, name)));
  return [...candidates, ...installedPrograms(environment)].find(isExecutable) ?? null;
}

/** Finds Chromium, or installs it from the system's packages where this user may do that. */
export function ensureChromium(): string {
  const found = findChromium();
  if (found) return found;
  installSystemPackage("chromium");
  const installed = findChromium();
  if (installed) return installed;
  throw new Error(
    "The journeys need Chromium. Install it (for example: sudo apt-get install chromium), or name its program in VQ_TAVREL_CHROMIUM.",
  );
}
