/**
 * The chat of a conversation of 20,000 events beside one of 50: node --import tsx bench/chat.ts
 */
import { getMedian } from "./get-median.ts";
import { type MeasuredPage, measureInPage } from "./measure-in-page.ts";

const SIZES = [50, 20_000];
const OPENINGS = 7;
const CHANGES = 120;
const TYPED = "Why does it take so long?";

const formatMs = (value: number) => `${value.toFixed(1)} ms`;
/**
 * Costs of 12, 14 and 40 become "14.0 ms, at most 40.0 ms": the median for the usual case, the
 * maximum for a single stutter.
 */
const formatCosts = (costs: readonly number[]) =>
  `${formatMs(getMedian(costs))}, at most ${formatMs(Math.max(...costs))}`;

/**
 * The order matters, as the steps share one page: the last opening stays mounted, and the received
 * events remain in it, so that a conversation of 50 has 170 events when the streaming starts.
 */
async function measure(
  { page, call }: MeasuredPage,
  size: number,
): Promise<Record<string, string>> {
  const openings: number[] = [];
  for (let opening = 0; opening < OPENINGS; opening++) {
    openings.push(await call<number>("openConversation", size));
  }
  const received = await call<number[]>("receiveEvents", CHANGES);
  const streamed = await call<number[]>("streamAnswer", CHANGES);

  await call("streamInBackground");
  await page.getByTestId("chat-input").click();
  // 25 characters, 60 ms apart, keep the typing going for about 1.5 s while pieces arrive.
  await page.keyboard.type(TYPED, { delay: 60 });
  const presses = await call<number[]>("getKeyPresses");

  // Comes after getKeyPresses, which ends the background stream, so that no new pieces disturb the
  // scrolling.
  const { frames, tasks } = await call<{ frames: number[]; tasks: number[] }>("scrollToStart");
  return {
    "opened, until its rows show": formatMs(getMedian(openings)),
    "a new event": formatCosts(received),
    "a piece of a streamed answer": formatCosts(streamed),
    "a key press meanwhile, to the screen": formatCosts(presses),
    "scrolled by its height": formatCosts(frames),
    "tasks over 50 ms while scrolling to the start": `${tasks.length} in ${frames.length} steps`,
  };
}

await measureInPage("chat-page.jsx", async (page) => {
  // Code that has never run is slow.
  await measure(page, 200);
  const table: Record<string, Record<string, string>> = {};
  // Turns the results around: each measurement becomes a row, and each size adds its column to the
  // rows already there.
  for (const size of SIZES) {
    for (const [name, result] of Object.entries(await measure(page, size))) {
      table[name] = { ...table[name], [`${size} events`]: result };
    }
  }
  console.table(table);
});
