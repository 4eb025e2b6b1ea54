/*
 * Lists the provider connections in the settings and adds new ones. A POST is checked against a
 * schema, its key is sealed and the record joins the stored list. Both routes answer through the
 * same mapping, which puts a flag in place of the key, so a response carries neither its plaintext
 * nor its sealed form.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import type { ProviderConnection } from "@velquin/agent-server-client";
import type { StateFile } from "../../../server-kit/src/files/state-file.ts";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import type { ApiRequest, Route } from "../../../server-kit/src/http/route.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import type { StoredSettings } from "./stored-settings.ts";

const requiredText = z.string().trim().min(1);

const createSchema = z.object({
  display_name: requiredText,
  provider: requiredText,
  api_key: requiredText,
  base_url: z.string().trim().nullish(),
});

export function providerConnectionRoutes(
  settings: StateFile<StoredSettings>,
  secrets: SecretBox,
): Route[] {
  // Every stored field but `api_key` goes out as it is, so a further secret field would have to be
  // taken out here too. The flag is also false for a stored key that can't be opened.
  const describe = ({
    api_key,
    ...connection
  }: StoredSettings["provider_connections"][number]): ProviderConnection => ({
    ...connection,
    api_key_set: secrets.open(api_key) !== null,
  });

  async function createConnection(request: ApiRequest) {
    const { display_name, provider, api_key, base_url } = await readBody(request, createSchema);
    // A blank `base_url` such as "  " is trimmed to "" by the schema and stored as null, like a
    // missing one.
    const connection = {
      id: randomUUID(),
      display_name,
      provider,
      base_url: base_url || null,
      api_key: secrets.seal(api_key),
    };
    settings.update((state) => state.provider_connections.push(connection));
    return describe(connection);
  }

  return [
    jsonRoute("GET", "/api/llm/provider-connections", () =>
      settings.read().provider_connections.map(describe),
    ),
    jsonRoute("POST", "/api/llm/provider-connections", createConnection),
  ];
}
