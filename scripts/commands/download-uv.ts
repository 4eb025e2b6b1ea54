/*
 * Fetches a uv release and copies its programs into the application's `resources` folder. The
 * version comes from the environment or from the latest release on GitHub; together with the
 * platform's archive name it forms the address. Archive and unpacked files stay in the temporary
 * folder until the checksum has matched and each program has proved to be a regular file, and they
 * are removed on success and on failure alike.
 */
import { chmod, copyFile, mkdir, rm } from "node:fs/promises";
import { lstatSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { isStartedProgram } from "../node-program.ts";
import { APPLICATION_DIRECTORY } from "../stack/state-directory.ts";
import { resolveDownloadArches, resourceDirName } from "./download-arch-utils.ts";
import {
  downloadFile,
  extractArchive,
  fetchJson,
  releaseSite,
  runDownloadCommand,
  verifyChecksum,
} from "./fetch-release.ts";

const log = (text: string) => console.log(`[download-uv] ${text}`);

export function getPlatformSpec(
  arch: string = process.arch,
  platform: string = process.platform,
): { target: string; extension: string; programs: string[] } {
  const unix = { extension: "tar.gz", programs: ["uv", "uvx"] };
  switch (platform) {
    case "darwin":
      return { target: `uv-${arch === "arm64" ? "aarch64" : "x86_64"}-apple-darwin`, ...unix };
    case "linux":
      return { target: "uv-x86_64-unknown-linux-gnu", ...unix };
    case "win32":
      return {
        target: "uv-x86_64-pc-windows-msvc",
        extension: "zip",
        programs: ["uv.exe", "uvx.exe"],
      };
    default:
      throw new Error(`Unsupported platform for uv download: ${platform}`);
  }
}

async function resolveVersion(): Promise<string> {
  // `v0.10.0` becomes `0.10.0`. An empty value, or a bare `v`, leads on to the latest release.
  const wanted = process.env.UV_VERSION?.replace(/^v/, "");
  if (wanted) return wanted;
  log("Fetching latest uv version from GitHub API...");
  const { GITHUB_TOKEN, RELEASE_MIRROR } = process.env;
  // The token is meant for GitHub, so it isn't sent when a mirror answers in its place.
  const release = await fetchJson(
    `${releaseSite("https://api.github.com")}/repos/astral-sh/uv/releases/latest`,
    GITHUB_TOKEN && !RELEASE_MIRROR ? { Authorization: `Bearer ${GITHUB_TOKEN}` } : {},
  );
  // An answer of `null` or one without a tag ends up as the text "undefined", which the pattern
  // refuses. `v0.10.0` gives `0.10.0`; a tag with a slash doesn't match.
  const { tag_name: tag } = (release ?? {}) as { tag_name?: unknown };
  // It becomes part of an address, where a path would lead to another publisher.
  const version = /^v?(\d[\w.+-]*)$/.exec(String(tag))?.[1];
  if (!version) throw new Error("Could not parse uv version from GitHub API");
  return version;
}

async function downloadUv(version: string, arch: string, output: string): Promise<void> {
  const { target, extension, programs } = getPlatformSpec(arch);
  const archiveName = `${target}.${extension}`;
  const address = `${releaseSite("https://github.com")}/astral-sh/uv/releases/download/${version}/${archiveName}`;
  const now = Date.now();
  const archive = join(tmpdir(), `uv-download-${arch}-${now}.${extension}`);
  const extracted = join(tmpdir(), `uv-extract-${arch}-${now}`);
  log(`Downloading uv v${version} for ${process.platform}/${arch}`);
  // This folder is not emptied, as it may hold other programs.
  await mkdir(output, { recursive: true });
  // Without `recursive` this fails if the folder exists, so unpacking starts in an empty one.
  await mkdir(extracted);
  try {
    log(`URL: ${address}`);
    await downloadFile(address, archive);
    await verifyChecksum(archive, archiveName, `${address}.sha256`);
    log(`Extracting to ${output}...`);
    // The zip has its programs at the top, the tar.gz has them in one folder that must be dropped
    // for the paths below to fit.
    await extractArchive(archive, extracted, { dropTopDirectory: extension !== "zip" });
    for (const program of programs) {
      // A missing entry gives `undefined` here instead of an exception, so a missing program and
      // one that is no regular file end with the same message.
      const source = join(extracted, program);
      // A link would bring a file of this machine into the application.
      if (!lstatSync(source, { throwIfNoEntry: false })?.isFile()) {
        throw new Error(`Expected binary not found after extraction: ${source}`);
      }
      const destination = join(output, program);
      await copyFile(source, destination);
      if (process.platform !== "win32") await chmod(destination, 0o755);
      log(`✓ ${destination}`);
    }
  } finally {
    for (const path of [archive, extracted]) {
      await rm(path, { recursive: true, force: true }).catch(() => {});
    }
  }
}

if (isStartedProgram(import.meta.filename)) {
  await runDownloadCommand("download-uv", async () => {
    // Resolved once before the loop, so that both architectures of a universal build get the same
    // release.
    const version = await resolveVersion();
    const arches = resolveDownloadArches();
    const several = arches.length > 1;
    if (several) {
      log(`macOS universal build: downloading per-arch uv runtimes for ${arches.join(", ")}`);
    }
    for (const arch of arches) {
      const name = resourceDirName("bin", arch, several);
      await downloadUv(version, arch, join(APPLICATION_DIRECTORY, "resources", name));
    }
    log("Done. Binaries are ready for bundling.");
  });
}
