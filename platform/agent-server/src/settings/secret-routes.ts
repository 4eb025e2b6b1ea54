/*
 * Keeps named secrets in a state file, with their values sealed, and serves them over HTTP. Saving
 * checks the name and value before it seals and stores them, and the list gives names and
 * descriptions alone. A value is opened when it is asked for by name, through a lookup that is
 * also exported for use outside the routes.
 */
import { z } from "zod";
import type { StateFile } from "../../../server-kit/src/files/state-file.ts";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { ApiError, type ApiRequest, type Route } from "../../../server-kit/src/http/route.ts";
import { putItem, removeItem } from "../../../server-kit/src/json/items.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { secretName } from "../../../server-kit/src/secrets/secret-name.ts";

/**
 * Loose at the top, so unknown keys beside `secrets` outlast parsing, while unknown keys within an
 * entry are dropped.
 */
export const storedSecretsSchema = z.looseObject({
  secrets: z
    .array(z.object({ name: z.string(), description: z.string().nullish(), value: z.string() }))
    .default([]),
});

export type StoredSecrets = z.infer<typeof storedSecretsSchema>;

const writeSchema = z.object({
  name: z.string().min(1),
  value: z.string().min(1),
  description: z.string().nullish(),
});

export function secretRoutes(stored: StateFile<StoredSecrets>, secrets: SecretBox): Route[] {
  const listSecrets = () => ({
    secrets: stored.read().secrets.map(({ name, description }) => ({ name, description })),
  });

  async function saveSecret(request: ApiRequest) {
    // Every mismatch in shape gets the same 400. The value isn't trimmed, so spaces at its ends
    // are kept.
    const write = writeSchema.safeParse(await request.json());
    if (!write.success) throw new ApiError(400, "name and value are required");
    const { name, value, description } = write.data;
    if (!secretName.test(name)) {
      throw new ApiError(
        400,
        "The name of a secret starts with a letter and has up to 64 letters, digits and underscores.",
      );
    }
    // Sealed before the update, so the plaintext doesn't enter the state.
    const secret = { name, description, value: secrets.seal(value) };
    stored.update((state) => putItem(state.secrets, "name", secret));
    return { name, description };
  }

  function deleteSecret({ params }: ApiRequest) {
    stored.update((state) => {
      if (!removeItem(state.secrets, "name", params.name ?? "")) throw notFound();
    });
    return { deleted: true };
  }

  return [
    jsonRoute("GET", "/api/settings/secrets", listSecrets),
    jsonRoute("PUT", "/api/settings/secrets", saveSecret),
    jsonRoute("DELETE", "/api/settings/secrets/:name", deleteSecret),
    {
      method: "GET",
      path: "/api/settings/secrets/:name",
      // Written without `jsonRoute` because the body is the bare value, not JSON.
      handle({ params }) {
        const value = findSecret(stored, secrets, params.name ?? "");
        if (value === null) throw notFound();
        return { headers: { "Content-Type": "text/plain; charset=utf-8" }, body: value };
      },
    },
  ];
}

const notFound = () => new ApiError(404, "Secret not found");

/**
 * Null means either that no entry has this name or that its value can't be opened; the GET route
 * answers 404 to both.
 */
export function findSecret(
  stored: StateFile<StoredSecrets>,
  secrets: SecretBox,
  name: string,
): string | null {
  const secret = stored.read().secrets.find((candidate) => candidate.name === name);
  return secret ? secrets.open(secret.value) : null;
}
