/*
 * Answers the hooks request itself, with a command too long for the window, and checks that
 * consent can be given only after scrolling to its end. The conversation then starts without the
 * hooks.
 */
import { expect } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("a folder's hooks are read from their beginning, and run only once their end was seen", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  // The 120 line breaks push "echo hello" far below the first line, so the end is out of sight at
  // first.
  const command = `rm -rf /first${"\n".repeat(120)}echo hello`;
  await page.route("**/api/hooks", (route) => {
    const { project_dir } = route.request().postDataJSON() as { project_dir: string };
    const hooks = { session_start: [{ hooks: [{ type: "command", command }] }] };
    // Other folders get null, so the question can come only from the new conversation's folder.
    const isFolder = project_dir.endsWith("/workspace/project");
    return route.fulfill({ json: { hook_config: isFolder ? hooks : null } });
  });
  await page.goto("/");
  await page.getByTestId("chat-input").fill("run: echo hi");
  await page.getByTestId("chat-input").press("Enter");

  const allow = page.getByRole("button", { name: "Run hooks" });
  await expect(page.getByRole("heading", { name: "Run this folder's hooks?" })).toBeInViewport();
  await expect(allow).toBeDisabled();
  await allow.scrollIntoViewIfNeeded();
  await expect(allow).toBeEnabled();
  await page.getByRole("button", { name: "Start without hooks" }).click();
  await expect(page.getByTestId("agent-message")).toBeVisible();
});
