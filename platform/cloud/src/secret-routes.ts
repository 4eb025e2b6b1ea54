/*
 * Works directly on the secrets array of the current organisation, with the name as the key.
 * Storing and deleting go through shared helpers, while renaming changes the found entry in place.
 * New and changed names must match the same pattern.
 */
import { z } from "zod";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { readBody } from "../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../server-kit/src/http/route.ts";
import { putItem, removeItem } from "../../server-kit/src/json/items.ts";
import { secretName } from "../../server-kit/src/secrets/secret-name.ts";
import { currentOrganization } from "./organization-memory.ts";

const name = z.string().regex(secretName);
/**
 * A missing description becomes null, so a PUT that leaves it out clears the old one.
 */
const description = z
  .string()
  .nullish()
  .transform((text) => text ?? null);
const NewSecret = z.object({ name, value: z.string().min(1), description });
const Renaming = z.object({ name, description });

/** Values come in and are handed to conversations, but never shown again. */
export const secretRoutes: Route[] = [
  jsonRoute("GET", "/api/v1/secrets/search", () => {
    const { secrets } = currentOrganization();
    const items = secrets.map(({ name, description }) => ({ name, description }));
    return { items, next_page_id: null };
  }),
  jsonRoute("POST", "/api/v1/secrets", async (request) => {
    const secret = await readBody(request, NewSecret);
    putItem(currentOrganization().secrets, "name", secret);
    return { name: secret.name, description: secret.description };
  }),
  jsonRoute("PUT", "/api/v1/secrets/:name", renameSecret),
  jsonRoute("DELETE", "/api/v1/secrets/:name", ({ params }) => {
    if (removeItem(currentOrganization().secrets, "name", params.name ?? "")) {
      return { success: true };
    }
    throw new ApiError(404, "Secret not found");
  }),
];

async function renameSecret(request: ApiRequest) {
  const change = await readBody(request, Renaming);
  // Taken once the body is read. No await follows, so no other request can take the name between
  // the test and the change.
  const { secrets } = currentOrganization();
  const secret = secrets.find((known) => known.name === request.params.name);
  if (!secret) throw new ApiError(404, "Secret not found");
  // The secret itself is left out of the test, so that a new description under the same name goes
  // through.
  if (secrets.some((other) => other !== secret && other.name === change.name)) {
    throw new ApiError(400, `There is a secret "${change.name}" already.`);
  }
  // Renaming has no value field, so the stored value stays.
  Object.assign(secret, change);
  return change;
}
