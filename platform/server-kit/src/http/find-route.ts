import { ApiError, type Route } from "./route.ts";

type Match = { route: Route; params: Record<string, string> };

/** The first route that fits wins, so "/things/search" has to stand before "/things/:id". */
export function routeFinder(routes: Route[]): (method: string, path: string) => Match | null {
  const patterns = routes.map((route) => ({ route, pattern: toPattern(route.path) }));
  return (method, path) => {
    // An answer to HEAD is that to GET, of which only the headers are sent.
    const wanted = method === "HEAD" ? "GET" : method;
    for (const { route, pattern } of patterns) {
      const match = route.method === wanted && pattern.exec(path);
      if (match) return { route, params: decode(match.groups ?? {}) };
    }
    return null;
  };
}

function toPattern(path: string): RegExp {
  const source = path
    .replaceAll(".", "\\.")
    .replace(/:(\w+)(\*?)/g, (_, name: string, takesRest: string) =>
      takesRest ? `(?<${name}>.*)` : `(?<${name}>[^/]+)`,
    );
  return new RegExp(`^${source}$`);
}

function decode(groups: Record<string, string>): Record<string, string> {
  try {
    return Object.fromEntries(
      Object.entries(groups).map(([name, value]) => [name, decodeURIComponent(value)]),
    );
  } catch {
    throw new ApiError(400, "The address is not encoded correctly.");
  }
}
