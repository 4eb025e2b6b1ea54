import { type Browser, expect, type Page } from "@playwright/test";
import { endRoutes, type PageErrors } from "./journey.ts";
import { recordOutsideRequests } from "./record-outside-requests.ts";
import { savePreferences, settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

const ANALYTICS_HOST = "http://analytics.example";
const LAUNCH_PATH = "/launch?prompt=a+secret+plan";

/** The page ships without an analytics project. This gives it one, as whoever builds it may. */
async function addAnalyticsKey(page: Page) {
  await page.route("**/assets/*.js", async (route) => {
    const response = await route.fetch();
    const script = await response.text();
    await route.fulfill({
      response,
      body: script.replace(
        /provider:(["'`])posthog\1/,
        `$&,apiKey:"phc_journey",apiHost:"${ANALYTICS_HOST}"`,
      ),
    });
  });
}

async function answerConsent(page: Page, isGranted: boolean) {
  const form = page.getByTestId("telemetry-consent-form");
  await form.getByRole("checkbox").setChecked(isGranted);
  await form.getByRole("button").click();
  await expect(form).toBeHidden();
}

type Visit = { hasKey?: boolean; doNotTrack?: boolean; consent?: boolean };

/** Opens the page, looks around, comes back and goes. */
async function lookAround(page: Page, { hasKey = true, doNotTrack, consent }: Visit) {
  if (hasKey) await addAnalyticsKey(page);
  if (doNotTrack) {
    await page.addInitScript(() => Object.defineProperty(navigator, "doNotTrack", { value: "1" }));
  }
  await page.goto(LAUNCH_PATH);
  if (consent !== undefined) await answerConsent(page, consent);
  await page.getByRole("button", { name: "Skip for now" }).click();
  for (const path of ["/settings", LAUNCH_PATH]) {
    await page.goto(path);
    await expect(page.getByTestId("root-layout")).toBeVisible();
  }
  // What was kept back leaves when the page does.
  await page.goto("about:blank");
  await page.waitForTimeout(500);
}

/** Answers what a visit sends to other hosts. */
async function visit(browser: Browser, pageErrors: PageErrors, address: string, options: Visit) {
  const outside = await recordOutsideRequests();
  const context = await browser.newContext({
    baseURL: address,
    proxy: { server: outside.server, bypass: "localhost" },
  });
  pageErrors.watch(context);
  try {
    await lookAround(await context.newPage(), options);
    if (options.consent) await expect.poll(() => outside.requests).not.toEqual([]);
    return outside.requests;
  } finally {
    await endRoutes(context);
    await context.close();
    outside.close();
  }
}

test("a visit leaves no trace outside unless the user has agreed to it", async ({
  browser,
  stack,
  pageErrors,
}) => {
  const forgetAnswer = () => savePreferences(stack, { user_consents_to_analytics: null });

  await forgetAnswer();
  const agreed = await visit(browser, pageErrors, stack.address, { consent: true });
  const hosts = new Set(agreed.map(({ address }) => new URL(address).origin));
  expect([...hosts]).toEqual([ANALYTICS_HOST]);
  expect(JSON.stringify(agreed)).not.toContain("secret");

  const silent = [{ doNotTrack: true }, { hasKey: false }];
  expect(
    await Promise.all(silent.map((options) => visit(browser, pageErrors, stack.address, options))),
  ).toEqual([[], []]);

  await forgetAnswer();
  expect(await visit(browser, pageErrors, stack.address, { consent: false })).toEqual([]);
});

test("what a message shows loads nothing from elsewhere until the user asks", async ({
  page,
  stack,
}) => {
  const outside: string[] = [];
  await page.route(
    ({ hostname }) => hostname !== "localhost",
    (route) => {
      outside.push(route.request().url());
      return route.fulfill({ contentType: "image/svg+xml", body: "<svg/>" });
    },
  );
  await settleIn(stack, page);
  await page.goto("/");
  const host = "http://outside.example";
  const message = [
    `say slowly: ![chart](${host}/chart.png?secret) <img src="${host}/1.png" srcset="${host}/2.png"> <picture><source srcset="${host}/3.png"><img src="${host}/4.png"></picture> <video poster="${host}/5.png"></video> <p style="background:url(${host}/6.png)">seen</p>`,
    "```mermaid",
    "graph LR",
    `A@{ img: "${host}/7.png", label: "picture" } --> B[link]`,
    'click B "https://example.com/" _self',
    "```",
  ].join("\n");
  await page.getByTestId("chat-input").fill(message);
  await page.keyboard.press("Enter");

  const answer = page.getByTestId("agent-message");
  await expect(answer.getByText("seen")).toBeVisible();
  const link = page.getByTestId("mermaid-diagram").locator("a");
  await expect(link).toHaveAttribute("target", "_blank");
  await expect(link).toHaveAttribute("rel", /noopener/);
  expect(outside).toEqual([]);

  await answer.getByRole("button", { name: "chart outside.example" }).click();
  await expect(answer.getByRole("img", { name: "chart" })).toBeAttached();
  await expect.poll(() => outside).toEqual([`${host}/chart.png?secret`]);
});
