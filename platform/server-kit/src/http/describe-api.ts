import type { Route } from "./route.ts";

type Api = {
  title: string;
  version: string;
  /** A summary is a sentence for who writes a program against the API. */
  routes: (Route & { summary?: string })[];
};

/** As OpenAPI, which agents read to find out what they can ask for. */
export function describeApi({ title, version, routes }: Api) {
  const paths: Record<string, Record<string, unknown>> = {};
  for (const { path, method, summary, openTo } of routes) {
    const parameters = [...path.matchAll(/:(\w+)/g)].map(([, name]) => ({
      name,
      in: "path",
      required: true,
      schema: { type: "string" },
    }));
    const operations = (paths[path.replace(/:(\w+)\*?/g, "{$1}")] ??= {});
    operations[method.toLowerCase()] = {
      summary,
      parameters,
      security: openTo === "anyone" ? [] : [{ sessionKey: [] }],
      responses: { default: { description: "The answer; of a refusal, its `detail` as JSON." } },
    };
  }
  return {
    openapi: "3.1.0",
    info: { title, version },
    components: {
      securitySchemes: { sessionKey: { type: "apiKey", in: "header", name: "X-Session-API-Key" } },
    },
    paths,
  };
}

export function describeApiAsPage({ title, version, routes }: Api): string {
  const rows = routes.map(
    ({ method, path, summary = "" }) =>
      `<tr><td>${method}</td><td><code>${path}</code></td><td>${summary}</td></tr>`,
  );
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>${title}</title>
<h1>${title} ${version}</h1>
<p>Send the session key in the header <code>X-Session-API-Key</code>. <a href="openapi.json">As JSON</a></p>
<table>${rows.join("\n")}</table>
</html>
`;
}
