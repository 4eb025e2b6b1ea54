/*
 * Turns a list of routes into a description of the API, either as an OpenAPI object or as an HTML
 * page with a table. Both go through the routes in the order given and make the JSON schema of
 * what a route accepts with the same `toSchema`.
 */
import { z } from "zod";
import { escapeHtml } from "./escape-html.ts";
import type { Route } from "./route.ts";

export type DescribedRoute = Route & {
  /** A sentence for who writes a program against the API. */
  summary?: string;
  /** What the route takes as JSON. */
  accepts?: z.ZodType;
};

type Api = {
  title: string;
  version: string;
  routes: DescribedRoute[];
};

/**
 * With "input", a field that has a default is not listed as required. With "any", a type that JSON
 * Schema can't express accepts everything; otherwise zod would throw and there would be no
 * description at all.
 */
const toSchema = (accepts: z.ZodType) =>
  z.toJSONSchema(accepts, { io: "input", unrepresentable: "any" });

/** As OpenAPI, which agents read to find out what they can ask for. */
export function describeApi({ title, version, routes }: Api) {
  const paths: Record<string, Record<string, unknown>> = {};
  for (const { path, method, summary, accepts, openTo } of routes) {
    // For "/things/:id/files/:rest*" this gives the parameters `id` and `rest`, and the path below
    // becomes "/things/{id}/files/{rest}".
    const parameters = [...path.matchAll(/:(\w+)/g)].map(([, name]) => ({
      name,
      in: "path",
      required: true,
      schema: { type: "string" },
    }));
    // Routes with the same path share one entry, so that a GET doesn't push out the POST beside
    // it.
    const operations = (paths[path.replace(/:(\w+)\*?/g, "{$1}")] ??= {});
    operations[method.toLowerCase()] = {
      summary,
      parameters,
      ...(accepts && {
        requestBody: { content: { "application/json": { schema: toSchema(accepts) } } },
      }),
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

/** `introduction` is HTML. */
export function describeApiAsPage({ title, version, routes }: Api, introduction = ""): string {
  const rows = routes.map(({ method, path, summary = "", accepts }) => {
    // A schema may hold texts with "<" or "&", which would otherwise be read as markup.
    const body = accepts ? `<pre>${escapeHtml(JSON.stringify(toSchema(accepts)))}</pre>` : "";
    return `<tr><td>${method}</td><td><code>${path}</code></td><td>${escapeHtml(summary)}${body}</td></tr>`;
  });
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>${title}</title>
<h1>${title} ${version}</h1>
<p>Send the session key in the header <code>X-Session-API-Key</code>. <a href="openapi.json">As JSON</a></p>
${introduction}
<table>${rows.join("\n")}</table>
</html>
`;
}
