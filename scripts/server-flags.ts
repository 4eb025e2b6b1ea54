/** What `parseArgs` gives for a flag: `true` stands for one without its value. */
type FlagValue = string | boolean | undefined;

/** An empty value counts as not given. */
export function readText(value: FlagValue): string | null {
  return typeof value === "string" && value !== "" ? value : null;
}

export function readPathPrefix(flag: string, value: FlagValue): string {
  const prefix = readText(value);
  if (!prefix?.startsWith("/")) {
    throw new Error(`${flag} value must start with '/': ${prefix ?? "(empty)"}`);
  }
  return prefix;
}

/** Splits "prefix=address" at its first "=". Without one there is no address. */
export function splitRoute(value: FlagValue): [prefix: string, backend: string] {
  const route = readText(value);
  if (!route) throw new Error("--route needs a value: /prefix=url");
  const end = route.includes("=") ? route.indexOf("=") : route.length;
  return [route.slice(0, end), route.slice(end + 1)];
}
