import * as z from "zod/mini";
import { PACKAGE_REGISTRY_ADDRESS } from "#/constants/distribution.ts";

const releaseSchema = z.object({ version: z.string().check(z.trim(), z.minLength(1)) });

/** The newest release of this app that has been published. */
export async function fetchLatestAppVersion(
  signal: AbortSignal,
  registry = PACKAGE_REGISTRY_ADDRESS,
): Promise<string> {
  if (!registry) throw new Error("This build names no package registry to ask for releases.");
  const response = await fetch(`${registry}/@velquin/agent-tavrel/latest`, {
    headers: { Accept: "application/json" },
    signal,
  });
  if (!response.ok) throw new Error(`npm registry responded ${response.status}`);
  const release = releaseSchema.safeParse(await response.json());
  if (!release.success) throw new Error("npm registry response missing version");
  return release.data.version;
}
