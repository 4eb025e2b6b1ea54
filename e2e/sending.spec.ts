import { expect, type Route } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("a first message is on the screen at once, outlives failed starts, and is sent once", async ({
  page,
  stack,
  pageErrors,
}) => {
  pageErrors.expect(/ 500 .*\/api\/conversations/, /ERR_FAILED/);
  await settleIn(stack, page);
  const mishaps = [
    (route: Route) => route.fulfill({ status: 500, json: { detail: "The disk is full." } }),
    // The server does its work, but its answer gets lost.
    (route: Route) => route.fetch().then(() => route.abort()),
  ];
  await page.route("**/api/conversations", (route) => {
    const happen = mishaps.shift();
    return happen ? happen(route) : route.continue();
  });
  await page.goto("/");
  await page.waitForLoadState("networkidle");
  await expect(page.getByRole("button", { name: /rehearsal/ })).toBeVisible();
  const input = page.getByTestId("chat-input");
  await input.fill("run: echo once");
  const isShown = await input.evaluate((box) => {
    box.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true }));
    return new Promise<boolean>((resolve) => {
      requestAnimationFrame(() =>
        resolve(document.querySelector("[data-testid=user-message]") !== null),
      );
    });
  });
  expect(isShown).toBe(true);

  const alert = page.getByRole("alert");
  const retry = page.getByRole("button", { name: "Retry" });
  await expect(alert).toHaveText("The disk is full.");
  await retry.click();
  await expect(alert).toContainText("Disconnected");
  await retry.click();
  await expect(page.getByTestId("agent-message")).toBeVisible();
  await expect(page.getByTestId("user-message")).toHaveCount(1);
});

test("a message that is taken back joins what was written since, with its files", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  await page.goto("/");
  const input = page.getByTestId("chat-input");
  await input.fill("Hello");
  // The key comes before the picture has been read.
  await input.evaluate(async (box) => {
    const clipboardData = new DataTransfer();
    const picture = new File([new Uint8Array(3_000_000)], "a.png", { type: "image/png" });
    clipboardData.items.add(picture);
    const options = { bubbles: true, cancelable: true };
    box.dispatchEvent(new ClipboardEvent("paste", { ...options, clipboardData }));
    await Promise.resolve();
    box.dispatchEvent(new KeyboardEvent("keydown", { ...options, key: "Enter" }));
  });
  await expect(page.getByTestId("agent-message")).toBeVisible();
  await expect(page.getByTestId("user-message").locator("img")).toHaveCount(1);

  // An upload that never ends.
  await page.route("**/api/file/**", () => {});
  const buffer = Buffer.from("notes");
  await page.getByTestId("upload-files").setInputFiles({ name: "a.txt", mimeType: "", buffer });
  await expect(page.getByTestId("attachments")).toContainText("a.txt");
  await input.fill("Read this");
  await page.keyboard.press("Enter");
  const message = page.getByTestId("user-message").last();
  await expect(message).toContainText("Read this");
  await expect(page.getByTestId("attachments")).toHaveCount(0);
  await input.fill("Next thought");
  await message.hover();
  await message.getByRole("button", { name: "Stop" }).click();
  await expect(input).toHaveValue("Read this\n\nNext thought");
  await expect(page.getByTestId("attachments")).toContainText("a.txt");
  await expect(page.getByTestId("user-message")).toHaveCount(1);
});
