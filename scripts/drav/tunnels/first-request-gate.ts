import { isTrustedHost, parseHttpHostHeader, parseHttpOriginHeader } from "../../bind-host.ts";

/** No server reads longer ones. */
const MAX_HEAD_BYTES = 64 * 1024;

const METHODS = ["GET", "HEAD", "POST", "OPTIONS", "PUT", "PATCH", "DELETE"];
/** A page may name methods of its own, such as "M-SEARCH". Browsers send them together with the path. */
const REQUEST_START = /^[\w!#$%&'*+.^`|~-]+ \//;
const REQUEST_LINE = /^\S+ [^\r\n]* HTTP\/1\.\d\r?\n/;
const END_OF_HEAD = /\r?\n\r?\n/;

/**
 * Any site that the user visits can make the browser talk to a loopback port. Takes the pieces of a
 * connection and returns what may go on: nothing before it is clear who begins it, and "refused" for a
 * request of such a site.
 */
export function openFirstRequestGate(env: NodeJS.ProcessEnv = process.env) {
  let held: Buffer | null = Buffer.alloc(0);
  return (piece: Buffer): Buffer | "refused" => {
    if (!held) return piece;
    held = Buffer.concat([held, piece]);
    const admitted = admit(held, env);
    if (admitted === "unfinished") return Buffer.alloc(0);
    held = null;
    return admitted;
  };
}

function admit(beginning: Buffer, env: NodeJS.ProcessEnv): Buffer | "refused" | "unfinished" {
  const text = beginning.toString("latin1");
  const mayBeRequest = text.includes("\n")
    ? REQUEST_LINE.test(text)
    : REQUEST_START.test(text) ||
      METHODS.some((method) => `${method} `.startsWith(text.slice(0, method.length + 1)));
  if (!mayBeRequest) return beginning;
  const end = text.search(END_OF_HEAD);
  if (end === -1) return text.length > MAX_HEAD_BYTES ? "refused" : "unfinished";

  const [requestLine = "", ...lines] = text.slice(0, end).split(/\r?\n/);
  const valuesOf = (name: string) =>
    lines
      .filter((line) => line.toLowerCase().startsWith(`${name}:`))
      .map((line) => line.slice(name.length + 1));
  const origins = valuesOf("origin").map(parseHttpOriginHeader);
  const named = [...valuesOf("host").map(parseHttpHostHeader), ...origins];
  if (!named.every((host) => isTrustedHost(host, env))) return "refused";
  const isOfOtherSite = valuesOf("sec-fetch-site").some((site) => site.trim() === "cross-site");
  if (!isOfOtherSite || origins.length > 0) return beginning;

  // A link to here, or an image. The browser uses a connection again, also for what that site posts
  // next, and only the first request is looked at: so there may be no second one.
  const others = lines.filter((line) => !/^(connection|keep-alive):/i.test(line));
  const head = [requestLine, ...others, "Connection: close"].join("\r\n");
  return Buffer.concat([Buffer.from(head, "latin1"), beginning.subarray(end)]);
}
