// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { notifySuperAdminSetupStep } from "#/utils/setup-guide/setup-step-event.ts";
import { runSetupTour, teardownSetupTour, useSetupTourStore } from "./run-setup-tour.ts";
import type { SetupTour } from "./setup-tour.ts";
import { chooseTourPopoverSide } from "./tour-anchor.ts";

// Nothing is laid out here.
Element.prototype.scrollIntoView = () => {};

// The running tour and its store belong to the module, so a tour left over from one test would
// reach into the next.
afterEach(() => {
  teardownSetupTour();
  document.body.innerHTML = "";
});

/**
 * "#none" matches nothing in these tests, so the first stop depends on the second selector in its
 * list.
 */
const TOUR: SetupTour = {
  stops: [
    { anchor: "#none, #cards", route: "/cards", advanceOnClick: ".card", title: "Cards", body: "" },
    { anchor: "#dialog", waitForComplete: "added", title: "Dialog", body: "" },
  ],
};
/**
 * The i element lies inside the anchor but outside .card, for a click that must not count.
 */
const CARDS = '<div id="cards"><i></i><b class="card"></b></div>';
const DIALOG = '<div aria-modal="true"><p id="dialog"></p></div>';

const labels = { next: "Next", previous: "Back", done: "Done" };
function start(tour = TOUR) {
  // A variable takes the router's place. Navigating renders nothing, so each test inserts its own
  // markup.
  let path = "/";
  const navigation = { navigate: (next: string) => (path = next), getCurrentPath: () => path };
  return runSetupTour(tour, navigation, labels);
}
const shown = () => useSetupTourStore.getState().shown;
const isActive = () => useSetupTourStore.getState().isActive;
const shows = (title: string | undefined) =>
  vi.waitFor(() => expect(shown()?.stop.title).toBe(title));
const click = (selector: string) => document.querySelector<HTMLElement>(selector)?.click();

test("a tour leads from the clicked card to its dialog, and ends when the step is done", async () => {
  document.body.innerHTML = CARDS;
  const end = start();
  expect(isActive()).toBe(false);
  await shows("Cards");
  click("i");
  // Outlasts the 280 ms that a click waits before it leads on, so a click wrongly accepted would
  // show by now.
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(shown()?.stop.title).toBe("Cards");
  click(".card");
  await shows(undefined);
  expect(isActive()).toBe(true);
  // The guide comes back while the page takes its time.
  await vi.waitFor(() => expect(isActive()).toBe(false));

  document.body.insertAdjacentHTML("beforeend", DIALOG);
  await shows("Dialog");
  expect(isActive()).toBe(true);
  // The way back lies behind the dialog.
  expect([shown()?.onNext, shown()?.onBack]).toEqual([undefined, undefined]);
  // The foreign id must change nothing. "added" leads from index 1 to index 2, where there is no
  // stop, and so ends the tour.
  notifySuperAdminSetupStep("other");
  notifySuperAdminSetupStep("added");
  await end;
  expect([shown(), isActive()]).toEqual([null, false]);
});

test("a tour begins in the dialog that is open, and ends with it", async () => {
  // The cards lie behind the open dialog, so the start passes over index 0 and takes index 1.
  document.body.innerHTML = CARDS + DIALOG;
  const end = start();
  await shows("Dialog");
  // The anchor goes with its dialog, which the tour's MutationObserver notices.
  document.querySelector("[aria-modal]")?.remove();
  await end;
  expect(isActive()).toBe(false);
});

test("of two tours only the newer one is shown", async () => {
  const first = start();
  const second = start({ stops: [{ anchor: "#cards", title: "Second", body: "" }] });
  document.body.innerHTML = CARDS;
  // The first tour is aborted while it awaits its anchor. It must end without tearing down the
  // second, which is the running one by then.
  await first;
  await shows("Second");
  // This stop has neither advanceOnClick nor waitForComplete, so onNext exists; it leads to index
  // 1, past the only stop.
  shown()?.onNext?.();
  await second;
  expect(isActive()).toBe(false);
});

// In jsdom's window height of 768, the first row leaves 250 pixels below the anchor and gets
// bottom; the third leaves 200 below but 300 above and gets top. The last fills the whole height
// and still gets bottom.
test.each([
  ["left", { left: 300, bottom: 518 }, "bottom"],
  ["left", { left: 341, bottom: 768 }, "left"],
  ["left", { top: 300, bottom: 568 }, "top"],
  ["top", { top: 300, bottom: 500 }, "bottom"],
  [undefined, { top: 0, bottom: 768 }, "bottom"],
] as const)("a popover that wants %s of %j gets %s", (wanted, box, side) => {
  const anchor = { top: 0, left: 0, right: window.innerWidth, ...box };
  expect(chooseTourPopoverSide(anchor, wanted)).toBe(side);
});
