import { spawn } from "node:child_process";
import { createHash } from "node:crypto";
import { once } from "node:events";
import { createReadStream, createWriteStream } from "node:fs";
import { join } from "node:path";
import { pipeline } from "node:stream/promises";
import { messageOf, requestFailureOf } from "../stack/errors.ts";
import { readSite, refuseArguments } from "./run-command.ts";

const MAX_REDIRECTS = 10;
const LONGEST_RUN_MINUTES = 60;

const interruption = new AbortController();

/**
 * Runs one of the download commands. Ctrl+C ends it as a failure does, so that it still removes its
 * temporary files.
 */
export async function runDownloadCommand(name: string, run: () => Promise<void>): Promise<void> {
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) {
    process.once(signal, () => interruption.abort(new Error(`Stopped by ${signal}`)));
  }
  // A site that sends a byte now and then would otherwise hold up a release for good.
  setTimeout(
    () => interruption.abort(new Error(`Not done within ${LONGEST_RUN_MINUTES} minutes`)),
    LONGEST_RUN_MINUTES * 60_000,
  ).unref();
  try {
    refuseArguments();
    await run();
    interruption.signal.throwIfAborted();
  } catch (error) {
    const reason: unknown = interruption.signal.aborted ? interruption.signal.reason : error;
    console.error(`[${name}] Error: ${messageOf(reason)}`);
    process.exitCode = 1;
  }
}

/** `RELEASE_MIRROR` names one site that has the paths of all the publishers' own. */
export function releaseSite(publisher: string): string {
  return readSite("RELEASE_MIRROR") ?? publisher;
}

async function request(address: string, headers: Record<string, string> = {}): Promise<Response> {
  let url = new URL(address);
  let sent: Record<string, string> = { "User-Agent": "agent-tavrel-build", ...headers };
  for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects += 1) {
    if (url.protocol !== "https:")
      throw new Error(`Refused to download over ${url.protocol} ${url}`);
    const answer = await fetch(url, {
      headers: sent,
      redirect: "manual",
      signal: interruption.signal,
    }).catch((error: unknown) => {
      throw new Error(`GET ${url} failed: ${requestFailureOf(error)}`);
    });
    if (answer.status === 200) return answer;
    await answer.body?.cancel();
    const location = answer.headers.get("location");
    if ((answer.status !== 301 && answer.status !== 302) || location === null) {
      throw new Error(`GET ${url} → HTTP ${answer.status}`);
    }
    const next = new URL(location, url);
    // A token is meant for the site that it was given for.
    if (next.origin !== url.origin) {
      const { Authorization: _, ...others } = sent;
      sent = others;
    }
    url = next;
  }
  throw new Error(`GET ${address} was redirected more than ${MAX_REDIRECTS} times`);
}

export async function downloadFile(address: string, destination: string): Promise<void> {
  const { body } = await request(address);
  // Never through a link or into a file that somebody else has put there.
  const file = createWriteStream(destination, { flags: "wx" });
  try {
    await pipeline(body ?? [], file);
  } catch (error) {
    throw new Error(`GET ${address} broke off: ${requestFailureOf(error)}`);
  }
}

export async function fetchJson(
  address: string,
  headers?: Record<string, string>,
): Promise<unknown> {
  const answer = await request(address, headers);
  return answer.json();
}

/** Compares a download with the list of SHA-256 sums that its publisher puts beside it. */
export async function verifyChecksum(
  file: string,
  archiveName: string,
  checksumsAddress: string,
): Promise<void> {
  const checksums = await (await request(checksumsAddress)).text();
  const published = checksums
    .split(/\r?\n/)
    .map((line) => /^([0-9a-f]{64}) [ *](.+)$/i.exec(line))
    .find((match) => match?.[2] === archiveName)?.[1];
  if (!published) throw new Error(`${checksumsAddress} has no SHA-256 of ${archiveName}`);
  const hash = createHash("sha256");
  await pipeline(createReadStream(file), hash);
  if (hash.digest("hex") !== published.toLowerCase()) {
    throw new Error(
      `${archiveName} is damaged or was tampered with: its SHA-256 is not the one at ${checksumsAddress}`,
    );
  }
}

/** Unpacks a tar.gz, or on Windows a zip, whose top folder may be dropped. */
export async function extractArchive(
  archive: string,
  directory: string,
  { dropTopDirectory }: { dropTopDirectory: boolean },
): Promise<void> {
  // Other tar programs on the search path of Windows can't read a zip.
  const program =
    process.platform === "win32"
      ? join(process.env.SystemRoot ?? "C:\\Windows", "System32", "tar.exe")
      : "tar";
  const options = ["--no-same-owner", ...(dropTopDirectory ? ["--strip-components=1"] : [])];
  const tar = spawn(program, ["-xf", archive, "-C", directory, ...options], {
    stdio: "inherit",
    signal: interruption.signal,
  });
  const [code] = await once(tar, "close").catch((error: unknown) => {
    throw new Error(`The archive tool could not be started: ${messageOf(error)}`);
  });
  if (code !== 0) throw new Error(`The archive tool could not unpack ${archive}`);
}
