/*
 * Starts the download commands as processes of their own in a prepared checkout and lets them
 * fetch from a local release site. `prepareSite` packs small archives with the layout of the real
 * ones and publishes them with matching checksums. A test then replaces single answers in the
 * shared map, runs a command and looks at its exit status, its output, the `resources` folder and
 * what is left in the temporary folder. The last two tests need no site and call the naming
 * functions directly.
 */
import { execFile, execFileSync } from "node:child_process";
import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import { mkdir, readdir, rm, stat, symlink, writeFile } from "node:fs/promises";
import type { ServerResponse } from "node:http";
import { dirname, join } from "node:path";
import { promisify } from "node:util";
import { expect, test, vi } from "vitest";
import { prepareCheckout } from "./checkout-for-test.ts";
import { resolveDownloadArches, resourceDirName } from "./download-arch-utils.ts";
import { getPlatformSpec as getNodeSpec } from "./download-node.ts";
import { getPlatformSpec as getUvSpec } from "./download-uv.ts";
import { startReleaseSite } from "./release-site-for-test.ts";

/**
 * The Node command asks for its built-in version here, so this number has to change together with
 * `NODE_BUNDLE_VERSION`.
 */
const NODE_RELEASE = "/dist/v24.22.1";
/**
 * The names come from the same functions that the commands use, and so fit the machine on which
 * the tests run.
 */
const nodeArchive = `${getNodeSpec("24.22.1").name}.tar.gz`;
const uvArchive = `${getUvSpec().target}.tar.gz`;
const uvPath = `/astral-sh/uv/releases/download/0.10.0/${uvArchive}`;

/**
 * One line as `sha256sum` prints it: the sum, two spaces, the name. `verifyChecksum` reads this
 * form.
 */
const sumOf = (archive: Buffer, name: string) =>
  `${createHash("sha256").update(archive).digest("hex")}  ${name}\n`;

/** An archive with one top folder; what stands behind an arrow is a link's target. */
async function pack(folder: string, name: string, files: string[]): Promise<Buffer> {
  const top = name.replace(".tar.gz", "");
  for (const file of files) {
    // `bin/npm → ../x` gives a path and a target and becomes a link; an entry without an arrow has
    // no target and becomes a file that contains its own path.
    const [path = "", target] = file.split(" → ");
    const full = join(folder, top, path);
    await mkdir(dirname(full), { recursive: true });
    await (target ? symlink(target, full) : writeFile(full, path));
  }
  execFileSync("tar", ["-czf", name, top], { cwd: folder });
  return readFileSync(join(folder, name));
}

/** The loader of TypeScript keeps a folder there, too. */
const listDownloads = async (temporary: string) =>
  (await readdir(temporary)).filter((name) => /^(uv|node)-/.test(name));

/**
 * Gives a checkout, a running site and the `answers` that the site serves. The `source` folder
 * keeps the unpacked trees, so that a test can alter one and pack it again.
 */
async function prepareSite() {
  const checkout = await prepareCheckout();
  const source = join(checkout.folder, "releases");
  await mkdir(source);
  const uv = await pack(source, uvArchive, ["uv", "uvx", "README.md"]);
  const node = await pack(source, nodeArchive, [
    "LICENSE",
    "README.md",
    "bin/node",
    "bin/npm → ../lib/node_modules/npm/bin/npm-cli.js",
    "bin/npx → ../lib/node_modules/npm/bin/npx-cli.js",
    "bin/corepack → ../lib/node_modules/corepack/dist/corepack.js",
    "include/node/node.h",
    "lib/node_modules/corepack/dist/corepack.js",
    "lib/node_modules/npm/bin/npm-cli.js",
    "lib/node_modules/npm/bin/npx-cli.js",
  ]);
  const answers: Parameters<typeof startReleaseSite>[1] = new Map();
  const site = await startReleaseSite(checkout.folder, answers);
  // The uv archive sits behind a redirect, so that an ordinary download already follows one. The
  // Node list begins with a line for `other.zip` that has another sum; a lookup that took the
  // first line instead of the matching name would fail.
  answers
    .set("/repos/astral-sh/uv/releases/latest", '{"tag_name":"v0.10.0"}')
    .set(uvPath, (response) => response.writeHead(302, { Location: "/assets/uv" }).end())
    .set("/assets/uv", uv)
    .set(`${uvPath}.sha256`, sumOf(uv, uvArchive))
    .set(`${NODE_RELEASE}/${nodeArchive}`, node)
    .set(`${NODE_RELEASE}/SHASUMS256.txt`, sumOf(uv, "other.zip") + sumOf(node, nodeArchive));
  return { ...checkout, ...site, answers, source };
}

test("both runtimes land where the packaged application looks for them", async () => {
  const { folder, temporary, run, environment, requests } = await prepareSite();
  const resources = join(folder, "resources");
  // The two folders are treated differently: `bin` may hold other programs, and `other` must
  // survive, while `node` is replaced as a whole and must lose `outdated`.
  await mkdir(join(resources, "bin"), { recursive: true });
  await mkdir(join(resources, "node"));
  await writeFile(join(resources, "bin", "other"), "");
  await writeFile(join(resources, "node", "outdated"), "");

  expect(await run("download-uv", [], environment)).toMatchObject({ status: 0 });
  expect(await run("download-node", [], environment)).toMatchObject({ status: 0 });

  expect((await readdir(join(resources, "bin"))).toSorted()).toEqual(["other", "uv", "uvx"]);
  // The packed files were written without the executable bit, so the mode shows that the command
  // sets it.
  expect((await stat(join(resources, "bin", "uv"))).mode & 0o777).toBe(0o755);
  const node = join(resources, "node");
  // `README.md` and `include` were in the archive and have been pruned; `LICENSE` stays.
  expect((await readdir(node)).toSorted()).toEqual(["LICENSE", "bin", "lib"]);
  expect((await readdir(join(node, "bin"))).toSorted()).toEqual(["node", "npm", "npx"]);
  expect(await readdir(join(node, "lib", "node_modules"))).toEqual(["npm"]);
  expect(await listDownloads(temporary)).toEqual([]);
  // The set folds all requests into one entry, so a single request with another user agent would
  // fail here.
  expect(new Set(requests.map(({ headers }) => headers["user-agent"]))).toEqual(
    new Set(["agent-tavrel-build"]),
  );
});

test("nothing is unpacked that isn't what the publisher has released", async () => {
  const { folder, temporary, run, environment, answers, address } = await prepareSite();
  const redirect = (location: string) => (response: ServerResponse) =>
    response.writeHead(302, { Location: location }).end();
  // Each case spoils one answer while the others stay valid: other bytes under the old checksum, a
  // connection that breaks, an empty checksum list, a redirect to a path without an answer, a
  // redirect that leaves HTTPS, and a redirect to itself that runs into the limit of 10.
  const cases: [path: string, answer: Parameters<typeof answers.set>[1], message: string][] = [
    ["/assets/uv", "a broken archive", "is damaged or was tampered with"],
    ["/assets/uv", (response) => response.destroy(), "Error: GET "],
    [`${uvPath}.sha256`, "", `has no SHA-256 of ${uvArchive}`],
    [`${uvPath}.sha256`, redirect("/missing"), `GET ${address}/missing → HTTP 404`],
    [uvPath, redirect(address.replace("https", "http")), "Refused to download over http:"],
    [uvPath, redirect(uvPath), "was redirected more than 10 times"],
  ];
  for (const [path, answer, message] of cases) {
    const sound = answers.get(path) ?? "";
    answers.set(path, answer);
    // The given version spares the request for the latest release, and its `v` must be dropped to
    // match the path in `uvPath`.
    const { status, output } = await run("download-uv", [], {
      ...environment,
      UV_VERSION: "v0.10.0",
    });
    expect([status, output]).toEqual([1, expect.stringContaining(message)]);
    // Without this the next case would fail for the reason of this one.
    answers.set(path, sound);
  }
  // The folder itself exists, as it is made before the download begins; nothing may have been
  // copied into it.
  expect(await readdir(join(folder, "resources", "bin"))).toEqual([]);
  expect(await listDownloads(temporary)).toEqual([]);
});

test("a link in the place of a program brings no file of this machine along", async () => {
  const { folder, source, run, environment, answers } = await prepareSite();
  // `pack` adds to a folder that is there already, and the link could not be made over the `uv`
  // file of the first packing.
  await rm(join(source, uvArchive.replace(".tar.gz", "")), { recursive: true });
  const archive = await pack(source, uvArchive, ["uv → /etc/passwd", "uvx"]);
  // The checksum fits the new archive, so the run gets past that check and must stop at the link
  // itself.
  answers.set("/assets/uv", archive).set(`${uvPath}.sha256`, sumOf(archive, uvArchive));
  expect(await run("download-uv", [], environment)).toEqual({
    status: 1,
    output: expect.stringContaining("Expected binary not found after extraction"),
  });
  expect(await readdir(join(folder, "resources", "bin"))).toEqual([]);
});

test("a distribution with a new dangling link is refused, and the link is named", async () => {
  const { source, run, environment, answers } = await prepareSite();
  // The tree of `prepareSite` is still in place, so this archive is complete except for one more
  // link. Its target was never packed.
  const archive = await pack(source, nodeArchive, ["bin/new → ../include/node/tool"]);
  answers
    .set(`${NODE_RELEASE}/${nodeArchive}`, archive)
    .set(`${NODE_RELEASE}/SHASUMS256.txt`, sumOf(archive, nodeArchive));
  const { status, output } = await run("download-node", [], environment);
  expect(status).toBe(1);
  // The line that names the link comes directly before the final error with the count.
  expect(output).toMatch(
    / {2}• .*bin\/new → \.\.\/include\/node\/tool\n.*Error: 1 dangling symlink/,
  );
});

test("Ctrl+C in the middle of a download leaves no temporary files", async () => {
  const { temporary, start, environment, answers } = await prepareSite();
  // The response is begun but not ended, which keeps the download open until the signal comes.
  answers.set(`${NODE_RELEASE}/${nodeArchive}`, (response) => {
    response.writeHead(200).write("the beginning");
  });
  const { child, ended } = start("download-node", [], environment);
  // The signal must wait until the temporary archive exists, or there would be nothing to clean
  // up.
  await vi.waitFor(async () => expect(await listDownloads(temporary)).toHaveLength(1));
  child.kill("SIGINT");
  // Status 1 shows that the command ended through its own error handling and was not killed by the
  // signal.
  expect(await ended).toEqual({ status: 1, output: expect.stringContaining("Stopped by SIGINT") });
  expect(await listDownloads(temporary)).toEqual([]);
});

test("a token stays with the site that it was given for", async () => {
  const { folder, answers, address, requests, environment } = await prepareSite();
  // Both names reach the same server, but they are different origins, and the origin decides
  // whether the token is sent on.
  const elsewhere = address.replace("localhost", "127.0.0.1");
  answers
    .set("/start", (response) => response.writeHead(301, { Location: "/same-site" }).end())
    .set("/same-site", (response) =>
      response.writeHead(302, { Location: `${elsewhere}/other-site` }).end(),
    )
    .set("/other-site", "{}");
  // `fetchJson` runs in a process of its own, so that it starts with the environment made for the
  // site.
  const module = join(folder, "scripts", "commands", "fetch-release.ts");
  const program = `import(${JSON.stringify(module)}).then(({ fetchJson }) =>
    fetchJson("${address}/start", { Authorization: "Bearer secret" }))`;
  await promisify(execFile)(process.execPath, ["--import", "tsx", "--eval", program], {
    cwd: folder,
    env: { ...process.env, ...environment },
  });
  // The first redirect stays on the origin and keeps the header, the second leaves it and drops
  // the header.
  expect(requests.map(({ path, headers }) => [path, headers.authorization])).toEqual([
    ["/start", "Bearer secret"],
    ["/same-site", "Bearer secret"],
    ["/other-site", undefined],
  ]);
});

test("the archives of each platform", () => {
  expect(
    [
      ["darwin", "arm64"],
      ["darwin", "x64"],
      ["linux", "arm64"],
      ["linux", "ia32"],
      ["win32", "arm64"],
    ].map(([platform, arch]) => {
      // The two functions take platform and architecture in opposite order.
      const node = getNodeSpec("1.2.3", platform, arch);
      const uv = getUvSpec(arch, platform);
      return `${node.name}.${node.extension} ${uv.target}.${uv.extension}`;
    }),
  ).toEqual([
    "node-v1.2.3-darwin-arm64.tar.gz uv-aarch64-apple-darwin.tar.gz",
    "node-v1.2.3-darwin-x64.tar.gz uv-x86_64-apple-darwin.tar.gz",
    "node-v1.2.3-linux-arm64.tar.gz uv-x86_64-unknown-linux-gnu.tar.gz",
    "node-v1.2.3-linux-x64.tar.gz uv-x86_64-unknown-linux-gnu.tar.gz",
    "node-v1.2.3-win-arm64.zip uv-x86_64-pc-windows-msvc.zip",
  ]);
  expect(() => getNodeSpec("1.2.3", "aix", "ppc64")).toThrow("Node download: aix/ppc64");
  expect(() => getUvSpec("ppc64", "aix")).toThrow("uv download: aix");
});

test("a universal application carries both architectures, and only on macOS", () => {
  const arches = resolveDownloadArches({ platform: "darwin", buildArch: "universal" });
  expect(arches.map((arch) => resourceDirName("bin", arch, true))).toEqual([
    "bin-arm64",
    "bin-x64",
  ]);
  // Returns a function, because `toThrow` has to make the call itself to catch the error.
  const refuse = (platform: string, buildArch: string) => () =>
    resolveDownloadArches({ platform, buildArch });
  expect(refuse("linux", "universal")).toThrow('"linux"');
  expect(refuse("darwin", "x64")).toThrow('DESKTOP_BUILD_ARCH "x64"');
  // An empty variable is not an unset one: only `undefined` selects the machine's own
  // architecture.
  expect(refuse("darwin", "")).toThrow('DESKTOP_BUILD_ARCH ""');
});
