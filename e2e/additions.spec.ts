import { expect } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("a secret that the user adds while the conversation goes on is there for the next command", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  await page.goto("/");
  await page.getByTestId("chat-input").fill("run: echo ${RELEASE_KEY:-no key}");
  await page.keyboard.press("Enter");
  const chat = page.getByTestId("chat-scroll");
  await expect(chat.getByTestId("agent-message")).toHaveCount(1);

  // Without a mouse.
  const plus = page.getByRole("button", { name: "More actions" });
  await plus.focus();
  await page.keyboard.press("Enter");
  const entry = page.getByRole("menuitem", { name: "Add secret" });
  await expect(entry).toBeVisible();
  await page.keyboard.type("Add s");
  await expect(entry).toBeFocused();
  await page.keyboard.press("Enter");

  const dialog = page.getByRole("dialog", { name: "Add secret" });
  await dialog.getByRole("button", { name: "Add a new secret" }).press("Enter");
  await dialog.getByLabel("Name").fill("RELEASE_KEY");
  await dialog.getByLabel("Value").fill("12345");
  await page.keyboard.press("Enter");
  await expect(dialog.getByRole("status")).toHaveText("Added RELEASE_KEY to this conversation.");
  await page.keyboard.press("Escape");
  await expect(plus).toBeFocused();

  // The server hides the value itself wherever it turns up.
  await page.getByTestId("chat-input").fill("run: echo characters: ${#RELEASE_KEY}");
  await page.keyboard.press("Enter");
  await expect(chat.getByTestId("agent-message")).toHaveCount(2);
  await chat.getByTestId("event-group").last().getByRole("button").first().click();
  await expect(chat).toContainText("characters: 5");
});
