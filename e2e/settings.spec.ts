/*
 * Drives the settings page in a browser against a running stack, then reads the stored result back
 * through the settings client. The first journey types into the form while another writer changes
 * a stored value, and checks that saving keeps both. The second puts made-up answers in front of
 * the page's settings requests, so that the page meets a backend without settings and then a save
 * that fails. Both settle in before a page is opened.
 */
import { expect } from "@playwright/test";
import { SettingsClient } from "@velquin/agent-server-client";
import { chooseRehearsal } from "../platform/agent-server/src/choose-rehearsal.ts";
import { savePreferences, settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("what the user types into the app's settings outlives newer ones, and is all that is saved", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto("/settings");
  await expect(page).toHaveURL("/settings/app");
  const name = page.getByLabel("Git Username");
  const email = page.getByLabel("Git Email");
  const save = page.getByTestId("submit-button");

  // These act at once.
  await page.getByLabel("Color Theme").click();
  await page.keyboard.press("Control+a");
  await page.keyboard.press("Delete");
  await page.getByRole("option", { name: "Paper" }).click();
  await expect(page.locator('body > [data-color-theme="paper"]')).toBeVisible();
  // The theme applies without a save, so the form still counts as unchanged and its button stays
  // disabled.
  await expect(save).toBeDisabled();

  await name.fill("Ada");
  // Writes the email past the page while the name is typed but unsaved, so the form holds an
  // outdated email and a pending name at once.
  await savePreferences(stack, { git_user_email: "ada@example.org" });
  // Has the settings read anew.
  const checklist = page.getByRole("switch", { name: "Show Getting Started checklist" });
  await checklist.press("Space");
  await expect(checklist).not.toBeChecked();
  // The untouched email takes the newer stored value and the typed name stays. A form that reset
  // wholly, or not at all, would fail one of the two.
  await expect(email).toHaveValue("ada@example.org");
  await expect(name).toHaveValue("Ada");

  // The whole way by keyboard.
  await page.getByLabel("Language").focus();
  await page.keyboard.type("Deu");
  await page.keyboard.press("Enter");
  // Enter in a text field submits the form, so the button is not clicked.
  await name.press("Enter");
  await expect(page.locator("html")).toHaveAttribute("lang", "de");
  await expect(page.getByRole("status").filter({ hasText: "Settings saved" })).toBeVisible();
  await expect(save).toBeDisabled();
  const settings = new SettingsClient({ host: stack.address, apiKey: stack.sessionApiKey });
  const { misc_settings } = await settings.getSettings();
  // Keys not listed are ignored. Sound notifications were not touched here, and their null shows
  // that the save did not write down what an untouched switch displays.
  expect(misc_settings?.app_preferences).toMatchObject({
    language: "de",
    git_user_name: "Ada",
    git_user_email: "ada@example.org",
    getting_started_checklist_dismissed: true,
    user_consents_to_analytics: false,
    enable_sound_notifications: null,
  });
});

test("a backend without settings asks for a language model, and a stored key stays", async ({
  page,
  stack,
  pageErrors,
}) => {
  pageErrors.expect(/ 404 .*\/api\/settings/, / 400 .*\/api\/settings/);
  await settleIn(stack, page);
  const options = { host: stack.address, apiKey: stack.sessionApiKey };
  await chooseRehearsal(options);
  const settings = new SettingsClient(options);
  // Stored before requests are intercepted, so that the last line can tell whether saves without a
  // key have kept it.
  await settings.updateSettings({ agent_settings_diff: { llm: { api_key: "stored" } } });
  await page.goto("/");
  await page.getByTestId("chat-input").fill("Hello");
  await page.keyboard.press("Enter");
  await expect(page.getByTestId("agent-message")).toBeVisible();

  // Until the user has saved some, which fails at first.
  const saves: unknown[] = [];
  // The number of saves picks the answer. At 0 or 1 a GET gets 404. The first PATCH makes it 1 and
  // gets 400, the second makes it 2 and reaches the server, as later GETs do.
  await page.route("**/api/settings", (route) => {
    const request = route.request();
    if (request.method() === "GET" && saves.length < 2) return route.fulfill({ status: 404 });
    if (request.method() === "PATCH") saves.push(request.postDataJSON());
    return saves.length === 1
      ? route.fulfill({ status: 400, json: { detail: "The disk is full." } })
      : route.continue();
  });
  await page.reload();
  const dialog = page.getByTestId("ai-config-modal");
  await expect(dialog.getByLabel("API Key")).toBeFocused();
  await page.keyboard.press("Escape");
  // Escape must leave the dialog open, or there would be no Save to click.
  await dialog.getByRole("button", { name: "Save" }).click();
  const end = page.getByRole("button", { name: "End Session" });
  await end.click();
  await expect(page.getByText("The disk is full.")).toBeVisible();
  // The confirmation outlives the failed save, so a second click sends the same body again.
  await end.click();
  await expect(dialog).toHaveCount(0);
  const agent_settings_diff = { llm: { model: "openai/gpt-5.6-sol" } };
  // Neither body names an api_key, so a blank field is left out rather than sent as an empty key.
  expect(saves).toEqual([{ agent_settings_diff }, { agent_settings_diff }]);
  expect((await settings.getSettings()).llm_api_key_is_set).toBe(true);
});
