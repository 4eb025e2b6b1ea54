/**
 * Turns hyphenated UUIDs into 32 lowercase digits for storage and back; other ids pass through
 * unchanged.
 */
const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;
const DIGITS = /^([\da-f]{8})([\da-f]{4})([\da-f]{4})([\da-f]{4})([\da-f]{12})$/;

export const toStoredId = (id: string): string =>
  UUID.test(id) ? id.replaceAll("-", "").toLowerCase() : id;

export const fromStoredId = (id: string): string => id.replace(DIGITS, "$1-$2-$3-$4-$5");
