import { PACKAGE_REGISTRY_ADDRESS } from "#/constants/distribution.ts";
import { isRecord } from "#/utils/data/is-record.ts";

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
  const release: unknown = await response.json();
  const version =
    isRecord(release) && typeof release.version === "string" && release.version.trim();
  if (!version) throw new Error("npm registry response missing version");
  return version;
}
