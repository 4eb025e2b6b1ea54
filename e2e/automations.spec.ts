/*
 * Tests what automations do on the server when a schedule, a signed event or a direct request
 * starts them. Most requests go straight to the web API through one helper, which also uploads
 * scripts and waits for a run to reach a given state. The browser is used where a person would be:
 * to talk to an agent, to add event sources and to edit stored values. Runs are asynchronous, so
 * their results are polled and then compared with what the service and the page say.
 */
import { execFileSync } from "node:child_process";
import { createHmac } from "node:crypto";
import { mkdtemp, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, type Page } from "@playwright/test";
import { ConversationClient } from "@velquin/agent-server-client";
import type { Surroundings } from "./create-surroundings.ts";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

/**
 * Other fields stay unknown, as tests compare them by matching. The conversation can be null, so
 * it must not be relied on for each run.
 */
type Run = Record<string, unknown> & { id: string; conversation_id: string | null };

/** What an agent or a script asks of the service, with nothing but web requests. */
function openAutomations({ address, sessionApiKey, home }: Surroundings) {
  async function ask(method: string, path: string, body?: BodyInit) {
    const headers = { "X-Session-API-Key": sessionApiKey };
    const answer = await fetch(`${address}/api/automation/v1${path}`, { method, headers, body });
    // A 204 answer has no body, and parsing it as JSON would throw.
    return answer.status === 204 ? null : answer.json();
  }
  // Index 0 is taken as the newest run by those who call this.
  const runsOf = async (id: string): Promise<Run[]> => (await ask("GET", `/${id}/runs`)).runs;
  return {
    ask,
    runsOf,
    /** Returns what an automation says of its script. */
    uploadScript: async (code: string) => {
      // A fresh folder for each upload keeps one script's main.py from replacing another's.
      const folder = await mkdtemp(join(home, "bundle-"));
      await writeFile(join(folder, "main.py"), code);
      // Writes the archive to standard output. With -C the file lies at the archive's root, where
      // "python3 main.py" finds it without a path.
      const bundle = execFileSync("tar", ["-czf", "-", "-C", folder, "main.py"]);
      const { tarball_path } = await ask("POST", "/uploads?name=script", new Uint8Array(bundle));
      // Shaped to be spread into the body of a new automation.
      return { tarball_path, entrypoint: "python3 main.py" };
    },
    // A call without a body still sends "{}", a valid JSON object.
    post: (path: string, body: object = {}) => ask("POST", path, JSON.stringify(body)),
    /** Waits for the newest run. */
    ends: (id: string, expected: Record<string, unknown>) =>
      expect.poll(async () => (await runsOf(id))[0], { timeout: 120_000 }).toMatchObject(expected),
  };
}

test("an agent makes an automation, which works while no page is open", async ({
  context,
  stack,
}) => {
  const page = await context.newPage();
  await settleIn(stack, page);
  const { ask, post, runsOf, ends } = openAutomations(stack);
  const automation = {
    name: "Morning count",
    prompt:
      'run: echo $((40 + 2)) files\ncall: finish {"status":"partial_success","message":"42 files, 1 unread."}',
    trigger: { type: "cron", schedule: "* * * * *", timezone: "Europe/Berlin" },
  };
  await page.goto("/");
  // The automation goes into the command as JSON, which writes the prompt's line break as \n. The
  // command thus stays on one line, and the inner "call:" is not taken for a line of this message.
  // The single quotes keep the shell from working out $((40 + 2)) before the run does.
  await page.getByTestId("chat-input").fill(
    `Each minute, count my files and tell me.
run: curl -fsS --retry 60 --retry-delay 1 "${stack.address}/api/automation/v1/preset/prompt" -H "X-Session-API-Key: $VELQUIN_AUTOMATION_API_KEY" -H "Content-Type: application/json" -d '${JSON.stringify(automation)}'`,
  );
  await page.keyboard.press("Enter");
  await expect(page.getByTestId("agent-message")).toHaveText(/I have followed/);
  // Takes the first automation in the list and throws if there is none.
  const {
    automations: [{ id }],
  } = await ask("GET", "");
  // Closed before the run is awaited, so no open page can have a part in it.
  await page.close();

  // The agent's "partial_success" still counts as a completed run, and its message comes back as
  // the outcome summary. The wait has to cover the time to the next full minute as well as the
  // run.
  await ends(id, {
    status: "COMPLETED",
    cost: 0,
    error_detail: null,
    run_metadata: {
      finish_tool_response: { status: "partial_success", outcome_summary: "42 files, 1 unread." },
    },
  });
  // Stops the schedule, or a run each minute would push the one under test from first place.
  await ask("PATCH", `/${id}`, JSON.stringify({ enabled: false }));
  const [run] = await runsOf(id);
  const later = await context.newPage();
  await settleIn(stack, later);
  await later.goto(`/conversations/${run?.conversation_id}`);
  await expect(later.getByTestId("chat-scroll")).toContainText("42 files, 1 unread.");
  await expect(later.getByTestId("conversation-panel")).toContainText("Morning count");

  // A run that the user wants now goes also when the automation is off, and ends when he says so.
  await ask("PATCH", `/${id}`, JSON.stringify({ prompt: "run: sleep 60" }));
  // The id in the answer serves both as the run's and as its conversation's, as the calls below
  // show.
  const now = await post(`/${id}/dispatch`);
  const conversations = new ConversationClient({
    host: stack.address,
    apiKey: stack.sessionApiKey,
  });
  // Gives undefined until the conversation exists, so the poll simply goes on.
  const statusOf = async () =>
    (await conversations.getConversations([now.id]))[0]?.execution_status;
  // Cancelling waits for this, so that it hits a run that is really at work.
  await expect.poll(statusOf).toBe("running");
  await post(`/runs/${now.id}/cancel`);
  // The id is part of the match, so an older run in first place would not pass.
  await ends(id, { id: now.id, status: "CANCELLED" });
  expect(await statusOf()).toBe("paused");

  await ask("DELETE", `/${id}`);
  expect(await ask("GET", `/${id}`)).toEqual({ detail: "Automation not found" });
  // Deleting the automation leaves the conversations of its runs in place.
  expect(await conversations.getConversations([now.id])).toMatchObject([{ id: now.id }]);
});

/** Returns the secret that the source signs its events with. */
async function addEventSource(page: Page, name: string, source: string): Promise<string> {
  await page.getByRole("button", { name: "Add event source" }).click();
  const form = page.getByRole("form", { name: "Add event source" });
  await form.getByLabel("Webhook name").fill(name);
  await form.getByLabel("Webhook source ID").fill(source);
  // The form must have exactly one button, as Playwright refuses to click when several match.
  await form.getByRole("button").click();
  // Secrets of several sources can be on the page at once, so the right one is picked by its name.
  const secret = page.getByTestId("generated-secret").filter({ hasText: name });
  return secret.getByRole("code").innerText();
}

test("a signed event starts a script, which says why it fails", async ({ page, stack }) => {
  const { post, runsOf, ends, uploadScript } = openAutomations(stack);
  // SystemExit with a text prints it to standard error and ends with code 1. The text takes in the
  // event's title, which also shows that event.json reaches the script.
  const script = await uploadScript(
    'import json\nraise SystemExit("Nobody reviews " + json.load(open("event.json"))["title"])',
  );
  await settleIn(stack, page);
  await page.goto("/automations/events");
  const reviewSecret = await addEventSource(page, "Reviews", "reviews");
  const buildSecret = await addEventSource(page, "Builds", "builds");
  // The order is part of the check: the source added last stands first.
  await expect(page.getByTestId("generated-secret")).toContainText([buildSecret, reviewSecret]);
  const { id } = await post("", {
    name: "Review watch",
    trigger: { type: "event", source: "reviews", on: "opened", filter: "state == 'new'" },
    ...script,
  });

  // Each event goes to the "reviews" source, whichever secret signs it, so a wrong secret can be
  // tried too. The signed string is the very one that is sent.
  const send = async (event: object, secret: string): Promise<number> => {
    const body = JSON.stringify(event);
    const signature = createHmac("sha256", secret).update(body).digest("hex");
    const headers = { "X-Signature-256": `sha256=${signature}` };
    const address = `${stack.address}/api/automation/v1/events/reviews`;
    return (await fetch(address, { method: "POST", headers, body })).status;
  };
  const event = { type: "opened", state: "new", title: "the fix" };
  // A genuine secret, but of another source, is refused.
  expect(await send(event, buildSecret)).toBe(401);
  // Accepted because the signature is right, but "old" does not meet the filter state == 'new', so
  // no run may follow.
  expect(await send({ ...event, state: "old" }, reviewSecret)).toBe(202);
  expect(await send(event, reviewSecret)).toBe(202);
  // The exit code and the script's last words together make up the error detail.
  await ends(id, {
    status: "FAILED",
    error_detail: "Process exited with code 1: Nobody reviews the fix",
  });
  // Three events were sent and just one was both signed correctly and let through by the filter.
  expect(await runsOf(id)).toHaveLength(1);
});

/**
 * Runs inside the automation and overwrites key-1 through the address and token in its
 * environment. Passing data makes urllib send a POST.
 */
const REMEMBER = `import json, os, urllib.request
operations = [{"op": "set", "key": "key-1", "value": "from the run"}]
urllib.request.urlopen(urllib.request.Request(
    os.environ["AUTOMATION_KV_URL"] + "/batch",
    json.dumps({"operations": operations}).encode(),
    {"Authorization": "Bearer " + os.environ["AUTOMATION_KV_TOKEN"]},
))`;

test("what a run has written survives the user's edits", async ({ page, pageErrors, stack }) => {
  const { ask, post, ends, uploadScript } = openAutomations(stack);
  const trigger = { type: "cron", schedule: "0 0 1 1 *" };
  const script = await uploadScript(REMEMBER);
  const { id } = await post("", { name: "Memory", trigger, ...script });
  // Makes key-0 to key-149, each with its index as value, which is more than the 100 that the
  // dialog shows at first.
  const operations = Array.from({ length: 150 }, (_, index) => ({
    op: "set",
    key: `key-${index}`,
    value: index,
  }));
  await post(`/kv/batch?automation_id=${id}`, { operations });

  await settleIn(stack, page);
  await page.goto(`/automations/${id}`);
  await page.getByRole("button", { name: "Automation actions" }).click();
  await page.getByRole("menuitem", { name: "View key-value store" }).click();
  const store = page.getByRole("dialog", { name: "Key-value store" });
  await expect(store).toContainText("Showing the first 100 of 150 keys.");
  const edit = async () => {
    await store.getByLabel("key-0", { exact: true }).fill("[1]");
    await store.getByRole("button", { name: "Save" }).click();
  };
  // The run changes key-1 while the dialog still holds the older values, so the edit that follows
  // rests on a stale state.
  await post(`/${id}/dispatch`);
  await ends(id, { status: "COMPLETED" });
  // The first save has to be refused with a conflict, so that error is expected from here on.
  pageErrors.expect(/ 409 /);
  await edit();
  await expect(store).toContainText("The store changed while you were editing.");
  await store.getByRole("button", { name: "Reload" }).click();
  // The label must match exactly, as "key-1" is also the beginning of key-10 and others. The field
  // shows JSON, hence the quotes within the value.
  await expect(store.getByLabel("key-1", { exact: true })).toHaveValue('"from the run"');
  // The same edit again, this time on top of the state that contains the run's value.
  await edit();
  await expect(page.getByText("Key-value store saved.")).toBeVisible();
  const valueOf = async (key: string) =>
    (await ask("GET", `/kv/${key}?automation_id=${id}&meta=true`)).value;
  // Both writers' values are there: the user's [1], stored as a list and not as text, and the
  // run's text under key-1.
  expect([await valueOf("key-0"), await valueOf("key-1")]).toEqual([[1], "from the run"]);
});
