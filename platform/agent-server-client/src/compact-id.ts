/** One text for each id, however it was written: servers leave out hyphens or change the case. */
export function compactId(id: string): string {
  return id.replaceAll("-", "").toLowerCase();
}
