import { ConversationClient } from "@velquin/agent-server-client";
import { expect, type Page } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

const getPlace = (page: Page, text: string) =>
  page
    .getByTestId("user-message")
    .filter({ hasText: text })
    .evaluate((message) => Math.round(message.getBoundingClientRect().top));

const getDistanceToEnd = (page: Page) =>
  page
    .getByTestId("chat-scroll")
    .evaluate(({ scrollHeight, clientHeight, scrollTop }) =>
      Math.round(scrollHeight - clientHeight - scrollTop),
    );

test("a reader keeps their place while older and newer messages come, and late pictures", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  await page.goto("/");
  await page.getByTestId("chat-input").fill("The first message");
  await page.keyboard.press("Enter");
  await expect(page.getByTestId("agent-message")).toBeVisible();
  const id = new URL(page.url()).pathname.split("/").at(-1) ?? "";

  const client = new ConversationClient({ host: stack.address, apiKey: stack.sessionApiKey });
  for (let count = 1; count <= 25; count += 1) {
    const content = [{ type: "text" as const, text: `Message ${count + 100}` }];
    await client.sendEvent(id, { role: "user", content }, { run: true });
    await expect(page.getByTestId("agent-message")).toHaveCount(count + 1);
  }
  await expect.poll(() => getDistanceToEnd(page)).toBe(0);

  await page.reload();
  await expect(page.getByText("Message 125", { exact: true })).toBeVisible();
  await expect.poll(() => getDistanceToEnd(page)).toBe(0);

  // The page of older messages waits until the place is known.
  let deliver = () => {};
  const isAsked = new Promise<void>((resolve) => {
    void page.route("**/events/search*", async (route) => {
      resolve();
      await new Promise<void>((release) => (deliver = release));
      await route.continue();
    });
  });
  const chat = page.getByTestId("chat-scroll");
  await chat.hover();
  await page.mouse.wheel(0, -10_000);
  await isAsked;
  const text = await chat.getByTestId("user-message").nth(1).textContent();
  const reference = /^Message \d+/.exec(text ?? "")?.[0] ?? "";
  const place = await getPlace(page, reference);
  const { length } = await chat.getByTestId("user-message").all();
  deliver();
  await expect(async () => {
    expect((await chat.getByTestId("user-message").all()).length).toBeGreaterThan(length);
  }).toPass();
  expect(await getPlace(page, reference)).toBe(place);

  await client.sendEvent(
    id,
    { role: "user", content: [{ type: "text", text: "A late message" }] },
    { run: true },
  );
  await expect(chat.getByText("A late message", { exact: true })).toBeAttached();
  expect(await getPlace(page, reference)).toBe(place);

  await chat
    .getByTestId("user-message")
    .first()
    .evaluate(async (message) => {
      const picture = new Image();
      picture.src = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="300"/>')}`;
      message.append(picture);
      await picture.decode();
      // Shown once, and then once more with what the page has made of it.
      for (let frame = 0; frame < 2; frame += 1) await new Promise(requestAnimationFrame);
    });
  expect(await getPlace(page, reference)).toBe(place);
  await page.getByTestId("scroll-to-bottom").click();
  await expect.poll(() => getDistanceToEnd(page)).toBe(0);
});
