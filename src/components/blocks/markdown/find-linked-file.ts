/**
 * The file of the workspace that a relative address of a text leads to, as seen from the folder in which
 * the text lies. Null for an address that is none of a file.
 */
export function findLinkedFile(address: string, folder = ""): string | null {
  if (address === "" || /^(?:[a-z][a-z\d+.-]*:|[/\\]{2}|[#?])/i.test(address)) return null;
  const segments = folder.split("/").filter(Boolean).map(encodeURIComponent);
  const place = ["http://workspace", ...segments, ""].join("/");
  try {
    const path = decodeURIComponent(new URL(address, place).pathname);
    // Encoded slashes can hide a way out of the workspace.
    if (path.split("/").includes("..")) return null;
    return /^[/\\]/.test(address) ? path : path.slice(1);
  } catch {
    return null;
  }
}
