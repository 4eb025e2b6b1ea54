/*
 * Has the agent create a repository with a branch, a commit and a remote, then checks the links
 * and the button that the bar derives from it. The remote's credentials and ".git" must be gone
 * from the links.
 */
import { expect } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("a conversation names the repository in its folder, and offers what one does with it", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  await page.goto("/");
  const input = page.getByTestId("chat-input");
  // The shell joins "pass" and "word", so the prompt itself does not contain the whole word.
  // Finding it in the page would mean that the remote's address leaked.
  await input.fill(
    "run: git init -b next tools && git -C tools -c user.name=a -c user.email=a@b.example commit --allow-empty -m First && git -C tools remote add origin https://ada:$(echo pass)word@gitlab.com/acme/lab/tools.git",
  );
  await input.press("Enter");
  await expect(page.getByTestId("agent-message")).toBeVisible();
  await page.reload();

  const bar = page.getByTestId("git-control-bar");
  const address = "https://gitlab.com/acme/lab/tools";
  await expect(bar.getByRole("link", { name: "tools" })).toHaveAttribute("href", address);
  await expect(bar.getByRole("link", { name: "next" })).toHaveAttribute(
    "href",
    `${address}/-/tree/next`,
  );
  expect(await page.content()).not.toContain("password");

  // The button sends a message of its own, and the draft must outlast that.
  await input.fill("What I am writing");
  await bar.getByRole("button", { name: "Pull Request" }).click();
  await expect(page.getByTestId("user-message").last()).toContainText("open a merge request");
  await expect(input).toHaveValue("What I am writing");
});
