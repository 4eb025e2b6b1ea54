import { execFileSync } from "node:child_process";
import { existsSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import { isStartedProgram } from "../node-program.ts";
import { messageOf } from "../stack/errors.ts";
import { APPLICATION_DIRECTORY } from "../stack/state-directory.ts";

/**
 * Gives Electron's own application bundle the product's name, since macOS shows that name while the
 * application runs from its sources. It never keeps the application from starting.
 */

/** The name that macOS reports, and the one that it falls back to. */
const NAME_KEYS = ["CFBundleDisplayName", "CFBundleName"];

const warn = (text: string) => console.warn(`[brand-dev-desktop] ${text}`);

export function readPlistString(plistPath: string, key: string): string | null {
  try {
    return execFileSync("plutil", ["-extract", key, "raw", "-o", "-", plistPath], {
      encoding: "utf8",
      stdio: ["ignore", "pipe", "ignore"],
    }).replace(/\n$/, "");
  } catch {
    return null;
  }
}

export function writePlistString(plistPath: string, key: string, value: string): void {
  execFileSync("plutil", ["-replace", key, "-string", value, plistPath], { stdio: "pipe" });
}

/** Renames the bundle and points the shell package to it; null when it has to be left alone. */
export function ensureBundleName(
  packageDirectory: string,
  productName: string,
): { bundle: string; wasRenamed: boolean } | null {
  const pointer = join(packageDirectory, "path.txt");
  if (!existsSync(pointer)) {
    warn(`No ${pointer} — leaving the dev bundle alone.`);
    return null;
  }
  const entry = readFileSync(pointer, "utf8").trim();
  const [currentName = "", ...inside] = entry.split("/");
  if (!currentName.endsWith(".app")) {
    warn(`Unexpected path.txt entry "${entry}" — leaving the bundle alone.`);
    return null;
  }
  const dist = join(packageDirectory, "dist");
  const desiredName = `${productName}.app`;
  const current = join(dist, currentName);
  const bundle = join(dist, desiredName);
  if (currentName === desiredName && existsSync(bundle)) return { bundle, wasRenamed: false };

  let wasRenamed = false;
  if (existsSync(current)) {
    if (existsSync(bundle)) {
      warn(`Both ${currentName} and ${desiredName} exist — using the latter.`);
    } else {
      renameSync(current, bundle);
      wasRenamed = true;
    }
  } else if (!existsSync(bundle)) {
    warn(`No shell bundle under ${dist} — leaving the dev bundle alone.`);
    return null;
  }
  try {
    writeFileSync(pointer, [desiredName, ...inside].join("/"));
  } catch (error) {
    // A pointer to a missing bundle makes the shell package download the whole shell again.
    if (existsSync(bundle) && !existsSync(current)) {
      try {
        renameSync(bundle, current);
      } catch {
        warn(`Could not roll back the bundle rename in ${dist}.`);
      }
    }
    warn(`Could not update ${pointer}: ${messageOf(error)}`);
    return null;
  }
  return { bundle, wasRenamed };
}

function readProductName(): string | null {
  const manifest = join(APPLICATION_DIRECTORY, "desktop", "package.json");
  let name: unknown;
  try {
    name = JSON.parse(readFileSync(manifest, "utf8")).productName;
  } catch (error) {
    warn(`Could not read ${manifest}: ${messageOf(error)}`);
    return null;
  }
  if (typeof name !== "string" || name === "") {
    warn(`No productName in ${manifest} — leaving the dev bundle alone.`);
    return null;
  }
  if (name.includes("/")) {
    warn(`productName "${name}" cannot be used as a bundle name.`);
    return null;
  }
  return name;
}

function findShellPackage(): string | null {
  try {
    return dirname(createRequire(import.meta.url).resolve("electron/package.json"));
  } catch (error) {
    warn(`Could not resolve the Electron package: ${messageOf(error)}`);
    return null;
  }
}

export function brandBundle(packageDirectory: string, productName: string): void {
  let named: ReturnType<typeof ensureBundleName>;
  try {
    named = ensureBundleName(packageDirectory, productName);
  } catch (error) {
    warn(`Could not rename the dev bundle: ${messageOf(error)}`);
    return;
  }
  if (!named) return;
  const plist = join(named.bundle, "Contents", "Info.plist");
  if (!existsSync(plist)) {
    warn(`No Info.plist at ${plist} — leaving the plist alone.`);
    return;
  }
  const stale = NAME_KEYS.filter((key) => readPlistString(plist, key) !== productName);
  try {
    for (const key of stale) writePlistString(plist, key, productName);
  } catch (error) {
    warn(`Could not patch ${plist}: ${messageOf(error)}`);
    return;
  }
  if (named.wasRenamed || stale.length > 0) {
    console.log(`[brand-dev-desktop] The development bundle now identifies as "${productName}".`);
  }
}

if (isStartedProgram(import.meta.filename) && process.platform === "darwin") {
  const productName = readProductName();
  const packageDirectory = productName && findShellPackage();
  if (packageDirectory) brandBundle(packageDirectory, productName);
}
