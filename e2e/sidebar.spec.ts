/*
 * Exercises the sidebar by mouse, by keyboard and at two window widths, with axe scans along the
 * way. In a wide window it is a rail that can be dragged and collapsed; in a narrow one it is a
 * drawer that holds the focus. Further journeys follow the focus through a conversation's row and
 * into opened pages, and put a pinned page in place of the home page. Each test settles in before
 * it opens a page.
 */
import { AxeBuilder } from "@axe-core/playwright";
import { expect, type Locator, type Page } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

const expectAccessible = async (page: Page) => {
  // The tags narrow the scan to rules of WCAG levels A and AA. Comparing the whole list with an
  // empty one makes a failure print what was violated.
  const { violations } = await new AxeBuilder({ page }).withTags(["wcag2a", "wcag2aa"]).analyze();
  expect(violations).toEqual([]);
};

test("the rail keeps its width, and as icons still leads everywhere", async ({ page, stack }) => {
  await settleIn(stack, page);
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto("/settings/app");
  const rail = page.getByRole("navigation", { name: "Sidebar navigation" });
  // Measures anew at each call, as polling needs. A hidden rail has no box, which gives undefined
  // instead of an exception.
  const width = async () => (await rail.boundingBox())?.width;
  const border = page.getByRole("separator", { name: "Sidebar navigation" });

  await border.press("ArrowRight");
  await expect.poll(width).toBe(320);
  // The rail is now 320 wide, so its border can be caught at x = 319.
  await page.mouse.move(319, 300);
  await page.mouse.down();
  // Pulls far past the limit: two fifths of 1280 is 512, so 900 is cut down to that.
  await page.mouse.move(900, 300);
  // At most two fifths of the window.
  await expect.poll(width).toBe(512);
  // The button is still held, so the same drag comes back from the limit and the width follows the
  // pointer to 400.
  await page.mouse.move(400, 300);
  await page.mouse.up();
  await page.reload();
  await expect.poll(width).toBe(400);

  await page.getByRole("button", { name: "Collapse sidebar" }).click();
  // Collapsing does not overwrite the chosen 400, which returns when the rail is expanded below.
  await expect.poll(width).toBe(60);
  await page.reload();
  await expect(rail).toHaveAttribute("data-collapsed", "true");
  await rail.getByRole("link", { name: "Agents" }).click();
  await expect(page).toHaveURL("/agents");
  await expectAccessible(page);

  const dialog = page.getByTestId("manage-backends-modal");
  const manage = page.getByTestId("manage-backends-menu-item");
  await rail.getByRole("button", { name: "Manage Backends" }).hover();
  await manage.click();
  await dialog.click({ position: { x: 5, y: 5 } });
  await page.keyboard.press("Escape");
  await expect(dialog).toHaveCount(0);
  // Read once, without polling: neither the click nor Escape may have reached the rail, where a
  // click on empty space would expand it.
  expect(await width()).toBe(60);
  // Anywhere between its buttons.
  await rail.click({ position: { x: 30, y: 400 } });
  await expect.poll(width).toBe(400);
  // Found by test id, because its accessible name changes with the state of the rail.
  const toggle = page.getByTestId("sidebar-collapse-toggle");
  await toggle.press("Enter");
  await expect(toggle).toHaveAccessibleName("Expand sidebar");
  await toggle.press("Enter");
  await expect.poll(width).toBe(400);
  // The expanded rail offers the same menu item from its backend selector, where the collapsed one
  // had a button.
  await page.getByTestId("backend-selector").hover();
  await manage.click();
  await expect(dialog).toBeVisible();
});

test("in a narrow window the sidebar is a drawer, which keeps the keyboard and gives it back", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  await page.setViewportSize({ width: 390, height: 800 });
  await page.goto("/settings");
  const toggle = page.getByTestId("sidebar-mobile-menu-toggle");
  const drawer = page.getByRole("dialog", { name: "Sidebar navigation" });
  // Looks inside the drawer only, so a check on it also fails when the focus has left the drawer.
  const focused = drawer.locator(":focus");

  await toggle.press("Enter");
  await expect(focused).toHaveAccessibleName("Velquin Logo");
  await expect(drawer.getByRole("link", { name: "Settings" })).toBeVisible();
  // The logo is the first stop and Settings the last. Going back from the first wraps to the last,
  // and Tab wraps forward again, so the focus does not reach the page behind.
  await page.keyboard.press("Shift+Tab");
  await expect(focused).toHaveAccessibleName("Settings");
  await page.keyboard.press("Tab");
  await expect(focused).toHaveAccessibleName("Velquin Logo");
  await expectAccessible(page);
  await page.keyboard.press("Escape");
  await expect(drawer).toHaveCount(0);
  // Without this, someone at the keyboard would lose their place when the drawer goes.
  await expect(toggle).toBeFocused();

  await toggle.click();
  await drawer.getByRole("link", { name: "New Chat" }).click();
  // Following a link has to close the drawer, as it would otherwise lie over the page just opened.
  await expect(drawer).toHaveCount(0);
  const composer = page.getByTestId("chat-input");
  await composer.fill("Hello");
  await composer.press("Enter");
  await expect(page.getByTestId("agent-message")).toBeVisible();

  // A conversation has a header of its own, with the same button.
  await expect(toggle).toHaveCount(1);
  await toggle.click();
  // The window is 390 wide, so x = 380 lies beside the drawer and the click counts as outside it.
  await page.mouse.click(380, 400);
  await expect(drawer).toHaveCount(0);
  await expect(toggle).toBeFocused();
});

test("by keyboard each row is one stop, and a link leads into the page that it opens", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  await page.goto("/conversations");
  const composer = page.getByTestId("chat-input");
  await composer.fill("Hello");
  await composer.press("Enter");
  await expect(page.getByTestId("agent-message")).toBeVisible();

  const rail = page.getByRole("navigation", { name: "Sidebar navigation" });
  const row = rail.getByTestId("conversation-card").first();
  const title = row.getByRole("link").first();
  await title.focus();
  // Arrow keys move between the controls of a row, which is why Tab need not stop at each.
  await page.keyboard.press("ArrowRight");
  await expect(row.getByRole("button", { name: "Pin conversation" })).toBeFocused();
  // Tab leaves the row altogether, and Shift+Tab comes back to the title, not to the pin button
  // that had the focus last.
  await page.keyboard.press("Tab");
  await expect(row.locator(":focus")).toHaveCount(0);
  await page.keyboard.press("Shift+Tab");
  await expect(title).toBeFocused();

  const heading = page.getByRole("main").getByRole("heading", { level: 1 });
  // Runs just the named rules, so that a step fails only for what it is about.
  const expectRules = async (...rules: string[]) => {
    const { violations } = await new AxeBuilder({ page }).withRules(rules).analyze();
    expect(violations).toEqual([]);
  };
  const follow = async (link: Locator, name: string) => {
    await link.press("Enter");
    // The locator also matches the heading of the page being left, so the new text is awaited
    // before the focus is checked.
    await expect(heading).toHaveText(name);
    await expect(heading).toBeFocused();
    await expectRules("heading-order", "page-has-heading-one");
  };
  // A link and its heading may differ: Agents opens "Agent", and Customize opens "Marketplace".
  // Names match by substring unless exact is set, which keeps longer names out.
  await follow(rail.getByRole("link", { name: "Agents", exact: true }), "Agent");
  await follow(rail.getByRole("link", { name: "Customize", exact: true }), "Marketplace");
  await follow(page.getByRole("main").getByRole("link", { name: "Plugins" }), "Plugins");
  await follow(rail.getByRole("link", { name: "Settings" }), "Application");
  await follow(rail.getByRole("link", { name: "Automations", exact: true }), "Automations");
  await follow(page.getByRole("main").getByRole("link", { name: "Templates" }), "Templates");
  await rail.getByRole("link", { name: "New Chat" }).press("Enter");
  // A new chat is the exception: the focus goes to the box for typing, not to a heading.
  await expect(composer).toBeFocused();
  // Quiet text in the menu, and on its chosen row.
  await composer.press("/");
  // Waits for the menu, or the contrast scan could run before its text is there.
  await expect(page.getByText("Ask the agent a side question")).toBeVisible();
  await expectRules("color-contrast");
});

test("a pinned page takes the place of the home page, until it is unpinned", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  await page.goto("/conversations");
  const rail = page.getByRole("navigation", { name: "Sidebar navigation" });
  await rail.getByRole("link", { name: "Customize", exact: true }).hover();
  await rail.getByRole("button", { name: "Pin as home page" }).click();
  await page.goto("/");
  // Customize lives at this address, so the home address now leads to the pinned page.
  await expect(page).toHaveURL("/marketplace");
  await expectAccessible(page);
  await rail.getByRole("button", { name: "Unpin as home page" }).press("Enter");
  // The same address has to show the chat box again, which proves that unpinning was stored.
  await page.goto("/");
  await expect(page.getByTestId("chat-input")).toBeVisible();
});
