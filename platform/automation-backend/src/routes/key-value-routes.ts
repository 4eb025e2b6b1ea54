/*
 * Serves each automation's key-value store under two paths: users name an automation in the query,
 * scripts come with a token made for theirs. Both sets of routes come from storeRoutes and differ
 * in the function that finds the automation and checks access. Values are kept encrypted, and as
 * the JSON text that was sent. One version counts the writes to a whole store, so a writer can
 * notice that another came first.
 */
import { z } from "zod";
import type { DescribedRoute } from "../../../server-kit/src/http/describe-api.ts";
import { parseJson } from "../../../server-kit/src/http/read-json.ts";
import { readText } from "../../../server-kit/src/http/read-text.ts";
import { ApiError, type ApiRequest } from "../../../server-kit/src/http/route.ts";
import { keyCheck } from "../../../server-kit/src/http/session-key.ts";
import { API_PREFIX, findAutomation, pageOf, type Context } from "../context.ts";
import { keyValuePath, keyValueToken } from "../key-value-access.ts";
import { readChecked, refuse } from "../read-checked.ts";

const MAX_BATCH_BYTES = 32_000_000;
/**
 * 256 times 1024, counted in bytes of the JSON text before it is encrypted.
 */
const MAX_VALUE_BYTES = 262_144;

/** No address leads to the first two, and the database would give the others back as other keys. */
const isKey = (text: string) => !/^\.{1,2}$|\p{Cs}/u.test(text) && !text.includes("\0");

const Batch = z.object({
  if_version: z
    .int()
    .nullish()
    .describe("The `version` that was read. Nothing is written when the store has another by now."),
  operations: z.array(
    z.object({
      op: z.literal("set"),
      key: z.string().min(1).max(500).refine(isKey, {
        error: 'A key is neither "." nor "..", and has no zero characters in it.',
      }),
      value: z.unknown().describe("Any JSON."),
      xx: z.boolean().default(false).describe("Whether the key has to be there already."),
    }),
  ),
});

/** The users' way into the store of any automation, and the scripts' into their own. */
export function keyValueRoutes(context: Context): DescribedRoute[] {
  const ofAnyAutomation = ({ query }: ApiRequest) =>
    findAutomation(context, query.get("automation_id") ?? "").id;

  function ofOwnAutomation({ params: { id = "" }, headers }: ApiRequest) {
    // The expected token is derived from the id in the path, so a token for one automation fails
    // on the path of another. It is compared before the lookup, so without the right token an
    // unknown id gets the same 401 as a known one.
    const isToken = keyCheck(`Bearer ${keyValueToken(context.secrets, id)}`);
    if (!isToken(headers.authorization)) throw new ApiError(401, "Invalid API key");
    return findAutomation(context, id).id;
  }

  return [
    ...storeRoutes(context, `${API_PREFIX}/v1/kv`, ofAnyAutomation),
    ...storeRoutes(context, keyValuePath(":id"), ofOwnAutomation).map((route) => ({
      ...route,
      openTo: "anyone" as const,
    })),
  ];
}

/**
 * Each handler has to call automationOf before it touches the store: for the scripts' routes, that
 * call is where the token is checked.
 */
function storeRoutes(
  { store, secrets }: Context,
  path: string,
  automationOf: (request: ApiRequest) => string,
): DescribedRoute[] {
  const { keyValues } = store;

  function openValue(key: string, sealed: string): string {
    const value = secrets.open(sealed);
    // Null means that the value couldn't be decrypted. A stored JSON null comes out as the text
    // "null" and passes.
    if (value !== null) return value;
    throw new ApiError(
      500,
      `The value of "${key}" was encrypted with another AUTOMATION_KV_SECRET. Start the automations with that one, or have the script write the value anew.`,
    );
  }

  return [
    {
      method: "GET",
      path,
      summary: "The keys in the store of an automation.",
      handle: (request) => ({ json: keyValues.page(automationOf(request), ...pageOf(request)) }),
    },
    {
      method: "GET",
      path: `${path}/:key`,
      summary: "What is stored under a key, and the `version` of the whole store.",
      handle(request) {
        const automationId = automationOf(request);
        const entry = keyValues.find(automationId, request.params.key ?? "");
        if (!entry) throw new ApiError(404, "Key not found");
        const { key, sealedValue, updatedAt } = entry;
        const version = keyValues.versionOf(automationId);
        const rest = JSON.stringify({ key, version, updated_at: updatedAt });
        // The answer is put together as text, because parsing the value would change it, 1.0 to 1
        // for example. `rest` loses its opening brace, so {"key":"a","version":3} continues the
        // object as "key":"a","version":3}.
        return {
          headers: { "Content-Type": "application/json" },
          body: `{"value":${openValue(key, sealedValue)},${rest.slice(1)}`,
        };
      },
    },
    {
      method: "POST",
      path: `${path}/batch`,
      summary: "Writes values into the store of an automation: all of them, or none.",
      accepts: Batch,
      async handle(request) {
        // Comes before the body is read, so a request without access is refused before up to 32 MB
        // are taken in.
        const automationId = automationOf(request);
        // The body is read once as text and used twice: parsed for the checks, and as it stands to
        // cut out each value exactly as written.
        const text = await readText(request.body, MAX_BATCH_BYTES);
        const batch = await readChecked({ json: async () => parseJson(text) }, Batch);
        const values = keyValues.readValues(text);
        // The parsed operations and the raw values are matched by position, so both must keep the
        // order of the body.
        const entries = batch.operations.map(({ key, xx }, index) => {
          const value = values[index] ?? null;
          if (value === null) throw missingValue(index);
          // Bytes and not characters: an "é" counts as two.
          if (Buffer.byteLength(value) > MAX_VALUE_BYTES) {
            throw new ApiError(413, `The value of "${key}" is larger than 256 KB.`);
          }
          return { key, xx, sealedValue: secrets.seal(value) };
        });
        return { json: { version: write(automationId, entries, batch.if_version) } };
      },
    },
  ];

  // Used above, after whose return it stands: a function declaration is hoisted, while a const in
  // this place would never be set.
  function write(
    automationId: string,
    entries: { key: string; xx: boolean; sealedValue: string }[],
    expected: number | null | undefined,
  ): number {
    // Comparing the version and writing happen in one step, so no other write can come between
    // them. A throw on a later entry also takes back the earlier ones.
    return store.atOnce(() => {
      const version = keyValues.versionOf(automationId);
      // Both null and undefined mean that the caller doesn't care about the version; 0 is a real
      // one and is compared.
      if (expected != null && expected !== version) {
        throw new ApiError(409, "The store has changed since it was read. Read it again.");
      }
      // An empty batch changes nothing, so the version stays and other writers' if_version still
      // holds.
      if (entries.length === 0) return version;
      for (const { key, xx, sealedValue } of entries) {
        if (xx && !keyValues.find(automationId, key)) throw new ApiError(404, "Key not found");
        // All entries get the same number: a batch of 150 on version 4 makes version 5, not 154.
        keyValues.write(automationId, { key, sealedValue }, version + 1);
      }
      return version + 1;
    });
  }
}

/**
 * Names the operation by its place, counted from 0: the third one without a value is reported as
 * operations[2].value.
 */
const missingValue = (index: number) => {
  const field = `operations[${index}].value`;
  return refuse([{ field, code: "value_error", message: `"${field}" is missing.` }]);
};
