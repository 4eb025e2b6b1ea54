declare global {
  var __AGENT_TAVREL_VSCODE_BASE_PATH__: unknown;
}

export function normalizeEditorBasePath(value: unknown): string | null {
  const path = typeof value === "string" ? value.trim() : "";
  if (!path) return null;
  return `/${path.replace(/^\//, "").replace(/\/+$/, "")}`;
}

/** Where this page's own server shows the editor. Null if it doesn't. */
export const getEditorBasePath = (): string | null =>
  normalizeEditorBasePath(globalThis.__AGENT_TAVREL_VSCODE_BASE_PATH__);

/** Whether the address leads to the editor that this page's own server shows. */
export function isEditorUrlOnBasePath(
  address: string,
  basePath: string,
  page: Pick<Location, "href" | "origin"> = window.location,
): boolean {
  if (!URL.canParse(address, page.href)) return false;
  const { origin, pathname } = new URL(address, page.href);
  const folder = basePath === "/" ? "/" : `${basePath}/`;
  return origin === page.origin && (pathname === basePath || pathname.startsWith(folder));
}
