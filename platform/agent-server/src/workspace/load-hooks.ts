import type { HookConfig } from "@velquin/agent-server-client";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { z } from "zod";
import { ApiError } from "../http/route.ts";

const HookFile: z.ZodType<HookConfig> = z.record(
  z.string(),
  z.array(
    z.object({
      matcher: z.string().optional(),
      hooks: z.array(
        z.looseObject({
          type: z.enum(["command", "prompt", "agent"]).optional(),
          command: z.string().default(""),
          prompt: z.string().optional(),
          system_prompt: z.string().optional(),
          timeout: z.number().optional(),
          async: z.boolean().optional(),
        }),
      ),
    }),
  ),
);

/** The hooks of a project, followed by the user's own; null when there are none. */
export async function loadHooks(
  home: string,
  projectDirectory: string,
): Promise<HookConfig | null> {
  const folders = [...new Set([projectDirectory, home])];
  const files = await Promise.all(folders.map(readHooks));
  const merged: HookConfig = {};
  for (const [event, matchers] of files.flatMap((hooks) => Object.entries(hooks ?? {}))) {
    merged[event] = [...(merged[event] ?? []), ...matchers];
  }
  return files.some(Boolean) ? merged : null;
}

async function readHooks(folder: string): Promise<HookConfig | null> {
  const path = join(folder, ".velquin", "hooks.json");
  const text = await readFile(path, "utf8").catch(() => null);
  if (text === null) return null;
  try {
    return HookFile.parse(JSON.parse(text));
  } catch (error) {
    const reason = error instanceof z.ZodError ? z.prettifyError(error) : String(error);
    throw new ApiError(422, `${path} cannot be read as hooks: ${reason}`);
  }
}
