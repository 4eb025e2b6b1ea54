/**
 * Writes an id or a name as one segment of a path. A segment that is empty or made of dots would lead
 * to another route, and no encoding keeps it from that, so such values are refused.
 */
export function encodePathSegment(value: string): string {
  if (/^\.{0,2}$/.test(value)) throw new TypeError(`"${value}" can't be part of an address.`);
  return encodeURIComponent(value);
}
