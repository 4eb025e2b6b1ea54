declare global {
  /** Written by the static server when the page is mounted below a path of its origin. */
  var __AGENT_TAVREL_BASE_PATH__: unknown;
}

export function normalizeBasePath(value: string): string {
  const path = value.trim().replace(/\/+$/, "");
  return path === "" || path.startsWith("/") ? path : `/${path}`;
}

export function getAgentTavrelBasePath(): string {
  const basePath = globalThis.__AGENT_TAVREL_BASE_PATH__;
  return typeof basePath === "string" ? normalizeBasePath(basePath) : "";
}

export function hasOwnOrigin(path: string): boolean {
  return /^([a-z][a-z0-9+.-]*:|\/\/)/i.test(path);
}

/** The address of something of our own, wherever the page is mounted. */
export function buildAgentTavrelPath(path: string): string {
  if (hasOwnOrigin(path)) return path;
  return `${getAgentTavrelBasePath()}${path.startsWith("/") ? "" : "/"}${path}`;
}

/**
 * Where others find a page of ours. `baseAddress` is the page's own origin, or a cloud that serves the
 * same pages.
 */
export function buildAbsoluteAppUrl(path: string, baseAddress: string): string {
  const basePath = getAgentTavrelBasePath();
  const isComplete = basePath !== "" && `${path}/`.startsWith(`${basePath}/`);
  return baseAddress.replace(/\/+$/, "") + (isComplete ? path : buildAgentTavrelPath(path));
}

/** The router knows no route at its own base name without the last "/". */
export function getBasePathRedirect(
  { pathname, search, hash }: Pick<Location, "pathname" | "search" | "hash">,
  baseName: string,
): string | null {
  const isBare = baseName !== "/" && `${pathname}/` === baseName;
  return isBare ? baseName + search + hash : null;
}
