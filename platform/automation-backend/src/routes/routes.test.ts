/*
 * Drives the service through its routes, with a service opened for each test. Automations,
 * scripts, drafts, factories and runs are followed through several requests, where the id from one
 * answer builds the path of the next, so the order of calls within a test matters. Refusals are
 * checked by their status and often by the field that they name. Two tests pass settings: one
 * points the service at a damaged database, the other opens the control by which answers and runs
 * are planned.
 */
import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { gunzipSync, gzipSync } from "node:zlib";
import { expect, onTestFinished, test } from "vitest";
import { openTestService } from "../open-test-service.ts";

const DAILY = { type: "cron", schedule: "0 9 * * *", timezone: "Europe/Berlin" };
/**
 * Accepted as it stands, so that a refusal further down comes from the one part that a case
 * changes or leaves out.
 */
const SUMMARY = { name: "Summary", prompt: "Sum it up", trigger: DAILY };

test("an automation is made, changed, run by hand, and deleted with its runs", async () => {
  const { ask } = await openTestService();
  const repos = [{ url: "acme/app", provider: "github" }];
  const made = await ask("POST", "/v1/preset/prompt", { ...SUMMARY, repos });
  expect(made).toMatchObject({
    status: 201,
    json: {
      enabled: true,
      state: "ACTIVE",
      timezone: "Europe/Berlin",
      preset_metadata: { preset_type: "prompt", prompt: "Sum it up", repos },
    },
  });
  const path = `/v1/${made.json.id}`;

  // The empty `repos` takes the repositories away, and the metadata is expected without them
  // below, while the prompt stays.
  const changed = await ask("PATCH", path, { enabled: false, tags: ["daily"], repos: [] });
  expect(changed.json).toMatchObject({ state: "INACTIVE", disabled_detail: { source: "user" } });
  // The zone is sent beside the trigger and not in it. It has to arrive there all the same, with
  // the type and the schedule left as they were.
  const moved = await ask("PATCH", path, { timezone: "Asia/Tokyo" });
  expect(moved.json.trigger).toEqual({ ...DAILY, timezone: "Asia/Tokyo" });
  expect(changed.json.preset_metadata).toEqual({ preset_type: "prompt", prompt: "Sum it up" });
  expect((await ask("GET", "/v1/tags")).json).toEqual({ tags: [{ tag: "daily", count: 1 }] });
  expect((await ask("GET", "/v1?tag=other")).json).toEqual({ automations: [], total: 0 });

  const run = await ask("POST", `${path}/dispatch`);
  expect(run).toMatchObject({ status: 201, json: { status: "PENDING", conversation_id: null } });
  // A cancel works once: the first ends the run, the second finds it ended and gets 409. The list
  // then counts a single run, as CANCELLED.
  expect((await ask("POST", `/v1/runs/${run.json.id}/cancel`)).json.status).toBe("CANCELLED");
  expect((await ask("POST", `/v1/runs/${run.json.id}/cancel`)).status).toBe(409);
  expect((await ask("GET", `${path}/runs`)).json).toMatchObject({
    total: 1,
    status_counts: { CANCELLED: 1 },
  });

  expect((await ask("DELETE", path)).status).toBe(204);
  // The path of the runs answers 404 for the automation itself, rather than an empty list.
  expect(await ask("GET", `${path}/runs`)).toEqual({
    status: 404,
    json: { detail: "Automation not found" },
  });
});

// Each case breaks one field. The whole list of fields is compared, so a second complaint about
// the same request would fail the test too. The schedules are ones that look right at first: six
// parts instead of five, a nickname, and 30 February, a day that never comes.
test.each([
  [{ ...SUMMARY, trigger: { ...DAILY, schedule: "0 0 9 * * *" } }, "trigger.schedule"],
  [{ ...SUMMARY, trigger: { ...DAILY, schedule: "@daily" } }, "trigger.schedule"],
  [{ ...SUMMARY, trigger: { ...DAILY, schedule: "0 9 30 2 *" } }, "trigger.schedule"],
  [{ ...SUMMARY, trigger: { ...DAILY, timezone: "Mars/Olympus" } }, "trigger.timezone"],
  [{ ...SUMMARY, timezone: "Mars/Olympus" }, "timezone"],
  [
    { ...SUMMARY, trigger: { type: "event", source: "ci", on: "*", filter: "a ==" } },
    "trigger.filter",
  ],
  [
    { ...SUMMARY, trigger: { type: "event", source: "ci", on: "*", filter: "a || unknown(b)" } },
    "trigger.filter",
  ],
  [{ ...SUMMARY, repos: [{ url: "" }] }, "repos[0].url"],
  [{ trigger: DAILY, prompt: "x" }, "name"],
])("%j is refused at %s", async (request, field) => {
  const { ask } = await openTestService();
  const answer = await ask("POST", "/v1/preset/prompt", request);
  expect(answer.status).toBe(422);
  expect(answer.json.errors.map((error: { field: string }) => error.field)).toEqual([field]);
});

test("a script needs its bundle, and gives it back as it came", async () => {
  const { ask, download } = await openTestService();
  // Compressed text and no tar archive, which is enough here: the bytes only have to come back
  // unchanged.
  const bundle = gzipSync("archive");
  const script = { name: "Script", trigger: DAILY, entrypoint: "python3 main.py" };
  const missing = { ...script, tarball_path: "vq-internal://uploads/other" };
  expect((await ask("POST", "/v1", missing)).json.errors[0].field).toBe("tarball_path");

  const upload = await ask("POST", "/v1/uploads?name=a%20b", bundle, {
    "Content-Type": "application/gzip",
  });
  // The name arrives as "a b" once the query is decoded, and stands encoded again in the path. The
  // 36 characters after it are hex digits and hyphens, the length of a UUID.
  expect(upload.json.tarball_path).toMatch(
    /^vq-internal:\/\/uploads\/a%20b-[\da-f-]{36}\.tar\.gz$/,
  );
  // The answer to the upload brings the `tarball_path`, which is all that the script was still
  // lacking.
  const made = await ask("POST", "/v1", { ...script, ...upload.json });
  expect(made.json).toMatchObject({ prompt: null, entrypoint: "python3 main.py" });
  expect(await download(`/v1/${made.json.id}/tarball`)).toEqual(bundle);
});

test("one automation can't put the lists of all out of work", async () => {
  const { ask } = await openTestService();
  // 2000 arrays, one inside the other. This is valid JSON, so the refusal has to come from a check
  // of the depth. The list is asked for afterwards to show that it still works.
  const template: unknown = JSON.parse("[".repeat(2000) + "]".repeat(2000));
  const answer = await ask("POST", "/v1/preset/prompt", { ...SUMMARY, template });
  expect(answer).toMatchObject({ status: 422, json: { detail: expect.stringContaining("deep") } });
  expect((await ask("GET", "/v1?in_factory=false")).status).toBe(200);
});

test("a draft tells what it lacks, and is tried out by an automation of its own", async () => {
  const { ask } = await openTestService();
  // A draft without a prompt is stored all the same. The lack is told in the answer, and refused
  // only at the dispatch.
  const made = await ask("POST", "/v1/drafts", { draft: { name: "Later", trigger: DAILY } });
  expect(made.json).toMatchObject({
    dispatchable: false,
    validation_errors: [{ field: "prompt", message: "A prompt is required." }],
  });
  const path = `/v1/drafts/${made.json.id}`;
  expect(await ask("POST", `${path}/dispatch`)).toMatchObject({
    status: 422,
    json: { detail: { message: "Draft is not dispatchable", errors: [{ field: "prompt" }] } },
  });

  await ask("PATCH", path, { draft: SUMMARY });
  // Both dispatches of the draft use one automation, which is disabled and in the state DRAFT, so
  // that trying it out switches no trigger on. The draft names the run of the later dispatch.
  const first = await ask("POST", `${path}/dispatch`);
  const second = await ask("POST", `${path}/dispatch`, { event_payload: { a: 1 } });
  expect(second.json.automation_id).toBe(first.json.automation_id);
  expect((await ask("GET", `/v1/${first.json.automation_id}`)).json).toMatchObject({
    enabled: false,
    state: "DRAFT",
  });
  expect((await ask("GET", "/v1/drafts")).json).toMatchObject({
    total: 1,
    drafts: [{ dispatchable: true, lastTestRunId: second.json.id }],
  });
});

test("a trigger with events that its source never sends is told, not refused", async () => {
  const { ask } = await openTestService();
  // The pattern `pull_request.*` passes, and only `membership.added` is complained about.
  // Validation calls the trigger invalid, yet an automation with the same one is made with 201.
  const trigger = { type: "event", source: "github", on: ["pull_request.*", "membership.added"] };
  expect((await ask("POST", "/v1/validate", { draft: { trigger } })).json).toEqual({
    valid: false,
    errors: [
      {
        field: "trigger.on",
        code: "event_type_not_delivered",
        message: "This deployment cannot parse 'membership.added' events from GitHub.",
      },
    ],
  });
  expect((await ask("POST", "/v1/preset/prompt", { ...SUMMARY, trigger })).status).toBe(201);
});

test("a factory goes only when no automation is left in it", async () => {
  const { ask } = await openTestService();
  // The blanks around the name are cut off before it is stored.
  const { json: factory } = await ask("POST", "/v1/factories", { name: " Releases " });
  expect(factory).toEqual({ id: expect.any(String), name: "Releases", automation_count: 0 });
  const lost = await ask("POST", "/v1/preset/prompt", { ...SUMMARY, factory_id: "other" });
  expect(lost.json.errors[0].field).toBe("factory_id");
  // The factory that is refused for an automation is merely reported for a draft, which is kept
  // but can't be dispatched.
  const draft = await ask("POST", "/v1/drafts", { draft: { ...SUMMARY, factory_id: "other" } });
  expect(draft.json).toMatchObject({
    dispatchable: false,
    validation_errors: [{ field: "factory_id" }],
  });

  const { json: automation } = await ask("POST", "/v1/preset/prompt", SUMMARY);
  await ask("PATCH", `/v1/${automation.id}`, { factory_id: factory.id });
  const path = `/v1/factories/${factory.id}`;
  expect((await ask("GET", path)).json.automation_count).toBe(1);
  expect((await ask("DELETE", path)).status).toBe(409);
  // An explicit null takes the automation out of its factory. After that the same DELETE that was
  // answered with 409 goes through.
  await ask("PATCH", `/v1/${automation.id}`, { factory_id: null });
  expect((await ask("DELETE", path)).status).toBe(204);
  expect((await ask("GET", "/v1/factories")).json.factories).toEqual([]);
});

test("the prompt can be had as an archive that tar reads", async () => {
  const { ask, download } = await openTestService();
  const { json } = await ask("POST", "/v1/preset/prompt", SUMMARY);
  const archive = gunzipSync(await download(`/v1/${json.id}/tarball`));
  // Tar works in blocks of 512 bytes: the header of the first file begins with its name at byte 0,
  // and the content follows at byte 512. "prompt.md" and "Sum it up" are nine characters each,
  // hence 0 to 9 and 512 to 521.
  expect(archive.subarray(0, 9).toString()).toBe("prompt.md");
  expect(archive.subarray(512, 521).toString()).toBe("Sum it up");
});

test("a damaged database is told, and left as it is", async () => {
  const folder = await mkdtemp(join(tmpdir(), "damaged-"));
  onTestFinished(() => rm(folder, { recursive: true, maxRetries: 5 }));
  const path = join(folder, "automations.db");
  // 1500 bytes of text, longer than the 100 bytes of a SQLite header, so that the file can't pass
  // for an empty database.
  await writeFile(path, "not a database ".repeat(100));
  const { ask } = await openTestService({ AUTOMATION_DB_URL: `sqlite+aiosqlite:///${path}` });
  // The service opens in spite of the damage. Its health is answered with 200 and tells the
  // trouble in the body, while a route that needs the store answers 503.
  expect(await ask("GET", "/health")).toMatchObject({ status: 200, json: { status: "error" } });
  expect(await ask("GET", "/v1")).toMatchObject({
    status: 503,
    json: { detail: expect.stringContaining("damaged") },
  });
  expect(await readFile(path, "utf8")).toContain("not a database");
});

test("a test plans answers, capabilities and runs", async () => {
  const { ask, control } = await openTestService({ STAND_IN_CONTROL: "1" });
  // The planned answer serves one request. The first POST gets it, and the same POST right after
  // it reaches the service and makes an automation.
  await control("POST", "answers", { method: "POST", path: "/v1/*", status: 422, body: { a: 1 } });
  expect(await ask("POST", "/v1/preset/prompt", SUMMARY)).toEqual({ status: 422, json: { a: 1 } });
  const { id } = (await ask("POST", "/v1/preset/prompt", SUMMARY)).json;
  await control("PATCH", "capabilities", { ready: false });
  expect((await ask("GET", "/v1/capabilities")).json).toMatchObject({ ready: false });
  const run = { id: "r1", automation_id: id, status: "RUNNING", current_phase: "Cloning" };
  await control("POST", "runs", run);
  expect((await ask("GET", `/v1/${id}/runs`)).json.runs).toMatchObject([run]);
  // One that has ended is at nothing any more.
  await control("POST", "runs", { ...run, status: "FAILED", completed_at: "2026-01-01T00:00:00Z" });
  const [failed] = (await ask("GET", `/v1/${id}/runs`)).json.runs;
  expect(failed).toMatchObject({ status: "FAILED", current_phase: null });
});
