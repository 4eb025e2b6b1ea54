/*
 * Drives the automation setup form in a browser, filled partly by hand and partly by an agent
 * whose form update is dictated in the chat message. Each journey goes from filling the form to
 * creating the automation, then checks the trigger or the run that comes of it. Hand edits compete
 * with the agent's values, and reloads come between steps to show what is kept. The tests share
 * only the helper that sends the message; each opens its own page and settles it before going
 * anywhere.
 */
import { createHmac } from "node:crypto";
import { expect, type Page } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

/** What the user says, and what the agent then writes into the form. */
async function ask(page: Page, text: string, fields: object) {
  // The form update travels as the last line of the message, a tool name followed by JSON, so the
  // test fixes exactly which fields the agent writes.
  const call = `call: automation_form_update ${JSON.stringify({ fields })}`;
  // Filling sets both lines at once without submitting, which typing a newline could do.
  await page.getByTestId("chat-input").fill(`${text}\n${call}`);
  await page.keyboard.press("Enter");
}

test("the agent fills the form, and what the user has written stays", async ({
  context,
  stack,
}) => {
  const page = await context.newPage();
  await settleIn(stack, page);
  await page.goto("/automations");
  await page.getByTestId("create-automation-button").click();
  // Written before the agent speaks, so that its later 8:00 meets a value of the user's own.
  await page.getByTestId("setup-time").fill("07:30");
  await ask(page, "Every weekday at 8, check the dependencies", {
    name: "Dependencies",
    prompt: "Check the dependencies",
    frequency: "weekdays",
    time: "8:00",
    timezone: "Europe/Berlin",
  });
  // Waiting for the name shows that the agent's update has arrived. Without it the time check
  // below would pass at once, as 07:30 already stood there.
  await expect(page.getByTestId("setup-name")).toHaveValue("Dependencies");
  await expect(page.getByTestId("setup-time")).toHaveValue("07:30");

  await page.getByTestId("setup-save-draft").click();
  await expect(page.getByTestId("setup-draft")).toBeVisible();
  // This edit follows the saved draft and is not saved before the reload, so the reload must bring
  // back the newer text and not the draft's.
  await page.getByTestId("setup-prompt").fill("Check them all");
  await page.reload();
  await expect(page.getByTestId("setup-prompt")).toHaveValue("Check them all");
  await page.getByTestId("setup-save-draft").click();
  await page.getByTestId("setup-test").click();
  // The run answers with the edited prompt, which shows that the test run used the second draft
  // and not "Check the dependencies".
  await expect(page.getByTestId("automation-run")).toContainText("You said: Check them all");

  await page.getByTestId("setup-create").click();
  // The user's 07:30 and the agent's "weekdays" meet in one schedule: minute 30, hour 7, Monday to
  // Friday.
  await expect(page.getByTestId("automation-trigger")).toContainText("30 7 * * 1-5");
  await page.getByRole("button", { name: "Edit", exact: true }).click();
  await page.getByTestId("setup-name").fill("All dependencies");
  await page.getByTestId("setup-save").click();
  // The save must be over before the next edit, or "Given up" might not count as a change beyond
  // the saved state.
  await expect(page.getByText("Saved just now")).toBeVisible();
  const close = page.getByRole("button", { name: "Close", exact: true });
  await page.getByTestId("setup-name").fill("Given up");
  await page.reload();
  await expect(page.getByText("Unsaved changes")).toBeVisible();
  await close.click();
  await page.getByRole("button", { name: "Discard changes" }).click();
  await page.getByRole("button", { name: "Edit", exact: true }).click();
  // The name from the last save is back: "Given up" outlived the reload but not the discarding.
  await expect(page.getByTestId("setup-name")).toHaveValue("All dependencies");
  await close.click();
  await expect(page.getByRole("heading", { name: "All dependencies" })).toBeVisible();
  await expect(page.getByTestId("automation-trigger")).toContainText("30 7 * * 1-5");
});

test("a script that the agent has written runs when an event arrives", async ({
  context,
  stack,
}) => {
  const page = await context.newPage();
  await settleIn(stack, page);
  await page.goto("/");
  await page.getByRole("radio", { name: "Automate" }).click();
  // The message has the agent write a file as well as fill the form, so the chat has a file to
  // show while the form is open.
  await ask(page, "Count the incidents\nwrite: notes.md\nOne more\nend", {
    name: "Incidents",
    kind: "custom",
    customCode: 'print("One more incident")\n',
    triggerKind: "event",
    eventSource: "pager",
    eventKey: "incident.created",
  });
  await expect(page.getByTestId("setup-customCode")).toHaveValue(/One more incident/);
  // Its files open nowhere: the form stands in their place.
  const chat = page.getByTestId("chat-scroll");
  // The file's title must be there first, because the next check also passes when nothing has been
  // rendered yet.
  await expect(chat.getByTitle("notes.md").first()).toBeVisible();
  await expect(chat.getByRole("button", { name: /^(notes\.md|View)$/ })).toBeHidden();
  await page.getByRole("checkbox").check();
  await page.getByTestId("setup-create").click();

  // Read before "Done" closes the element that shows it.
  const secret = await page.getByTestId("webhook-secret").textContent();
  await page.getByTestId("webhook-secret").getByRole("button", { name: "Done" }).click();
  await expect(page.getByTestId("automation-runs")).toBeVisible();
  const body = JSON.stringify({ type: "incident.created" });
  // The element holds more than the secret, so the 64 hexadecimal digits are cut out of its text.
  const key = /[0-9a-f]{64}/.exec(secret ?? "")?.[0] ?? "";
  // The signature covers the exact characters of the body, so the same string is signed and sent.
  // Serialising it a second time could break the match.
  const signature = createHmac("sha256", key).update(body).digest("hex");
  const answer = await fetch(`${stack.address}/api/automation/v1/events/pager`, {
    method: "POST",
    headers: { "X-Signature-256": `sha256=${signature}` },
    body,
  });
  // The answer's text becomes the failure message, which tells why an event was refused.
  expect(answer.ok, await answer.text()).toBe(true);
  await page.reload();
  await expect(page.getByTestId("automation-run")).toContainText("Successful");
});

test.describe("far from the server's clock", () => {
  // Kathmandu is 5 hours 45 minutes ahead of UTC, so 16:00 there is 10:15 UTC, and a mix-up of
  // clocks changes the minutes too.
  test.use({ timezoneId: "Asia/Kathmandu" });

  test("what the user sets up, alone or with an agent, runs by his own", async ({
    context,
    stack,
  }) => {
    const page = await context.newPage();
    await settleIn(stack, page);
    const trigger = page.getByTestId("automation-trigger");
    const create = page.getByTestId("setup-create");

    await page.goto("/automations/setup");
    await page.getByTestId("setup-prompt").fill("Sum up the day");
    await page.getByRole("radio", { name: "Once" }).click();
    // A moment in the past must be refused, and the form stays open for the correction below.
    await page.getByTestId("setup-time").fill("2020-01-01T16:00");
    await create.click();
    await expect(page.getByText(/^Choose a time in the next 12 months/)).toBeVisible();
    await page.getByRole("radio", { name: "Daily" }).click();
    // "Daily" takes a bare time where "Once" took a date with it, so the field is filled anew.
    await page.getByTestId("setup-time").fill("16:00");
    await create.click();
    await expect(trigger).toContainText(/4:00 PM.*Asia\/Kat/);

    await page.goto("/automations/setup");
    // No timezone is among the fields here, yet the trigger below must name the browser's own.
    // Weekday "5" must come out as Friday.
    await ask(page, "Each Friday at 4 pm, sum up the week", {
      prompt: "Sum up the week",
      frequency: "weekly",
      weekday: "5",
      time: "16:00",
    });
    await expect(page.getByTestId("setup-prompt")).toHaveValue("Sum up the week");
    await expect(page.getByTestId("setup-time")).toHaveValue("16:00");
    await create.click();
    await expect(trigger).toContainText(/Friday at 4:00 PM.*Asia\/Kat/);
  });
});
