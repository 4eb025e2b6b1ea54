/**
 * The list of conversations with 10,000 on the server beside one with 50:
 * node --import tsx bench/conversation-list.ts
 */
import { randomUUID } from "node:crypto";
import { mkdirSync, readFileSync, utimesSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { type Browser, chromium, type Page } from "@playwright/test";
import { ConversationClient } from "@velquin/agent-server-client";
import { findChromium } from "../scripts/find-chromium.ts";
import { getMedian } from "./get-median.ts";
import { servePage } from "./serve-page.ts";

const FEW = 50;
const MANY = 10_000;
const LOADED = 2000;
const OPENINGS = 9;
/**
 * The largest accepted ratio of the two median openings: 600 ms against 500 ms is 1.2 and still
 * passes.
 */
const MAX_RATIO = 1.2;
/**
 * Only a label for the table. The limit itself belongs to the browser's "longtask" entries, so
 * another number here wouldn't change which tasks are recorded.
 */
const MAX_TASK_MS = 50;
const HOUR_MS = 3_600_000;

type Served = Awaited<ReturnType<typeof servePage>>;

/** Copies the one that is there, and waits until the server has found them all. */
async function addConversations({ home, client, conversationId }: Served, count: number) {
  const directory = join(home, ".velquin", "conversations");
  const read = (name: string) => readFileSync(join(directory, conversationId, name), "utf8");
  // Read once, since every copy shares the events and differs in its record only by id, title and
  // times.
  const [record, events] = [JSON.parse(read("conversation.json")), read("events.jsonl")];
  // Without a pause: the server, in this very process, must not find half of one.
  for (let number = 1; number < count; number++) {
    const id = randomUUID();
    const folder = join(directory, id);
    // Each copy is a minute older than the one before, and the first is already 61 minutes old.
    // That gives the list a definite order and keeps the copied conversation the newest.
    const changed = new Date(Date.now() - HOUR_MS - number * 60_000);
    const info = {
      ...record.info,
      id,
      title: `Conversation ${number}`,
      created_at: changed.toISOString(),
      updated_at: changed.toISOString(),
    };
    mkdirSync(folder);
    writeFileSync(join(folder, "conversation.json"), JSON.stringify({ ...record, info }));
    writeFileSync(join(folder, "events.jsonl"), events);
    // Without this the file's own times would say that every copy has changed just now, against
    // what its record tells.
    utimesSync(join(folder, "events.jsonl"), changed, changed);
  }
  const conversations = new ConversationClient(client);
  while (true) {
    // The limit is the full count, so that one answer can hold them all. The original is among
    // them, which is why the copies are numbered from 1 to count - 1.
    const { items } = await conversations.searchConversations({ limit: count });
    if (items.length === count) return;
    await pause(500);
  }
}

async function open(browser: Browser, address: string): Promise<Page> {
  const page = await browser.newPage({ viewport: { width: 1280, height: 900 } });
  // Runs before the page's own scripts, so that the long tasks of the loading are seen too.
  await page.addInitScript(() => {
    localStorage.setItem("velquin-onboarded", "1");
    new PerformanceObserver((list) => {
      // Looked up anew for each batch, because takeTasks puts another array in its place; a kept
      // reference would go on filling the old one.
      const tasks = ((globalThis as { tasks?: number[] }).tasks ??= []);
      for (const { duration } of list.getEntries()) tasks.push(duration);
    }).observe({ type: "longtask" });
  });
  await page.goto(address);
  await page.getByTestId("conversation-card").first().waitFor();
  return page;
}

/** Until the first rows are drawn. */
async function measureOpening(browser: Browser, address: string): Promise<number> {
  const page = await open(browser, address);
  // performance.now() counts from the start of the navigation, so its value in the frame after the
  // first card is the whole opening time, without a start of its own.
  const time = await page.evaluate(
    () => new Promise<number>((resolve) => requestAnimationFrame(() => resolve(performance.now()))),
  );
  await page.close();
  return time;
}

/** The long tasks since the last call. */
const takeTasks = (page: Page): Promise<number[]> =>
  page.evaluate(() => {
    const kept = globalThis as { tasks?: number[] };
    const tasks = kept.tasks ?? [];
    kept.tasks = [];
    return tasks;
  });

async function loadRows(page: Page): Promise<void> {
  const list = page.getByTestId("conversation-panel");
  const more = list.getByRole("button", { name: "Load more" });
  // Counts 20 rows as there from the start and 20 more for each click, which makes 99 clicks for
  // 2000. Playwright's click waits until the button can be used, which paces the loop.
  for (let count = 20; count < LOADED; count += 20) await more.click();
  // The button must still be there at the end, as the server has more conversations than LOADED.
  // With a LOADED as large as MANY this could wait in vain.
  await more.waitFor();
}

/** Scrolls by the height of the list, a step a frame, and tells in how many steps. */
const scrollToEnd = (page: Page): Promise<number> =>
  page.evaluate(async () => {
    let scroller = document.querySelector("[data-testid=conversation-card]")?.parentElement;
    // Climbs from a card to the nearest ancestor whose content is taller than itself. The one
    // pixel allows for rounded heights.
    while (scroller && scroller.scrollHeight <= scroller.clientHeight + 1) {
      scroller = scroller.parentElement;
    }
    if (!scroller) throw new Error("The list can't be scrolled.");
    scroller.scrollTop = 0;
    let steps = 0;
    // Ends when a step no longer moves the list, and counts that step too. With a height of 800
    // and 2000 of content, scrollTop goes from 0 to 800, to 1200 and stays at 1200: 3 steps.
    for (let top = -1; scroller.scrollTop > top; steps++) {
      top = scroller.scrollTop;
      scroller.scrollTop += scroller.clientHeight;
      await new Promise((resolve) => requestAnimationFrame(resolve));
    }
    scroller.scrollTop = 0;
    return steps;
  });

/** Changes the newest conversation on the server, and tells which cards the page draws anew. */
async function countChangedCards(page: Page, { client, conversationId }: Served): Promise<number> {
  await page.evaluate(() => {
    // A set, as one card can change in several places and still counts once.
    const changed = new Set<Element>();
    (globalThis as { changed?: Set<Element> }).changed = changed;
    new MutationObserver((changes) => {
      for (const { target } of changes) {
        // When characterData changes, the target is a text node, which has no closest(); its
        // parent element leads to the card.
        const element = target instanceof Element ? target : target.parentElement;
        const card = element?.closest("[data-testid=conversation-card]");
        if (card) changed.add(card);
      }
    }).observe(document, { subtree: true, childList: true, characterData: true, attributes: true });
  });
  const title = "It goes on";
  // Goes to the server past the page, so the page learns of the change only by fetching it. The
  // observer has to be in place before.
  await new ConversationClient(client).updateConversation(conversationId, { title });
  // As when the user comes back to the window, which doesn't wait for the next refresh.
  await page.evaluate(() => window.dispatchEvent(new Event("visibilitychange")));
  await page.getByText(title).waitFor();
  // Without the set this gives NaN, which differs from 1 and so fails the run.
  return page.evaluate(() => (globalThis as { changed?: Set<Element> }).changed?.size ?? NaN);
}

const browser = await chromium.launch({ executablePath: findChromium() ?? undefined });
const few = await servePage();
/**
 * A second server with a home of its own, so that the two lists can't mix and both can be opened
 * in turn.
 */
const many = await servePage();
try {
  await addConversations(few, FEW);
  await addConversations(many, MANY);
  const openings: Record<"few" | "many", number[]> = { few: [], many: [] };
  for (let opening = 0; opening < OPENINGS; opening++) {
    // The two take turns, so that a machine that gets slower or faster during the run affects both
    // medians alike.
    openings.few.push(await measureOpening(browser, few.address));
    openings.many.push(await measureOpening(browser, many.address));
  }
  const ratio = getMedian(openings.many) / getMedian(openings.few);

  const page = await open(browser, many.address);
  await loadRows(page);
  // Includes the tasks of the opening, and empties the list. Each later call then gets only the
  // tasks of its own step, which is why one follows every step.
  const loadingTasks = await takeTasks(page);
  const steps = await scrollToEnd(page);
  const scrollingTasks = await takeTasks(page);
  const changedCards = await countChangedCards(page, many);
  const changeTasks = await takeTasks(page);

  const formatTasks = (tasks: number[]) =>
    tasks.length ? `${tasks.length}, at most ${Math.max(...tasks)} ms` : "none";
  console.table({
    [`first rows of ${FEW}`]: `${getMedian(openings.few).toFixed(0)} ms`,
    [`first rows of ${MANY}`]: `${getMedian(openings.many).toFixed(0)} ms, ${ratio.toFixed(2)} times`,
    [`tasks over ${MAX_TASK_MS} ms while ${LOADED} rows load`]: formatTasks(loadingTasks),
    [`tasks over ${MAX_TASK_MS} ms in ${steps} scrolled screens`]: formatTasks(scrollingTasks),
    "rows drawn anew when one conversation changes": changedCards,
    [`tasks over ${MAX_TASK_MS} ms for it`]: formatTasks(changeTasks),
  });
  // Tasks during loading and after the change are only reported. Setting exitCode instead of
  // calling process.exit() lets the finally block still close the browser and the servers.
  if (ratio > MAX_RATIO || scrollingTasks.length > 0 || changedCards !== 1) process.exitCode = 1;
} finally {
  await browser.close();
  await few.close();
  await many.close();
}
