import type { HookConfig } from "@velquin/agent-server-client";
import { join } from "node:path";
import { z } from "zod";
import { readInside } from "../../../server-kit/src/files/inside-folder.ts";
import { readFile } from "../../../server-kit/src/files/patient-files.ts";
import { hasCode } from "../../../server-kit/src/has-code.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";

const HOOKS_PATH = join(".velquin", "hooks.json");
const MAX_BYTES = 1_000_000;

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

/**
 * The hooks of a project, followed by the user's own; null when there are none. They only run when a
 * start request brings them back: those of a project are for the user to judge.
 */
export async function loadHooks(
  home: string,
  projectDirectory: string,
): Promise<HookConfig | null> {
  const files = await Promise.all([
    projectDirectory === home
      ? null
      : readHooks(projectDirectory, () => readInside(projectDirectory, HOOKS_PATH, MAX_BYTES)),
    readHooks(home, () => readFile(join(home, HOOKS_PATH))),
  ]);
  const merged: HookConfig = {};
  for (const [event, matchers] of files.flatMap((hooks) => Object.entries(hooks ?? {}))) {
    merged[event] = [...(merged[event] ?? []), ...matchers];
  }
  return files.some(Boolean) ? merged : null;
}

async function readHooks(folder: string, read: () => Promise<Buffer>): Promise<HookConfig | null> {
  const content = await read().catch((error: unknown) => {
    // All else, such as no free file descriptor, may keep a hook from forbidding something.
    if (error instanceof ApiError || hasCode(error, "ENOENT")) return null;
    throw error;
  });
  if (content === null) return null;
  try {
    return HookFile.parse(JSON.parse(content.toString()));
  } catch (error) {
    const reason = error instanceof z.ZodError ? z.prettifyError(error) : String(error);
    throw new ApiError(422, `${join(folder, HOOKS_PATH)} cannot be read as hooks: ${reason}`);
  }
}
