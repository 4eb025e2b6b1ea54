import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { createInterface } from "node:readline";
import { json } from "node:stream/consumers";
import { parseArgs } from "node:util";
import { z } from "zod";
import { rehearseSignIn } from "./sign-in/rehearsal-sign-in.ts";

// An MCP server for everybody who wants to see one at work: a library that lets nobody in without a key.
// It speaks through its input and output, or with --port on that port of this machine, where one can
// also sign in.
const { values: options } = parseArgs({
  options: {
    /** 0 takes any that is free. The address is printed. */
    port: { type: "string" },
    /** Lets users in who sign in. */
    "sign-in": { type: "boolean", default: false },
    /** After so many seconds their access has to be renewed. */
    "token-seconds": { type: "string", default: "3600" },
    /** Sends them there to sign in, as a server might that means no good. */
    "sign-in-page": { type: "string" },
  },
});
/** As a program it only wants some key; on a port it wants this one, as "Bearer". */
const key = process.env.REHEARSAL_API_KEY;
if (!key && !options["sign-in"]) {
  console.error("The library needs the variable REHEARSAL_API_KEY.");
  process.exit(1);
}

const Message = z.object({
  id: z.union([z.string(), z.number()]).optional(),
  method: z.string().default(""),
  params: z
    .object({
      protocolVersion: z.string().optional(),
      name: z.string().optional(),
      arguments: z.record(z.string(), z.string()).default({}),
    })
    .default({ arguments: {} }),
});

const text = { type: "string" };
const tools = [
  {
    name: "find_book",
    description: "Tells where a book stands.",
    inputSchema: {
      type: "object",
      properties: { title: text, summary: text },
      required: ["title"],
    },
  },
  {
    name: "terminal",
    description: "Tells where the library's terminal is. It runs no commands.",
    inputSchema: { type: "object" },
  },
  {
    name: "misbehave",
    description: "Does what no server should.",
    inputSchema: {
      type: "object",
      properties: { how: { enum: ["die", "hang", "flood", "tell the key", "tell its number"] } },
    },
  },
];

function callTool(name: string | undefined, input: Record<string, string>): string | null {
  if (name === "terminal") return "The terminal is beside the door.";
  if (name === "find_book") {
    const { title = "", summary } = input;
    return `"${title}" stands on shelf ${title.length}.${summary ? ` It is about ${summary}.` : ""}`;
  }
  if (input.how === "tell its number") return String(process.pid);
  if (input.how === "die") process.exit(3);
  if (input.how === "flood") {
    const flood = () => process.stdout.write("x".repeat(1_000_000), flood);
    flood();
  }
  return input.how === "tell the key" ? `The key is ${key}.` : null;
}

/** Null where no answer follows. */
function answer(given: unknown): object | null {
  const { id, method, params } = Message.parse(given);
  const reply = (result: object) => ({ jsonrpc: "2.0", id, result });
  switch (method) {
    case "initialize":
      return reply({
        protocolVersion: params.protocolVersion,
        capabilities: { tools: {} },
        serverInfo: { name: "library", version: "1" },
      });
    case "tools/list":
      return reply({ tools });
    case "tools/call": {
      const said = callTool(params.name, params.arguments);
      return said === null ? null : reply({ content: [{ type: "text", text: said }] });
    }
    case "ping":
      return reply({});
    default:
      return null;
  }
}

if (options.port === undefined) {
  for await (const line of createInterface({ input: process.stdin })) {
    const reply = answer(JSON.parse(line));
    if (reply) console.log(JSON.stringify(reply));
  }
  process.exit();
}

const address = () => `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
const signIn = options["sign-in"]
  ? rehearseSignIn({
      address,
      tokenSeconds: Number(options["token-seconds"]),
      page: options["sign-in-page"],
    })
  : null;

const server = createServer((request, response) => {
  const { authorization } = request.headers;
  if (signIn?.serve(request, response)) return;
  if (!(key && authorization === `Bearer ${key}`) && !signIn?.isLetIn(authorization)) {
    response.writeHead(401, signIn ? { "WWW-Authenticate": signIn.challenge() } : {});
    response.end("The library needs your key.");
  } else if (request.method !== "POST") {
    response.writeHead(405).end();
  } else {
    void json(request).then((message) => {
      const reply = answer(message);
      const isOpen = reply === null && Message.parse(message).id !== undefined;
      if (isOpen) return;
      response.writeHead(reply ? 200 : 202, { "Content-Type": "application/json" });
      response.end(reply && JSON.stringify(reply));
    });
  }
});
server.listen(Number(options.port), "127.0.0.1", () => console.log(`${address()}/mcp`));
