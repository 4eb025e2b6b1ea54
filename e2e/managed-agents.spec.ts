/*
 * Follows one hosted agent through its life, with a provider that the tests start and control
 * themselves. The provider's address goes into the settings of the stack, so the app signs in and
 * creates sessions there, while the helpers read and pause the session over HTTP. The steps of the
 * test build on each other: the session, the second page and the number of answers carry over from
 * one to the next, so none of them can run alone or move.
 */
import { existsSync } from "node:fs";
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, type Page } from "@playwright/test";
import { startManagedAgents } from "../platform/managed-agents/src/start-managed-agents.ts";
import { settleIn } from "./save-preferences.ts";
import { test as base } from "./stack.ts";

type Provider = Awaited<ReturnType<typeof startManagedAgents>>;

/**
 * Both fixtures live as long as the worker. Since stackSettings asks for provider, Playwright
 * starts the provider first and closes it only after what depends on the settings is gone.
 */
const test = base.extend<object, { provider: Provider }>({
  provider: [
    // eslint-disable-next-line no-empty-pattern -- Playwright reads the names of the fixtures from this pattern.
    async ({}, provide) => {
      const provider = await startManagedAgents({ isControlled: true });
      // Returns when the worker no longer needs the provider, so the line after it is the
      // teardown.
      await provide(provider);
      await provider.close();
    },
    { scope: "worker" },
  ],
  stackSettings: [
    async ({ provider }, provide) =>
      provide({
        DRAV_WEB: "1",
        DRAV_API_BASE_URL: provider.address,
        DRAV_OAUTH_BASE_URL: provider.address,
        DO_OAUTH_CLIENT_ID: "journey",
      }),
    { scope: "worker" },
  ],
});

/**
 * The page signs in with the same token that the helpers send, so both speak to the provider with
 * one identity.
 */
const TOKEN = "a".repeat(64);
const headers = { Authorization: `Bearer ${TOKEN}`, "Content-Type": "application/json" };

/** The only one that there should be. */
async function readSession({ address }: Provider) {
  const answer = await fetch(`${address}/v2/agents/sessions`, { headers });
  const { sessions } = (await answer.json()) as {
    sessions: { session_id: string; status: string }[];
  };
  // Also guards against a second session that waking or signing in again might have created. Past
  // this line the first entry exists.
  expect(sessions.length).toBe(1);
  return { id: sessions[0]?.session_id, status: sessions[0]?.status };
}

/** As the provider does when a session has been idle for long. */
async function pauseSession(provider: Provider) {
  // Asks for the id each time, so the caller needs to keep nothing between the steps.
  const { id } = await readSession(provider);
  const body = JSON.stringify({ status: "PAUSED" });
  await fetch(`${provider.address}/__stand-in/sessions/${id}`, { method: "PATCH", headers, body });
}

async function signInWithToken(page: Page) {
  await page.getByRole("button", { name: "Use a personal access token instead" }).click();
  await page.getByLabel("Personal access token").fill(TOKEN);
  await page.getByRole("button", { name: "Connect with token" }).click();
}

test("a hosted agent works on while the window is closed, and wakes when the user is back", async ({
  context,
  page,
  stack,
  provider,
  pageErrors,
}) => {
  // It doesn't answer while it wakes, nor once it was stopped.
  pageErrors.expect(/(WebSocket| 409| 50\d) .*\/drav\/sessions\//);
  await settleIn(stack, page);
  await page.goto("/");
  await page.getByTestId("backend-selector").hover();
  await page.getByTestId("add-backend-menu-item").click();
  await page.getByRole("tab", { name: "Providers" }).click();
  await page.getByRole("button", { name: "DigitalOcean" }).click();
  await signInWithToken(page);
  await page.getByRole("button", { name: "New Agent" }).click();
  await page.getByLabel("Agent name").fill("journey");
  await page.getByRole("button", { name: "Create and launch" }).click();
  await page.getByTestId("llm-not-configured").getByText("Set up LLM").click();
  await page.getByText("No key at hand?").click();
  await page.getByRole("button", { name: "Save", exact: true }).click();
  // The chat is used next, so the dialog has to be gone first.
  await expect(page.getByText("Add LLM Profile")).toBeHidden();

  // The test and the agent's shell see the same disk and signal to each other through these two
  // files: the test writes the first, the task the second.
  const [start, end] = [join(stack.home, "start"), join(stack.home, "end")];
  await test.step("a task ends while no page is open", async () => {
    await page.getByRole("link", { name: "New Chat" }).click();
    const task = `until [ -e ${start} ]; do sleep 0.1; done; touch ${end}`;
    await page.getByTestId("chat-input").fill(`run: ${task}`);
    await page.keyboard.press("Enter");
    // Makes sure that the task is running before the page closes. Otherwise the message might not
    // have been sent yet.
    await expect(page.getByTestId("event-group")).toContainText("Running until");
    await page.close();
    // Written only after the page is closed, so the task can't have ended while somebody was
    // watching.
    await writeFile(start, "");
    await expect.poll(() => existsSync(end)).toBe(true);
  });

  // A page of the same context shares its cookies and storage, so the backend and the sign-in are
  // still there.
  const later = await context.newPage();
  await test.step("paused by the provider, it wakes for the page that opens", async () => {
    await pauseSession(provider);
    await later.goto("/");
    // The conversation is found by the beginning of its first message.
    await later.getByRole("link", { name: "run: until" }).click();
    // This is the answer to the task that ended unwatched, the first of three that the steps
    // count.
    await expect(later.getByTestId("agent-message")).toBeVisible();
  });

  await test.step("and for one that is open", async () => {
    // Now the page is already open, so the message itself has to wake the session. Its answer is
    // the second.
    await pauseSession(provider);
    await later.getByTestId("chat-input").fill("run: echo awake");
    await later.keyboard.press("Enter");
    await expect(later.getByTestId("agent-message")).toHaveCount(2);
  });

  await test.step("signed out, it says so, and goes on after the next sign-in", async () => {
    const manage = later.getByTestId("managed-agents-modal");
    const signOut = manage.getByRole("button", { name: "Sign out" });
    await later.getByRole("button", { name: "Switch agent" }).click();
    await later.getByRole("menuitem", { name: "Manage agents" }).click();
    await signOut.click();
    await later.keyboard.press("Escape");
    // Sent while signed out. It isn't typed again later, so the third answer below shows that it
    // was kept and delivered.
    await later.getByTestId("chat-input").fill("run: echo back");
    await later.keyboard.press("Enter");
    const notice = later.getByTestId("hosted-session-banner");
    await expect(notice).toContainText("You are signed out of DigitalOcean.");
    await notice.getByRole("button").click();
    await signInWithToken(later);
    // The button to sign out appears once the token is accepted. Closing the dialog before that
    // could cut the sign-in short.
    await expect(signOut).toBeVisible();
    await later.keyboard.press("Escape");
    await expect(later.getByTestId("agent-message")).toHaveCount(3);
  });

  await test.step("it has no automations", async () => {
    await later.getByRole("link", { name: "Automations" }).click();
    await expect(later.getByText("Hosted agents have no automations.")).toBeVisible();
  });

  await later.getByRole("button", { name: "Switch agent" }).click();
  await later.getByRole("menuitem", { name: "Manage agents" }).click();
  await later.getByRole("button", { name: "Stop session" }).click();
  // The confirmation has a button of the same name, so the search is limited to the dialog that
  // comes last in the page.
  await later.getByRole("dialog").last().getByRole("button", { name: "Stop session" }).click();
  await expect(later.getByTestId("backend-selector")).toContainText("Local");
  // A stopped session stays in the provider's list, so readSession still finds exactly one. The
  // pattern fits both a destruction under way and a finished one.
  expect((await readSession(provider)).status).toMatch(/DESTROY/);

  await test.step("the user signs out, and in again at the provider's page", async () => {
    const signOut = later.getByRole("button", { name: "Sign out" });
    await signOut.click();
    await later.getByRole("button", { name: "Sign in with DigitalOcean" }).click();
    // Waiting begins before the click and is awaited after it, or the new page could open
    // unnoticed. The condition passes over pages that have no "/oauth/" in their address.
    const opened = context.waitForEvent("page", (one) => one.url().includes("/oauth/"));
    await later.getByRole("link", { name: "Open the DigitalOcean page again" }).click();
    await (await opened).getByRole("button", { name: "Approve" }).click();
    // This click waits until the button is there, which happens only when the approval has reached
    // the first page.
    await signOut.click();
    await expect(later.getByRole("button", { name: "Sign in with DigitalOcean" })).toBeVisible();
  });
});
