/*
 * Checks the panel beside the chat against what an agent really did in its folder: files, commits,
 * terminal output, a plan and a visited page. Messages carry small scripts of lines such as "run:"
 * and "write:", which the agent carries out. The first test also reloads the page to see that the
 * chosen tab and the width are kept, the second removes the folder behind the panel, and the third
 * uses a narrow window, where chat and panel take turns.
 */
import { rm } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { expect, type Page } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

/**
 * Serves the same page for any path on a free local port; whoever calls it has to close it.
 */
async function servePage(html: string) {
  const server = createServer((_request, response) => {
    response.setHeader("Content-Type", "text/html").end(html);
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const { port } = server.address() as AddressInfo;
  return { address: `http://127.0.0.1:${port}/`, close: () => server.close() };
}

/**
 * Sends the lines as one message and doesn't wait for an answer, which suits an agent that is to
 * be stopped or a chat that gets covered.
 */
async function write(page: Page, ...lines: string[]) {
  const input = page.getByTestId("chat-input");
  await input.fill(lines.join("\n"));
  await input.press("Enter");
}

/**
 * Counts the answers before it writes, so it also works later in a conversation: with one answer
 * there, it waits for the second.
 */
async function send(page: Page, ...lines: string[]) {
  const answers = page.getByTestId("agent-message");
  const count = await answers.count();
  await write(page, ...lines);
  await expect(answers).toHaveCount(count + 1);
}

/**
 * A panel that isn't rendered has no box and counts as 0 wide.
 */
const readPanelWidth = async (page: Page) =>
  (await page.getByTestId("right-panel").boundingBox())?.width ?? 0;

test("the user sees beside the chat what the agent does, and finds it again as he left it", async ({
  page,
  pageErrors,
  stack,
}) => {
  // Of models without an account there is no balance.
  pageErrors.expect(/ 404 .*\/api\/llm\/balance\)$/);
  const site = await servePage("<title>Shop</title><h1>Open all day</h1>");
  try {
    await settleIn(stack, page);
    await page.setViewportSize({ width: 1600, height: 900 });
    await page.goto("/");
    // The order makes the history: both files are committed first, and sed changes notes.md
    // afterwards, so that one change stays uncommitted. The last command prints a line in red for
    // the terminal.
    await send(
      page,
      "run: git init -b main . && git config user.name Ada && git config user.email ada@b.example",
      "write: notes.md",
      "# Notes",
      "The old sentence.",
      "end",
      "write: .agents_tmp/PLAN.md",
      "# How to open the shop",
      "end",
      "run: git add . && git commit -m 'Begin the notes'",
      "run: sed -i s/old/new/ notes.md && printf '\\033[31mall red\\033[0m\\n'",
    );
    await send(
      page,
      `open: ${site.address}`,
      'call: tavrel_ui_control {"command":"navigate_to_file","path":"notes.md"}',
    );

    const panel = page.getByTestId("right-panel");
    const openTab = (name: string) => panel.getByRole("tab", { name }).click();
    // No tab has been clicked yet; the agent's own call to show notes.md has brought up the files.
    await expect(panel.getByRole("tabpanel", { name: "Files" })).toContainText("The new sentence.");

    await openTab("Commits");
    const commit = panel.getByTestId("commit");
    await commit.getByRole("button", { name: "Begin the notes" }).click();
    await expect(commit).toContainText("PLAN.md");
    await panel.getByRole("button", { name: "Uncommitted" }).click();
    const change = panel.getByTestId("changed-file").filter({ hasText: "notes.md" }).first();
    await change.getByRole("button", { name: "Expand" }).click();
    await expect(change).toContainText("The old sentence.");
    await expect(change).toContainText("The new sentence.");

    await openTab("Terminal");
    // Accepts a red from 200 up with green and blue equal and below 100, as the \1 repeats the
    // green: rgb(205, 49, 49) fits, rgb(205, 49, 50) doesn't. The exact shade is left to the
    // theme.
    const isRed = /^rgb\(2\d\d, (\d{1,2}), \1\)$/;
    await expect(panel.getByText("all red", { exact: true })).toHaveCSS("color", isRed);
    await openTab("Planner");
    await expect(panel.getByRole("heading", { name: "How to open the shop" })).toBeVisible();
    await openTab("Usage");
    await expect(panel.getByRole("tabpanel")).toContainText("rehearsal");
    await openTab("Browser");
    const expectPage = async () => {
      await expect(panel.getByRole("link")).toHaveAttribute("href", site.address);
      await expect(panel.getByRole("img")).toBeVisible();
    };
    await expectPage();

    const before = await readPanelWidth(page);
    const grip = await page.getByTestId("panel-resize-handle").boundingBox();
    if (!grip) throw new Error("The panel has no grip.");
    // The grip is on the panel's left side, so moving it 150 pixels to the right makes the panel
    // 150 narrower.
    await page.mouse.move(grip.x, 400);
    await page.mouse.down();
    await page.mouse.move(grip.x + 150, 420, { steps: 5 });
    await page.mouse.up();
    // A precision of -1 allows a difference of less than 5 pixels.
    await expect.poll(() => readPanelWidth(page)).toBeCloseTo(before - 150, -1);

    // The panel has to be shown again after a reload, but then stands on the browser tab with the
    // width that was dragged.
    await page.reload();
    await page.getByRole("button", { name: "Show panel" }).click();
    await expectPage();
    await openTab("Files");
    await expect(panel.getByRole("tabpanel", { name: "Files" })).toContainText("The new sentence.");
    expect(await readPanelWidth(page)).toBeCloseTo(before - 150, -1);
  } finally {
    site.close();
  }
});

test("after a stop all work can be seen, and a folder that is gone doesn't pass for an empty one", async ({
  page,
  pageErrors,
  stack,
}) => {
  // Once the folder is gone, requests about its files and history are answered with 404.
  pageErrors.expect(/ 404 .*\/api\/git\//, / 404 .*\/api\/bash\//);
  await settleIn(stack, page);
  await page.setViewportSize({ width: 1600, height: 900 });
  await page.goto("/");
  await write(
    page,
    "run: git init . && git config user.name Ada && git config user.email ada@b.example",
    "run: git commit --allow-empty -m 'Begin the notes'",
    "write: notes.md",
    "A sentence.",
    "end",
    "run: sleep 60",
  );
  await expect(page.getByTestId("chat-scroll")).toContainText("sleep 60");
  await page.getByTestId("agent-status").getByRole("button", { name: "Stop" }).click();
  await expect(page.getByTestId("agent-status")).toContainText("Stopped");

  const panel = page.getByTestId("right-panel").getByRole("tabpanel");
  // Reloads so that the panel asks the server anew, then reads the files and the commits. It ends
  // on the files because the next call expects to find them first after its reload.
  const expectTabs = async (files: string, commits: string) => {
    await page.reload();
    await page.getByRole("button", { name: "Show panel" }).click();
    await expect(panel).toContainText(files);
    await page.getByRole("tab", { name: "Commits" }).click();
    await expect(panel).toContainText(commits);
    await page.getByRole("tab", { name: "Files" }).click();
  };
  await expectTabs("notes.md", "Begin the notes");
  // The folder carries the conversation's id without dashes: an address that ends in "/12ab-34cd"
  // gives "12ab34cd".
  const id = page.url().split("/").at(-1)?.replaceAll("-", "") ?? "";
  // Without the force option this throws when nothing is there, so a wrong path can't pass for a
  // removed folder.
  await rm(join(stack.home, "workspace/project", id), { recursive: true });
  // Both tabs have to name the missing folder instead of showing an empty list.
  await expectTabs(`${id} does not exist.`, `${id} does not exist.`);
});

test("where the panel has no place beside the chat, it stands in its place", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  await page.setViewportSize({ width: 400, height: 800 });
  await page.goto("/");
  await send(page, "write: notes.md", "A sentence.", "end");
  // A locator is looked up at each use, so this one still finds the button after the chat has left
  // the page and returned.
  const toggle = page.getByRole("button", { name: "Show panel" });
  // Pressed by keyboard, as the way back must return the focus to this button.
  await toggle.press("Enter");
  // In a narrow window the panel is an address of its own, which the browser's history can leave
  // and enter.
  await expect(page).toHaveURL(/\/panel$/);
  await page.getByRole("tab", { name: "Terminal" }).click();
  await expect(page.getByRole("tabpanel", { name: "Terminal" })).toBeVisible();
  await page.getByRole("button", { name: "Back" }).press("Enter");
  await expect(page.getByTestId("agent-message")).toBeVisible();
  await expect(toggle).toBeFocused();
  // It has gone back, as the browser's own button does, and left no second way into the panel.
  await page.goForward();
  await page.getByRole("button", { name: "Back" }).click();
  await expect(page.getByTestId("agent-message")).toBeVisible();

  // What the agent opens shows at once, in the place of the chat, and comes along when the window grows.
  await write(page, 'call: tavrel_ui_control {"command":"navigate_to_file","path":"notes.md"}');
  await expect(page.getByRole("tabpanel", { name: "Files" })).toContainText("A sentence.");
  // Now there is room for both, so the chat has to return beside the panel without the file being
  // lost.
  await page.setViewportSize({ width: 1400, height: 800 });
  await expect(page.getByRole("tabpanel", { name: "Files" })).toContainText("A sentence.");
  await expect(page.getByTestId("chat-input")).toBeVisible();
});
