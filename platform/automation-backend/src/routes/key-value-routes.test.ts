/*
 * Tests the key-value store over HTTP, both as a user with the session key and as a script with
 * its own token. It covers batches that are written whole or not at all, values that come back
 * letter for letter, and a token that opens one store only. Each test opens its own service, and
 * the automations it needs are made through the API.
 */
import { expect, test } from "vitest";
import { keyValueToken } from "../key-value-access.ts";
import { openSecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { openTestService } from "../open-test-service.ts";

const TRIGGER = { type: "event", source: "ci", on: "*" };
const set = (key: string, value: unknown) => ({ op: "set", key, value });

/**
 * The secret has to be the one that `authorized` seals its tokens with, or the scripts' requests
 * would be refused.
 */
async function openStores() {
  const service = await openTestService({
    AUTOMATION_KV_SECRET: "secret",
    AUTOMATION_LOCAL_API_KEY: "key",
  });
  const asUser = (method: string, path: string, body?: unknown) =>
    service.ask(method, path, body, { "X-Session-API-Key": "key" });
  const add = async (): Promise<string> =>
    (await asUser("POST", "/v1/preset/prompt", { name: "A", prompt: "x", trigger: TRIGGER })).json
      .id;
  return { ...service, asUser, add };
}

test("an edit of many keys is refused whole when a run has written since they were read", async () => {
  const { ask, asUser, add } = await openStores();
  const id = await add();
  const store = (path: string) => `/v1/kv${path}?automation_id=${id}`;
  const asScript = (operations: unknown[]) =>
    ask("POST", `/v1/${id}/kv/batch`, { operations }, authorized(id));
  // Padded to three digits so that the order of the names is that of the numbers; unpadded, k10
  // would sort before k2.
  const keys = Array.from({ length: 150 }, (_, index) => `k${String(index).padStart(3, "0")}`);
  await asScript(keys.map((key) => set(key, 0)));
  expect((await asUser("GET", `${store("")}&limit=100`)).json).toEqual({
    keys: keys.slice(0, 100),
    total: 150,
  });

  // The version belongs to the whole store, so reading k007 is enough to notice the later write to
  // k149.
  const { version } = (await asUser("GET", `${store("/k007")}&meta=true`)).json;
  await asScript([set("k149", "from the run")]);
  const edit = (if_version: number) =>
    asUser("POST", store("/batch"), {
      if_version,
      operations: keys.map((key) => ({ ...set(key, "edited"), xx: true })),
    });
  expect((await edit(version)).status).toBe(409);
  expect((await asUser("GET", store("/k149"))).json.value).toBe("from the run");
  expect((await asUser("GET", store("/k000"))).json.value).toBe(0);

  // The run's batch raised the version by one, so the same edit passes with the next number.
  expect((await edit(version + 1)).status).toBe(200);
  // The first operation is fine and the second isn't, in this batch and the next. That k000 is
  // still "edited" below shows that nothing of either was kept.
  const partly = { operations: [set("k000", 1), { ...set("new", 1), xx: true }] };
  expect((await asUser("POST", store("/batch"), partly)).status).toBe(404);
  // As JSON the text has two quotes around it, which makes 262,146 bytes, just over the limit of
  // 262,144.
  const tooLarge = { operations: [set("k000", 1), set("k001", "x".repeat(262_144))] };
  expect((await asUser("POST", store("/batch"), tooLarge)).status).toBe(413);
  expect((await asUser("GET", store("/k000"))).json).toMatchObject({
    value: "edited",
    version: version + 2,
  });
});

// Values that parsing and writing again would alter: the long number loses digits, 1.0 becomes 1,
// -0 becomes 0, number-like keys move to the front and 1E400 ends up as null.
test.each([
  '{"id":1234567890123456789,"10":1.0,"2":-0}',
  '"\\u0000 \\ud800 é"',
  "[1E400,null]",
  "null",
])("%s comes back as it was written", async (value) => {
  const { address, asUser, add } = await openStores();
  const query = `automation_id=${await add()}`;
  const written = await asUser(
    "POST",
    `/v1/kv/batch?${query}`,
    `{"operations":[{"op":"set","key":"a/b","value":${value}}]}`,
  );
  expect(written).toEqual({ status: 200, json: { version: 1 } });
  // Fetched directly to get at the raw text, since a parsed answer would hide such changes. The
  // slash in the key is sent as %2F, so it stays part of one path segment.
  const answer = await fetch(`${address}/api/automation/v1/kv/a%2Fb?${query}`, {
    headers: { "X-Session-API-Key": "key" },
  });
  expect(await answer.text()).toContain(`{"value":${value},"key":"a/b"`);
});

test("the token of a script opens its own store alone", async () => {
  const { ask, add } = await openStores();
  const [own, other] = [await add(), await add()];
  expect((await ask("GET", `/v1/${own}/kv`, undefined, authorized(own))).status).toBe(200);
  // Another automation's store, the users' way into its own store, and the automation itself: the
  // token is refused at all three.
  for (const path of [`/v1/${other}/kv`, `/v1/kv?automation_id=${own}`, `/v1/${own}`]) {
    expect((await ask("GET", path, undefined, authorized(own))).status).toBe(401);
  }
});

const authorized = (automationId: string) => ({
  Authorization: `Bearer ${keyValueToken(openSecretBox("secret"), automationId)}`,
});
