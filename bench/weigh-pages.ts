import { readFileSync } from "node:fs";
import { join } from "node:path";
import { gzipSync } from "node:zlib";

/** What a page may load before it shows its content. */
export const SCRIPT_BUDGET_KB = 300;

type Route = {
  parentId?: string;
  path?: string;
  module: string;
  imports?: string[];
  clientLoaderModule?: string;
};
type Manifest = {
  url: string;
  entry: { module: string; imports: string[] };
  routes: Record<string, Route>;
};

function readManifest(directory: string): Manifest {
  const read = (file: string) => readFileSync(join(directory, file), "utf8");
  const [file = ""] = /assets\/manifest-\w+\.js/.exec(read("index.html")) ?? [];
  return JSON.parse(read(file).replace(/^[^{]+|;$/g, "")) as Manifest;
}

/**
 * The pages of a built site by their paths, with the KB of compressed script that the router loads
 * for each. What a page asks for itself before it shows its content adds some 2 KB.
 */
export function weighPages(directory: string): Map<string, number> {
  const { url, entry, routes } = readManifest(directory);
  const sizes = new Map<string, number>();
  const getSize = (file: string) => {
    const size = sizes.get(file) ?? gzipSync(readFileSync(join(directory, file))).length / 1024;
    sizes.set(file, size);
    return size;
  };
  const parents = new Set(Object.values(routes).map(({ parentId }) => parentId));
  const pages = Object.entries(routes).filter(([id]) => !parents.has(id));
  return new Map(
    pages.map(([, page]) => {
      let path = "";
      const files = new Set([url, entry.module, ...entry.imports]);
      for (let route: Route | undefined = page; route; route = routes[route.parentId ?? ""]) {
        path = `${route.path ?? ""}/${path}`;
        for (const file of [route.module, ...(route.imports ?? [])]) files.add(file);
        if (route.clientLoaderModule) files.add(route.clientLoaderModule);
      }
      const size = [...files].reduce((sum, file) => sum + getSize(file), 0);
      return [`/${path}`.replaceAll(/\/+/g, "/").replace(/(?<=.)\/$/, ""), size];
    }),
  );
}
