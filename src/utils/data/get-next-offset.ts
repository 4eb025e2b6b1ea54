/** Where the next page of a list begins. An empty one is the last, whatever the total says. */
export function getNextOffset(
  offset: number,
  page: readonly unknown[],
  total: number,
): number | undefined {
  const next = offset + page.length;
  return page.length > 0 && next < total ? next : undefined;
}
