/*
 * Checks an install's body; a source of blanks fails, being trimmed first.
 */
import { z } from "zod";

export const InstallRequest = z.object({
  source: z.string().trim().min(1),
  ref: z.string().trim().nullish(),
  repo_path: z.string().trim().nullish(),
  force: z.boolean().default(false),
});
