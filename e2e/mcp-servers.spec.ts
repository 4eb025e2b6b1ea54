/*
 * Connects MCP servers through the user interface, once on a local stack and once on a cloud. Both
 * tests start a small library server that demands a key, and type its address and the key into a
 * dialog. The local test then has findBook make the same tool call under two agents, of which only
 * one has the server. The cloud test begins with a setup tour and uses a catalog entry in place of
 * a hand-made one.
 */
import { expect, type Page } from "@playwright/test";
import { startRehearsalServer } from "../platform/agent-server/src/mcp/start-rehearsal-server.ts";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";
import { startCloudBeside, workOnCloud } from "./start-cloud-beside.ts";

/**
 * The library is started with this key and the dialogs are given the same one, so a connection
 * succeeds only if it arrives unchanged.
 */
const KEY = "open sesame 4711";

/**
 * Opens a new conversation for each call, so it runs with the agent that is active at that moment.
 * It waits for an answer, which comes whether or not the tool exists, and leaves it to the caller
 * to judge the steps.
 */
async function findBook(page: Page) {
  await page.goto("/");
  await page.getByTestId("chat-input").fill('call: find_book {"title": "Emma"}');
  await page.getByTestId("chat-input").press("Enter");
  const chat = page.getByTestId("chat-scroll");
  await expect(chat.getByTestId("agent-message")).toBeVisible();
  return chat;
}

test("an agent gets a server that the user has typed by hand, and another one doesn't", async ({
  page,
  stack,
}) => {
  // Closed in the finally block below, so a failed expectation doesn't leave it running.
  const library = await startRehearsalServer([], { env: { REHEARSAL_API_KEY: KEY } });
  try {
    await settleIn(stack, page);
    await page.goto("/mcp");
    // On the local backend this address leads on to the agents, where the servers are kept. On the
    // cloud, in the next test, it stays.
    await expect(page).toHaveURL(/\/agents$/);

    // Without a mouse.
    await page.getByTestId("add-agent-profile").press("Enter");
    await page.getByTestId("agent-profile-name").fill("hermit");
    const section = page.getByTestId("agent-mcp-section");
    await section.locator("summary").press("Enter");
    await section.getByRole("button", { name: "Add custom server" }).press("Enter");
    const dialog = page.getByRole("dialog", { name: "Add custom MCP server" });
    const type = dialog.getByTestId("server-type-dropdown");
    await type.fill("SHTTP");
    await type.press("Enter");
    await dialog.getByLabel("Server name").fill("library");
    // The token in the query is there to be hidden: the card below must show asterisks in place of
    // "shelf".
    await dialog.getByLabel("URL").fill(`${library.url}?token=shelf`);
    const authentication = dialog.getByTestId("auth-mode-dropdown");
    await authentication.fill("Bearer");
    await authentication.press("Enter");
    // A wrong key has to keep the dialog open with the server's own words, so that the user can
    // correct it on the spot.
    await dialog.getByLabel("API Key").fill("a wrong key");
    await page.keyboard.press("Enter");
    await expect(dialog.getByRole("status")).toContainText("The library needs your key.");
    await dialog.getByLabel("API Key").fill(KEY);
    await page.keyboard.press("Enter");
    await expect(dialog).toBeHidden();

    const card = section.getByTestId("mcp-server-item");
    await expect(card).toContainText("Reachable");
    await expect(card).toContainText("/mcp?token=**********");

    // This agent does without it.
    const mode = page.getByTestId("agent-mcp-mode");
    await mode.fill("Choose");
    await mode.press("Enter");
    // The switch is on at first, so Space takes the library away from this agent alone.
    await section.getByRole("switch", { name: "library" }).press("Space");
    await page.getByTestId("save-agent-profile").press("Enter");
    await expect(page.getByTestId("agent-profile-hermit")).toBeVisible();

    // Saving a profile doesn't activate it, so this conversation still belongs to the agent from
    // before, which has the library.
    const steps = (await findBook(page)).getByTestId("event-group");
    await steps.getByRole("button").first().click();
    await steps.getByText("find_book").last().click();
    await expect(steps).toContainText('"Emma" stands on shelf 4.');

    await page.goto("/agents");
    const row = page.getByTestId("agent-profile-hermit");
    await row.getByRole("button", { name: "Profile menu" }).press("Enter");
    // One step down reaches the entry that makes the profile active, as the row then confirms.
    await page.keyboard.press("ArrowDown");
    await page.keyboard.press("Enter");
    await expect(row).toContainText("Active");
    // The same call as before now names a tool that this agent doesn't have, and ends in an error.
    const refusal = (await findBook(page)).getByRole("button", { name: "Agent error" });
    await expect(refusal).toBeVisible();
  } finally {
    await library.close();
  }
});

test("a super admin is led to the library of a cloud, and installs a service there", async ({
  page,
  stack,
  pageErrors,
}) => {
  const library = await startRehearsalServer([], { env: { REHEARSAL_API_KEY: KEY } });
  const cloud = await startCloudBeside(stack);
  try {
    // Set before the page first asks the cloud, so the tour finds the step for the language model
    // already done and goes on to the integrations.
    await fetch(`${cloud.address}/__stand-in/state`, {
      method: "PATCH",
      body: JSON.stringify({
        config: { feature_flags: { enable_unified_agent_profiles: false } },
        setup: { guide_org_id: "org-1", guide_steps: { org_llm: true } },
      }),
    });
    await settleIn(stack, page);
    await workOnCloud(page, cloud);
    await page.goto("/?setup_tour=add-integration");
    await expect(page).toHaveURL(/\/mcp/);
    await expect(page.getByTestId("setup-tour-popover")).toContainText("Add an MCP server");

    await page.getByTestId("mcp-marketplace-card-gitlab").click();
    const dialog = page.getByRole("dialog", { name: "GitLab" });
    // The cloud could also connect it by itself.
    await dialog.getByRole("tab", { name: "GitLab MCP" }).click();
    await dialog.getByRole("tab", { name: "API key or token" }).click();
    // Replaces the address of the service, so the key goes to the local library and GitLab is not
    // contacted.
    await dialog.getByLabel("URL").fill(library.url);
    await dialog.getByLabel("Access token").fill(KEY);
    await page.keyboard.press("Enter");
    await expect(dialog).toBeHidden();
    // The token is also kept as a secret, under the name that the catalog gives it.
    await expect(page.getByText("Saved to secrets: GITLAB_TOKEN")).toBeVisible();
    await expect(page.getByTestId("mcp-server-item")).toContainText("Reachable");
  } finally {
    // The page is still open while the servers close, and its failing requests mustn't count as
    // errors of the test.
    pageErrors.stop();
    await cloud.close();
    await library.close();
  }
});
