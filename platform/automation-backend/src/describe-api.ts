/*
 * Turns the list of routes into a description of the API, once as an OpenAPI document and once as
 * an HTML page. Both take the same routes, so a route added to the list appears in each.
 */
import type { Route } from "../../agent-server/src/http/route.ts";

/** A route with the sentence that the API's own description has for it. */
export type DescribedRoute = Route & { summary: string };

/** What agents read to find out how to create automations. */
export function describeApi(version: string, routes: DescribedRoute[]) {
  const paths: Record<string, Record<string, unknown>> = {};
  for (const { path, method, summary, openTo } of routes) {
    // OpenAPI writes parameters in braces: "/v1/events/:source" becomes "/v1/events/{source}", and
    // a star after the name is dropped. Routes that share a path are gathered in one object, keyed
    // by method.
    const operations = (paths[path.replace(/:(\w+)\*?/g, "{$1}")] ??= {});
    operations[method.toLowerCase()] = {
      summary,
      security: openTo === "anyone" ? [] : [{ sessionKey: [] }],
      responses: { default: { description: "The answer as JSON; of a refusal, its `detail`." } },
    };
  }
  return {
    openapi: "3.1.0",
    info: { title: "Velquin Automations", version },
    components: {
      securitySchemes: { sessionKey: { type: "apiKey", in: "header", name: "X-Session-API-Key" } },
    },
    paths,
  };
}

export function describeApiAsPage(version: string, routes: DescribedRoute[]): string {
  const rows = routes.map(
    ({ method, path, summary }) =>
      `<tr><td>${method}</td><td><code>${path}</code></td><td>${summary}</td></tr>`,
  );
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>Velquin Automations</title>
<h1>Velquin Automations ${version}</h1>
<p>Send the session key in the header <code>X-Session-API-Key</code>. <a href="openapi.json">As JSON</a></p>
<table>${rows.join("\n")}</table>
</html>
`;
}
