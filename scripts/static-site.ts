import { createHash } from "node:crypto";
import { readFile } from "node:fs/promises";
import type { IncomingMessage, ServerResponse } from "node:http";
import { extname, join, resolve, sep } from "node:path";
import { lookup } from "mrmime";
import { COMPRESSED_COPIES } from "./compress-site.ts";
import { type PageGlobals, serveInjectedIndexHtml } from "./page-globals.ts";
import { matchesPathPrefix } from "./proxy-utils.ts";

export interface StaticSite {
  /** Absolute path of the built page. */
  directory: string;
  /** Paths of backends that do not run here. */
  rejectPrefixes: string[];
  globals: PageGlobals;
}

/** What looks like a file and does not exist is missing; any other path may be a route of the page. */
const ASSET_LIKE_EXTENSIONS = new Set(
  (
    ".br .css .gif .gz .htm .html .ico .jpeg .jpg .js .json .map .mjs .mp3 .png .svg .ttf .txt " +
    ".wav .webmanifest .webp .woff .woff2 .xml"
  ).split(" "),
);

const NO_SUCH_FILE = new Set([
  "ENOENT",
  "ENOTDIR",
  "EISDIR",
  "ENAMETOOLONG",
  "ERR_INVALID_ARG_VALUE",
]);

function looksLikeAssetRequest(path: string): boolean {
  return ASSET_LIKE_EXTENSIONS.has(extname(path).toLowerCase());
}

/** The decoded path of a request target; null when an escape is malformed. */
function parseUrlPath(target: string): string | null {
  try {
    return decodeURIComponent(target.split("?", 1)[0] ?? "");
  } catch {
    return null;
  }
}

function isMountedPath(path: string, basePath: string): boolean {
  return basePath === "/" || path === basePath || path.startsWith(`${basePath}/`);
}

/** Answers a request that no backend takes: with a file, or with the page that knows the route. */
export async function handleStatic(
  request: IncomingMessage,
  response: ServerResponse,
  { directory, rejectPrefixes, globals }: StaticSite,
): Promise<void> {
  const { url = "/", method = "GET" } = request;
  const { basePath } = globals;
  const path = parseUrlPath(url);
  if (path === null) {
    writeText(response, 400, "Bad Request");
    return;
  }
  const isMounted = isMountedPath(path, basePath);
  const sitePath = isMounted && basePath !== "/" ? path.slice(basePath.length) : path;
  const isRead = method === "GET" || method === "HEAD";

  const indexPath = join(directory, "index.html");
  const servePage = () => serveInjectedIndexHtml(request, response, indexPath, globals);

  if (isMounted && isRead) {
    const file = resolve(directory, `./${sitePath}`);
    const isServed =
      file === directory || file === indexPath
        ? await servePage()
        : file.startsWith(directory + sep) && (await serveFile(request, response, directory, file));
    if (isServed) return;
  }
  if (rejectPrefixes.some((prefix) => matchesPathPrefix(sitePath, prefix))) {
    writeText(response, 503, "Service Unavailable (no backend configured for this route)");
    return;
  }
  if (isRead && !looksLikeAssetRequest(sitePath)) {
    if (!isMounted) {
      response.writeHead(308, { Location: basePath + url }).end();
      return;
    }
    if (await servePage()) return;
  }
  writeText(response, 404, "Not Found");
}

function writeText(response: ServerResponse, status: number, text: string): void {
  response.writeHead(status, { "Content-Type": "text/plain; charset=utf-8" }).end(text);
}

function accepts(request: IncomingMessage, encoding: string): boolean {
  return String(request.headers["accept-encoding"] ?? "")
    .split(",")
    .some((item) => {
      const [name = "", quality = ""] = item.split(";");
      return name.trim() === encoding && !/^\s*q=0(\.0*)?\s*$/.test(quality);
    });
}

/** Reads a file, or the compressed copy of it that the build has made for such a client. */
async function readForClient(request: IncomingMessage, path: string) {
  for (const { encoding, extension } of COMPRESSED_COPIES) {
    const body = accepts(request, encoding) && (await readSiteFile(path + extension));
    if (body) return { body, encoding };
  }
  return { body: await readSiteFile(path), encoding: null };
}

async function readSiteFile(path: string): Promise<Buffer | null> {
  try {
    return await readFile(path);
  } catch (error) {
    if (NO_SUCH_FILE.has(String((error as NodeJS.ErrnoException).code))) return null;
    throw error;
  }
}

/** Answers with a file of the built page. They are small enough to be read whole. */
async function serveFile(
  request: IncomingMessage,
  response: ServerResponse,
  directory: string,
  path: string,
): Promise<boolean> {
  const { body, encoding } = await readForClient(request, path);
  if (!body) return false;

  const tag = `"${createHash("sha1").update(body).digest("base64url")}"`;
  const type = lookup(path);
  // The build names its assets by their content.
  const isHashed = path.startsWith(join(directory, "assets") + sep);
  response.setHeader("ETag", tag);
  response.setHeader("Vary", "Accept-Encoding");
  if (encoding) response.setHeader("Content-Encoding", encoding);
  response.setHeader(
    "Cache-Control",
    isHashed ? "public, max-age=31536000, immutable" : "no-cache",
  );
  if (type) {
    response.setHeader("Content-Type", type.startsWith("text/") ? `${type}; charset=utf-8` : type);
  }
  if (request.headers["if-none-match"]?.includes(tag)) {
    response.writeHead(304).end();
  } else {
    response.setHeader("Content-Length", body.length);
    response.end(request.method === "HEAD" ? undefined : body);
  }
  return true;
}
