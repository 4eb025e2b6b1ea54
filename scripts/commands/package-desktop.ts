import { spawnSync } from "node:child_process";
import { cpSync, existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import type { Configuration } from "electron-builder";
import ts from "typescript";
import { isStartedProgram } from "../node-program.ts";
import { APPLICATION_DIRECTORY } from "../stack/state-directory.ts";
import { resolveDownloadArches, resourceDirName } from "./download-arch-utils.ts";
import { resolvePackageVersion } from "./resolve-package-version.ts";
import { runCommand } from "./run-command.ts";

/** The page is built already, and brings its own packages: these are what the stack itself loads. */
const STACK_PACKAGES = ["@velquin/extensions", "mrmime", "undici", "ws"];
const FOLDERS = ["build", "config", "desktop", "scripts", "tools"];

const installed = createRequire(import.meta.url);

/** Developers' commands, tests and their helpers, and what only the packager reads. */
function isForDevelopers(path: string): boolean {
  return /[\\/]scripts[\\/]commands$|(\.test|-for-test)\.ts$|[\\/]icon\.(icns|svg)$/.test(path);
}

/**
 * Electron may be unable to read TypeScript, and the loader that helps it in a checkout has a program
 * for each processor. So the types go, while the files keep their names, by which they find each other.
 */
function removeTypes(path: string): void {
  const { outputText } = ts.transpileModule(readFileSync(path, "utf8"), {
    compilerOptions: {
      module: ts.ModuleKind.ESNext,
      target: ts.ScriptTarget.ES2023,
      verbatimModuleSyntax: true,
    },
  });
  writeFileSync(path, outputText);
}

/** Lays out the folder that the packaged application runs from. */
export function stageApplication(application: string, folders = FOLDERS): void {
  rmSync(application, { recursive: true, force: true });
  const typescript: string[] = [];
  for (const folder of folders) {
    cpSync(join(APPLICATION_DIRECTORY, folder), join(application, folder), {
      recursive: true,
      filter(source, destination) {
        if (isForDevelopers(source)) return false;
        if (source.endsWith(".ts")) typescript.push(destination);
        return true;
      },
    });
  }
  typescript.forEach(removeTypes);

  const dependencies: Record<string, string> = {};
  for (const name of STACK_PACKAGES) {
    const source = dirname(installed.resolve(`${name}/package.json`));
    cpSync(source, join(application, "node_modules", name), { recursive: true });
    dependencies[name] = resolvePackageVersion(name, join(source, "package.json"));
  }
  const read = (path: string) =>
    JSON.parse(readFileSync(join(APPLICATION_DIRECTORY, path), "utf8"));
  const { version, description } = read("package.json");
  const manifest = { ...read("desktop/package.json"), version, description, dependencies };
  manifest.main = "desktop/start-packaged.js";
  writeFileSync(join(application, "package.json"), JSON.stringify(manifest, null, 2));
}

function makeConfiguration(application: string, arches: string[]): Configuration {
  const several = arches.length > 1;
  const runtimes = ["bin", "node"].flatMap((base) =>
    arches.map((arch) => resourceDirName(base, arch, several)),
  );
  return {
    appId: "com.velquin.agent-tavrel",
    directories: {
      app: application,
      buildResources: join(APPLICATION_DIRECTORY, "desktop", "build-resources"),
      output: join(APPLICATION_DIRECTORY, "dist"),
    },
    electronVersion: resolvePackageVersion("electron", installed.resolve("electron/package.json")),
    // Other programs run its scripts and read its files, which an archive would hide from them.
    asar: false,
    npmRebuild: false,
    extraResources: runtimes.flatMap((name) => {
      const from = join(APPLICATION_DIRECTORY, "resources", name);
      // The packager leaves out a folder of modules at the top, where Windows has the package manager.
      const modules = existsSync(join(from, "node_modules")) ? ["node_modules"] : [];
      return ["", ...modules].map((path) => ({ from: join(from, path), to: join(name, path) }));
    }),
    mac: {
      category: "public.app-category.developer-tools",
      // Each of these runs on one processor only, in the universal application too.
      x64ArchFiles: "Contents/Resources/{bin,node}-{arm64,x64}/**",
    },
  };
}

if (isStartedProgram(import.meta.filename)) {
  await runCommand("package-desktop", () => {
    const arches = resolveDownloadArches();
    const staging = join(APPLICATION_DIRECTORY, ".tmp", "desktop-package");
    const application = join(staging, "application");
    stageApplication(application);
    const configuration = join(staging, "electron-builder.json");
    writeFileSync(configuration, JSON.stringify(makeConfiguration(application, arches), null, 2));
    const packager = join(dirname(installed.resolve("electron-builder/package.json")), "cli.js");
    const universal = arches.length > 1 ? ["--mac", "--universal"] : [];
    const words = ["--config", configuration, "--publish", "never", ...universal];
    const { status, error } = spawnSync(
      process.execPath,
      [packager, ...words, ...process.argv.slice(2)],
      { cwd: APPLICATION_DIRECTORY, stdio: "inherit" },
    );
    if (error) throw error;
    process.exitCode = status ?? 1;
  });
}
