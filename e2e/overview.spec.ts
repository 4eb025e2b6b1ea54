/*
 * Has the agent build a small repository and checks what the overview beside the chat makes of it.
 * Calls to GitHub's API are answered by the test, first with one pull request and then with a
 * failure. In between, one section is unpinned, and the reload that brings the failure also shows
 * that this choice was kept.
 */
import { expect } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

/**
 * Leaves what the test looks for later: a branch "next" with one commit, a remote that gives the
 * name acme/shop, and the deletion of kept.txt, which is not committed. Joined by "&&", the
 * commands stop at the first failure.
 */
const CHANGE_A_REPOSITORY = [
  "git init -q -b next",
  "echo one > kept.txt",
  "git add .",
  "git -c user.name=a -c user.email=a@b.example commit -qm First",
  "git remote add origin https://github.com/acme/shop.git",
  "rm kept.txt",
].join(" && ");

// The sidebar, the chat, the overview and its drawer fit beside each other.
test.use({ viewport: { width: 1600, height: 900 } });

test("the overview sums up a repository, opens what it sums up, and shows what the user wants", async ({
  page,
  stack,
  pageErrors,
}) => {
  let isHostDown = false;
  // Reads the flag at each request, so setting it further down changes the answers without a new
  // route.
  await page.route("https://api.github.com/**", (route) =>
    isHostDown
      ? route.fulfill({ status: 503 })
      : route.fulfill({
          json: [{ id: 1, number: 7, title: "Faster", html_url: "https://github.com/a/b/pull/7" }],
        }),
  );
  await settleIn(stack, page);
  await page.goto("/");
  const input = page.getByTestId("chat-input");
  await input.fill(`run: ${CHANGE_A_REPOSITORY}`);
  await input.press("Enter");
  await expect(page.getByTestId("agent-message")).toBeVisible();
  await page.reload();

  const overview = page.getByRole("region", { name: "Overview" });
  const toggle = page.getByTestId("overview-toggle");
  await toggle.click();
  await expect(overview.getByRole("link", { name: "acme/shop" })).toHaveAttribute(
    "href",
    "https://github.com/acme/shop",
  );
  await expect(overview.getByRole("button", { name: "Commits" })).toContainText("1");

  await overview.getByRole("button", { name: "Git actions" }).click();
  await page.getByRole("menuitem", { name: "Push" }).click();
  // Push doesn't act by itself. It writes a request into the chat for the user to send.
  await expect(input).toHaveValue(/push the changes to a remote branch on GitHub/);
  await expect(input).toBeFocused();

  await overview.getByRole("button", { name: "Pull Requests" }).click();
  const drawer = page.getByRole("region", { name: "Pull Requests" });
  await expect(drawer.getByRole("link", { name: "#7 Faster" })).toHaveAttribute(
    "href",
    "https://github.com/a/b/pull/7",
  );
  await overview.getByRole("button", { name: "More options" }).click();
  await page.getByRole("button", { name: "Unpin from overview: Branch" }).click();
  // Escape closes one layer at a time: the first press only the menu, the second the drawer.
  await page.keyboard.press("Escape");
  await expect(page.getByTestId("overview-sections-menu")).toBeHidden();
  await expect(drawer).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(drawer).toBeHidden();

  isHostDown = true;
  pageErrors.expect(/503/);
  await page.reload();
  await toggle.click();
  await overview.getByRole("button", { name: "Pull Requests" }).click();
  await expect(drawer).toContainText("Couldn't load items from the git provider");
  // The branch was unpinned before the reload. Checking it after the drawer's message makes sure
  // that the overview had appeared, as a count of zero would also hold on a page still loading.
  await expect(overview.getByRole("link", { name: "next" })).toHaveCount(0);

  // The changes open in a panel that takes the place of both the drawer and the overview.
  await overview.getByRole("button", { name: "Changes" }).click();
  await expect(page.getByTestId("right-panel")).toContainText("kept.txt");
  await expect(drawer).toBeHidden();
  await expect(overview).toBeHidden();
});
