/*
 * Fetches a Node release for the requested architectures and unpacks it under the application's
 * `resources` folder. Platform and architecture give the archive's name; the archive goes to the
 * temporary folder, and only a matching checksum lets it be unpacked into a newly emptied folder.
 * The layout check, the pruning and the search for dangling links then run in this order, because
 * pruning can itself take away the target of a link. Work starts only when the module is the
 * started program, so the tests can import the naming function without a download.
 */
import { existsSync } from "node:fs";
import { chmod, mkdir, readdir, readlink, rm, stat } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { isStartedProgram } from "../node-program.ts";
import { APPLICATION_DIRECTORY } from "../stack/state-directory.ts";
import { resolveDownloadArches, resourceDirName } from "./download-arch-utils.ts";
import {
  downloadFile,
  extractArchive,
  releaseSite,
  runDownloadCommand,
  verifyChecksum,
} from "./fetch-release.ts";

const NODE_BUNDLE_VERSION = "24.22.1";

/**
 * On Windows the programs and `node_modules` lie at the top of the distribution, elsewhere under
 * `bin` and `lib`. The lists below are relative to the unpacked folder and must follow that
 * difference.
 */
const isWindows = process.platform === "win32";
const modules = isWindows ? "node_modules" : join("lib", "node_modules");
const launchers = isWindows
  ? ["node.exe", "npm.cmd", "npx.cmd"]
  : ["node", "npm", "npx"].map((name) => join("bin", name));

/** Documentation, headers for native modules, and Corepack with all that points into it. */
const unusedFiles = [
  "CHANGELOG.md",
  "README.md",
  join(modules, "corepack"),
  ...(isWindows ? ["corepack", "corepack.cmd"] : ["include", "share", join("bin", "corepack")]),
];

const log = (text: string) => console.log(`[download-node] ${text}`);

/**
 * An architecture other than arm64 falls back to x64: version 1.2.3 for linux and ia32 gives the
 * name `node-v1.2.3-linux-x64` with the extension `tar.gz`. The name comes without its extension.
 */
export function getPlatformSpec(
  version: string,
  platform: string = process.platform,
  arch: string = process.arch,
): { name: string; extension: string } {
  const system = { darwin: "darwin", linux: "linux", win32: "win" }[platform];
  if (!system) throw new Error(`Unsupported platform for Node download: ${platform}/${arch}`);
  return {
    name: `node-v${version}-${system}-${arch === "arm64" ? "arm64" : "x64"}`,
    extension: system === "win" ? "zip" : "tar.gz",
  };
}

async function verifyLayout(directory: string): Promise<void> {
  for (const launcher of launchers) {
    const path = join(directory, launcher);
    // `existsSync` follows links, so a `bin/npm` whose target is gone counts as missing, too.
    if (!existsSync(path)) {
      throw new Error(
        `Expected ${launcher} in extracted Node distribution but it is missing at ${path}. Did the tarball layout change?`,
      );
    }
    if (!isWindows) await chmod(path, 0o755).catch(() => {});
  }
  // On Windows the launchers are plain scripts that can be there without npm itself, so its entry
  // script is checked separately.
  const packageManager = join(directory, modules, "npm", "bin", "npm-cli.js");
  if (!existsSync(packageManager)) {
    throw new Error(`The packaged runtime lacks npm's entry script: ${packageManager}`);
  }
}

async function pruneUnusedFiles(directory: string): Promise<void> {
  for (const name of unusedFiles) {
    // Removes a link itself, even one whose target is gone already.
    await rm(join(directory, name), { recursive: true, force: true }).catch(() => {});
  }
}

/** The packager resolves every link that it copies, and its own error tells less. */
async function failOnDanglingSymlinks(directory: string): Promise<void> {
  const dangling: string[] = [];
  const search = async (folder: string): Promise<void> => {
    // A folder that can't be read counts as empty. Entries are judged without following links, so
    // a link to a folder is not entered and a circle of links can't trap the search.
    for (const entry of await readdir(folder, { withFileTypes: true }).catch(() => [])) {
      const path = join(folder, entry.name);
      if (entry.isDirectory()) await search(path);
      if (!entry.isSymbolicLink()) continue;
      // `stat` follows the link, so its failure means that the target can't be reached.
      if (await stat(path).catch(() => null)) continue;
      dangling.push(`${path} → ${await readlink(path).catch(() => "<unreadable>")}`);
    }
  };
  await search(directory);
  if (dangling.length === 0) return;
  console.error(
    "[download-node] Dangling links remain after pruning and would make the desktop packager fail later. Add each link (or its target) to the prune list of this command:",
  );
  for (const link of dangling) console.error(`  • ${link}`);
  throw new Error(`${dangling.length} dangling symlink(s) in ${directory}`);
}

/**
 * The sum only serves the log. A link to a file counts with the size of its target, a link to a
 * folder and an unreadable entry count as 0.
 */
async function dirSizeBytes(directory: string): Promise<number> {
  let size = 0;
  for (const entry of await readdir(directory, { withFileTypes: true }).catch(() => [])) {
    const path = join(directory, entry.name);
    if (entry.isDirectory()) size += await dirSizeBytes(path);
    else
      size += await stat(path).then(
        (file) => (file.isDirectory() ? 0 : file.size),
        () => 0,
      );
  }
  return size;
}

async function downloadNode(version: string, arch: string, output: string): Promise<void> {
  const { name, extension } = getPlatformSpec(version, process.platform, arch);
  const archiveName = `${name}.${extension}`;
  const release = `${releaseSite("https://nodejs.org")}/dist/v${version}`;
  // `downloadFile` refuses a path that exists already, so the name carries the architecture and
  // the time.
  const archive = join(tmpdir(), `node-download-${arch}-${Date.now()}.${extension}`);
  try {
    log(`Downloading Node v${version} for ${process.platform}/${arch}`);
    log(`URL: ${release}/${archiveName}`);
    // Clearing the folder first keeps files of an earlier version from mixing with the new ones.
    await rm(output, { recursive: true, force: true });
    await mkdir(output, { recursive: true });
    log(`Downloading to ${archive}`);
    await downloadFile(`${release}/${archiveName}`, archive);
    await verifyChecksum(archive, archiveName, `${release}/SHASUMS256.txt`);
    log(`Extracting to ${output}`);
    await extractArchive(archive, output, { dropTopDirectory: true });
    await verifyLayout(output);
    await pruneUnusedFiles(output);
    await failOnDanglingSymlinks(output);
    const megabytes = Math.round((await dirSizeBytes(output)) / 1_048_576);
    log(`✓ Node v${version} ready at ${output} (~${megabytes} MB)`);
  } finally {
    await rm(archive, { force: true }).catch(() => {});
  }
}

if (isStartedProgram(import.meta.filename)) {
  await runDownloadCommand("download-node", async () => {
    // `v24.1.0` becomes `24.1.0`, as the address adds its own `v`. An empty variable falls back to
    // the bundled version because of `||`.
    const version = process.env.NODE_VERSION?.replace(/^v/, "") || NODE_BUNDLE_VERSION;
    const arches = resolveDownloadArches();
    // One architecture goes to `node`, two go to `node-arm64` and `node-x64`.
    const several = arches.length > 1;
    if (several) {
      log(`macOS universal build: downloading per-arch Node runtimes for ${arches.join(", ")}`);
    }
    for (const arch of arches) {
      const name = resourceDirName("node", arch, several);
      await downloadNode(version, arch, join(APPLICATION_DIRECTORY, "resources", name));
    }
  });
}
