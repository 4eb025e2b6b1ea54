/**
 * Both functions split the header into trimmed entries and compare with the "=" included, so "sid"
 * does not match "sid2=x". The first match counts, and its value is given undecoded.
 */
export function readCookie(header: string | undefined, name: string): string | null {
  const cookie = cookies(header).find((entry) => entry.startsWith(`${name}=`));
  return cookie?.slice(name.length + 1) ?? null;
}

/** The header without the named cookies; null when none is left. */
export function withoutCookies(header: string | undefined, names: string[]): string | null {
  const others = cookies(header).filter((entry) => !names.some((n) => entry.startsWith(`${n}=`)));
  return others.join("; ") || null;
}

function cookies(header = ""): string[] {
  return header.split(";").map((entry) => entry.trim());
}
