/*
 * Serves a shared conversation full of markup and checks that the page shows it as text: nothing
 * may set isHit, and no request may go to OUTSIDE. Small builders make the events of FIRST_PAGE,
 * and two routes answer the page in place of the server. The second route also fails the following
 * page until isFailing is cleared, which lets the journey see an error, what stays beside it, and
 * a retry.
 */
import { expect } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

const OUTSIDE = "http://outside.example";

/** Whatever may run or be fetched when it is taken for more than text. */
const MARKUP = [
  `<img src="${OUTSIDE}/a" onerror="isHit=1"><svg onload="isHit=1"></svg><script>isHit=1</script>`,
  `<iframe srcdoc="<script>parent.isHit=1</script>"></iframe><video poster="${OUTSIDE}/b"></video>`,
  `<style>@import "${OUTSIDE}/c";</style><link rel="stylesheet" href="${OUTSIDE}/d">`,
  `![x](${OUTSIDE}/e)`,
].join("\n");

/**
 * The number gives both the id and the second, so event 4 is "event-4" at 00:00:04 UTC and order
 * by time matches order by number. Numbers must differ, or ids would clash.
 */
const event = (number: number, kind: string, source: string, fields: object) => ({
  id: `event-${number}`,
  timestamp: new Date(Date.UTC(2026, 0, 1, 0, 0, number)).toISOString(),
  kind,
  source,
  ...fields,
});
const text = (content: string) => [{ type: "text", text: content }];
/**
 * The image beside the text lies at OUTSIDE, so showing it as a picture would count as a fetch.
 */
const message = (number: number, role: "user" | "assistant", content: string) =>
  event(number, "MessageEvent", role === "user" ? "user" : "agent", {
    llm_message: {
      role,
      content: [...text(content), { type: "image", image_urls: [`${OUTSIDE}/f`] }],
    },
    activated_skills: [],
    extended_content: [],
  });

/**
 * The action and its observation share this call id, and the observation also names "event-2".
 * Renumbering the action would part the two.
 */
const call = { tool_name: MARKUP, tool_call_id: "call" };
const FIRST_PAGE = [
  message(1, "user", MARKUP),
  event(2, "ActionEvent", "agent", {
    ...call,
    thought: text(MARKUP),
    thinking_blocks: [],
    summary: MARKUP,
    security_risk: "LOW",
    action: { kind: "TerminalAction", command: MARKUP },
  }),
  event(3, "ObservationEvent", "environment", {
    ...call,
    action_id: "event-2",
    observation: { kind: "TerminalObservation", command: MARKUP, content: text(MARKUP) },
  }),
  message(4, "assistant", MARKUP),
];

test("a shared conversation runs and fetches nothing, and stays when its next page fails", async ({
  page,
  stack,
  pageErrors,
}) => {
  await settleIn(stack, page);
  const fetched: string[] = [];
  // Listens before the page opens, so that its earliest requests are noted too.
  page.on("request", (request) => {
    if (request.url().startsWith(OUTSIDE)) fetched.push(request.url());
  });
  await page.route("**/api/shared-conversations?*", (route) =>
    route.fulfill({ json: [{ title: MARKUP, selected_branch: MARKUP, llm_model: MARKUP }] }),
  );
  let isFailing = true;
  await page.route("**/api/shared-events/search?*", (route) => {
    // Without page_id the request is for the first page, whose answer points to "event-5". With
    // it, the answer is 500 while isFailing holds, then event 5 and a null that ends the paging.
    const isFirst = !new URL(route.request().url()).searchParams.has("page_id");
    if (isFirst) return route.fulfill({ json: { items: FIRST_PAGE, next_page_id: "event-5" } });
    return isFailing
      ? route.fulfill({ status: 500, json: { detail: "The disk is full" } })
      : route.fulfill({ json: { items: [message(5, "user", "The end")], next_page_id: null } });
  });
  pageErrors.expect(/500/);

  await page.goto("/shared/conversations/hostile");
  // The literal tag in the heading shows that markup is displayed, not silently removed.
  await expect(page.getByRole("heading", { level: 1 })).toContainText("<script>");
  const steps = page.getByRole("button", { name: "Expand actions" });
  // An opened group no longer matches, so the first match is clicked until none is left. This
  // brings the markup inside the actions into view as well.
  while ((await steps.count()) > 0) await steps.first().click();

  // Going to the end of the conversation is what asks for the next page.
  await page.getByRole("main").press("End");
  await expect(page.getByText("The disk is full")).toBeVisible();
  await expect(page.getByTestId("agent-message").last()).toBeVisible();
  isFailing = false;
  await page.getByRole("button", { name: "Retry" }).click();
  await expect(page.getByText("The end")).toBeVisible();

  expect(fetched).toEqual([]);
  // Tests for the name and not its value, so an assignment of any kind would be noticed.
  expect(await page.evaluate(() => "isHit" in window)).toBe(false);
  await expect(page.getByRole("button", { name: "Branch from here" })).toHaveCount(0);
});
