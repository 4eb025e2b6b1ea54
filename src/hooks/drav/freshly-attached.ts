/** Backends of sessions that have just been connected, and need not be when the page goes to them. */
export const freshlyAttached = new Set<string>();
