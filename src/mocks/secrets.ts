/*
 * Keeps secrets in a map and answers the requests that list, read, write and delete them. The list
 * gives names and descriptions alone; a value leaves the map only through the request for one
 * name. Changes last until the module is loaded again.
 */
import type { SecretWrite } from "@velquin/agent-server-client";
import { http, HttpResponse } from "msw";
import { refuse } from "./refuse.ts";

const secrets = new Map<string, Omit<SecretWrite, "name">>([
  ["OpenAI_API_Key", { value: "sample-1", description: "OpenAI API Key" }],
  ["Google_Maps_API_Key", { value: "sample-1", description: "Google Maps API Key" }],
]);

export const secretHandlers = [
  http.get("*/api/settings/secrets", ({ request }) => {
    // The pattern also fits the addresses of other services that end alike.
    if (new URL(request.url).pathname.split("/").filter(Boolean).length > 3) return undefined;
    return HttpResponse.json({
      secrets: Array.from(secrets, ([name, { description }]) => ({ name, description })),
    });
  }),
  http.get<{ name: string }>("*/api/settings/secrets/:name", ({ params }) => {
    const secret = secrets.get(params.name);
    return secret ? HttpResponse.text(secret.value) : refuse(404, "Secret not found");
  }),
  http.put<never, SecretWrite>("*/api/settings/secrets", async ({ request }) => {
    const { name, value, description } = await request.json();
    // An empty text is refused like a missing one, so no write can leave an entry with an empty
    // value.
    if (!name || !value) return refuse(400, "name and value are required");
    // Replaces the whole entry: a write without a description drops the old one.
    secrets.set(name, { value, description });
    return HttpResponse.json({ name, description });
  }),
  http.delete<{ name: string }>("*/api/settings/secrets/:name", ({ params }) =>
    secrets.delete(params.name)
      ? HttpResponse.json({ deleted: true })
      : refuse(404, "Secret not found"),
  ),
];
