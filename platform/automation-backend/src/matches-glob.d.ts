/**
 * Types for the JavaScript beside it; the whole text has to match.
 */
export function matchesGlob(text: string, pattern: string): boolean;
