/*
 * Sends signed events over HTTP to a test service and counts the runs that they start. Most tests
 * go through openWithSource, which sets up one source and hands back a sender and a way to make
 * waiting automations. Together they cover keys, filters, signatures, repeated deliveries and the
 * setup of sources.
 */
import { createHmac } from "node:crypto";
import { expect, test } from "vitest";
import { openTestService } from "../open-test-service.ts";

const SECRET = "a secret of the sender";

async function openWithSource() {
  const service = await openTestService();
  await service.ask("POST", "/v1/webhooks", { name: "CI", source: "ci", webhook_secret: SECRET });
  const send = (event: unknown, headers: Record<string, string> = {}) => {
    // Signed and sent as the same text, because the signature covers the exact bytes of the body.
    const body = JSON.stringify(event);
    const signature = createHmac("sha256", SECRET).update(body).digest("hex");
    // The given headers come last, so a test can replace the signature with a wrong one.
    return service.ask("POST", "/v1/events/ci", body, { "X-Signature-256": signature, ...headers });
  };
  // Makes an automation that waits for the source, and returns a function that counts its runs so
  // far.
  const waitFor = async (on: string | string[], filter?: string) => {
    const trigger = { type: "event", source: "ci", on, filter };
    const { json } = await service.ask("POST", "/v1/preset/prompt", {
      name: String(on),
      prompt: "Look",
      trigger,
    });
    return async () => (await service.ask("GET", `/v1/${json.id}/runs`)).json.total;
  };
  return { ...service, send, waitFor };
}

test("a signed event starts each automation whose key and filter fit, once", async () => {
  const { send, waitFor } = await openWithSource();
  const fitting = await waitFor("build.*", "icontains(branch, 'MAIN') && glob(type, 'build.*')");
  const listed = await waitFor(["deploy.done", "build.failed"]);
  const otherKey = await waitFor("deploy.*");
  const otherBranch = await waitFor("*", "branch == 'next'");
  const runs = async () =>
    Promise.all([fitting, listed, otherKey, otherBranch].map((count) => count()));

  const event = { type: "build.failed", branch: "main" };
  const delivery = { "Webhook-Id": "1" };
  // The first two fit: "icontains" ignores case, so MAIN is found in main, and "build.failed"
  // stands in the second one's list. The third fails by its key, the fourth by its filter.
  expect(await send(event, delivery)).toEqual({ status: 202, json: { started: 2 } });
  expect(await runs()).toEqual([1, 1, 0, 0]);
  // The delivery id was noted together with the runs, so the same event under the same id begins
  // none.
  expect((await send(event, delivery)).json).toEqual({ started: 0 });
  // As long as a real hexadecimal signature, so it is refused for its content and not for its
  // length.
  expect((await send(event, { "X-Signature-256": "0".repeat(64) })).status).toBe(401);
  expect(await runs()).toEqual([1, 1, 0, 0]);
});

// These events carry no type, so the key is made from the header, joined with the action where
// there is one: "pull_request.opened", but plain "push".
test("an event of GitHub has its usual key", async () => {
  const { send, waitFor } = await openWithSource();
  const opened = await waitFor("pull_request.opened");
  const pushed = await waitFor("push");
  await send({ action: "opened" }, { "X-GitHub-Event": "issues" });
  await send({ action: "opened" }, { "X-GitHub-Event": "pull_request" });
  expect([await opened(), await pushed()]).toEqual([1, 0]);
  await send({ ref: "refs/heads/main" }, { "X-GitHub-Event": "push" });
  expect([await opened(), await pushed()]).toEqual([1, 1]);
});

test("a filter made to hold the service up harms only itself", async () => {
  const { send, waitFor, problems, ask } = await openWithSource();
  // Each step doubles the list, so sixty of them would make 2^60 entries.
  const endless = await waitFor("*", Array(60).fill("[@, @][]").join(" | "));
  const other = await waitFor("*", "branch");
  const sent = send({ type: "build", branch: "main" });
  // The event is still being evaluated at this point, and the service must answer other requests
  // meanwhile.
  const before = performance.now();
  await ask("GET", "/v1");
  expect(performance.now() - before).toBeLessThan(500);
  // When the filters fail together they are asked one by one, so the harmless one still gets its
  // finding.
  expect((await sent).json).toEqual({ started: 1 });
  expect([await endless(), await other()]).toEqual([0, 1]);
  expect(problems).toEqual([expect.stringContaining("too long")]);
  // The endless filter is resting now and counts as not holding, without being asked again.
  expect((await send({ type: "build", branch: "main" })).json).toEqual({ started: 1 });
}, 20_000);

test("nothing that a stranger writes puts a filter out of work", async () => {
  const { send, waitFor, problems } = await openWithSource();
  await waitFor("*", "glob(comment, '*please*look*at*this*')");
  // 70,000 characters that hold the first words of the pattern again and again but never "this",
  // so a match fails only after a long search.
  expect((await send({ comment: "please look at".repeat(5000) })).json).toEqual({ started: 0 });
  expect((await send({ comment: "please, look at this" })).json).toEqual({ started: 1 });
  expect(problems).toEqual([]);
});

test("an event that Slack repeats starts nothing more", async () => {
  const { ask } = await openTestService();
  const source = { source: "slack", signature_scheme: "slack_v0", webhook_secret: SECRET };
  await ask("POST", "/v1/webhooks", { name: "Slack", ...source });
  const trigger = { type: "event", source: "slack", on: "*" };
  await ask("POST", "/v1/preset/prompt", { name: "Answer", prompt: "Answer", trigger });
  const body = JSON.stringify({ type: "event_callback", event_id: "Ev1" });
  // The time is part of what is signed, so the repeat has a signature of its own and shares only
  // its event_id with the first.
  const send = async (secondsAgo: number) => {
    const time = Math.floor(Date.now() / 1000) - secondsAgo;
    const signature = createHmac("sha256", SECRET).update(`v0:${time}:${body}`).digest("hex");
    const answer = await ask("POST", "/v1/events/slack", body, {
      "X-Slack-Request-Timestamp": String(time),
      "X-Slack-Signature": `v0=${signature}`,
    });
    return answer.json;
  };
  // Ten seconds old is well within the 300 that are allowed.
  expect(await send(10)).toEqual({ started: 1 });
  expect(await send(0)).toEqual({ started: 0 });
});

test("a source's secret is shown once, when it was made here", async () => {
  const { ask } = await openTestService();
  const made = await ask("POST", "/v1/webhooks", { name: "Shop", source: "shop" });
  expect(made.json).toMatchObject({
    webhook_url: "http://automations.example/api/automation/v1/events/shop",
    webhook_secret: expect.stringMatching(/^[\da-f]{64}$/),
  });
  const list = JSON.stringify((await ask("GET", "/v1/webhooks")).json);
  // Not even a field name may contain the word.
  expect(list).not.toMatch(/secret/i);
  expect((await ask("POST", "/v1/webhooks", { name: "Shop", source: "shop" })).status).toBe(409);
  // The first expression breaks off after its operator. The second secret has no base64 character,
  // though its scheme reads the key as base64.
  for (const unreadable of [
    { event_key_expr: "kind ==" },
    { signature_scheme: "standard_webhooks", webhook_secret: "密码密码密码密码" },
  ]) {
    const till = { name: "Till", source: "till", ...unreadable };
    expect((await ask("POST", "/v1/webhooks", till)).status).toBe(422);
  }
  // The refused sources have left nothing behind.
  expect((await ask("GET", "/v1/capabilities")).json.eventSources).toEqual(["shop"]);
});
