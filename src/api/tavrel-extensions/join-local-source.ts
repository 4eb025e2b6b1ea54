import type { InstallTavrelExtensionRequest } from "@velquin/agent-server-client";

const REMOTE_SOURCE = /^(?:github:|https?:\/\/|git:\/\/|file:\/\/|[\w.-]+@[\w.-]+:)/i;

/** An agent server takes a folder of its own machine in one piece, without a folder inside of it. */
export function joinLocalSource(
  request: InstallTavrelExtensionRequest,
): InstallTavrelExtensionRequest {
  const { source, repo_path } = request;
  const folder = repo_path?.trim();
  if (!folder || REMOTE_SOURCE.test(source)) return request;
  const separator = source.includes("\\") && !source.includes("/") ? "\\" : "/";
  const rest = folder.replace(/^[\\/]+/, "");
  const joined = rest ? source.replace(/[\\/]+$/, "") + separator + rest : source;
  return { ...request, source: joined, repo_path: null };
}
