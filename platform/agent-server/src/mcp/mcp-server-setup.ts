import type { McpAuthCredential } from "@velquin/agent-server-client";
import { z } from "zod";

const texts = z.record(z.string(), z.string()).optional();
/** Milliseconds for each request; 0 sets no limit. */
const timeout = z.number().min(0).optional();

const Program = z.object({
  command: z.string().trim().min(1),
  args: z.array(z.string()).optional(),
  env: texts,
  cwd: z.string().optional(),
  timeout,
});
const Remote = z.object({
  url: z.url({ protocol: /^https?$/ }),
  transport: z.string().optional(),
  headers: texts,
  auth: z.custom<McpAuthCredential>().optional(),
  timeout,
});

/** How an MCP server is reached, whatever form its entry has. */
export const McpServerSetup = z.union([
  Program.transform((program) => ({ ...program, type: "stdio" as const })),
  Remote.transform(({ transport, ...remote }) => ({
    ...remote,
    type: transport === "sse" ? ("sse" as const) : ("http" as const),
  })),
]);

export type McpServerSetup = z.output<typeof McpServerSetup>;
