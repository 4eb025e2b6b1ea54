/**
 * Writes a route with each value encoded as one segment of it. A segment that is empty or made of
 * dots would lead to another route, and no encoding keeps it from that, so such values are refused.
 */
export function path(route: TemplateStringsArray, ...values: string[]): string {
  const segments = values.map((value) => {
    if (/^\.{0,2}$/.test(value)) throw new TypeError(`"${value}" can't be used as a name.`);
    return encodeURIComponent(value);
  });
  return String.raw({ raw: route }, ...segments);
}
