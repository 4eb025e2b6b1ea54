// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test } from "vitest";
import { keepFocus } from "./focus-keeper.ts";

/**
 * Ends the keeper of the current test; each test starts one of its own.
 */
let stop: () => void;
beforeEach(() => {
  stop = keepFocus();
});
afterEach(() => {
  // Comes before the page is emptied, so that the clearing isn't taken for a loss of focus.
  stop();
  document.body.replaceChildren();
});

const element = (id: string) => document.getElementById(id) as HTMLButtonElement;
/**
 * The keeper looks in a timeout without delay after a change; 20 ms give it time to have done so.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 20));

// In each page, "gone" loses the focus and "next" should get it. The last row has no "next": the
// link stands outside main, where the search ends, so the focus stays on the body.
test.each([
  [
    "what follows it",
    "<p><a href='#'>x</a><i><button id=gone></button></i></p><a href='#' id=next>",
  ],
  [
    "its neighbour, at the end of a list",
    "<ul><li id=next tabindex=0><li id=gone tabindex=0></ul><a href='#'>",
  ],
  [
    "its neighbour, at the end of a long list",
    "<p><i data-block=0><a href='#' id=next></a></i><i data-block=0 id=gone tabindex=0></i></p><a href='#'>",
  ],
  [
    "its own card",
    "<article><a href='#' id=next></a><button id=gone></button></article><a href='#'>",
  ],
  ["nothing beyond its area", "<main><i id=gone tabindex=0></i></main><a href='#'>x</a>"],
])("what goes away leaves the focus to %s", async (_, html) => {
  document.body.innerHTML = `<div>${html}</div>`;
  const heir = document.getElementById("next") ?? document.body;
  element("gone").focus();
  element("gone").remove();
  await settle();
  await expect.poll(() => document.activeElement).toBe(heir);
});

test("a button that goes while it is disabled leaves the focus to what follows it", async () => {
  document.body.innerHTML = "<div><button id=gone></button><button id=next></button></div>";
  element("gone").focus();
  element("gone").disabled = true;
  // Lets the keeper see the button disabled. With no dialog around it, nothing stands in, and the
  // marked place is kept for the removal.
  await settle();
  element("gone").remove();
  await expect.poll(() => document.activeElement).toBe(element("next"));
});

test("whoever has clicked beside a button is not called back when it goes", async () => {
  document.body.innerHTML = "<div><button id=gone></button><button></button></div>";
  element("gone").focus();
  element("gone").blur();
  // The keeper now finds the button present, enabled and without focus, and forgets it. Without
  // this pause it would see only the removal and pass the focus on.
  await settle();
  element("gone").remove();
  await settle();
  expect(document.activeElement).toBe(document.body);
});

test("a dialog has the focus as long as its button is disabled", async () => {
  document.body.innerHTML =
    "<div id=dialog aria-modal=true tabindex=-1><button id=save></button></div>";
  element("save").focus();
  element("save").disabled = true;
  // The button sits in an aria-modal element, which holds the focus until the button is enabled
  // again.
  await expect.poll(() => document.activeElement).toBe(element("dialog"));
  element("save").disabled = false;
  await expect.poll(() => document.activeElement).toBe(element("save"));
});

test("a text box that goes leaves the focus to the one that takes its place", async () => {
  document.body.innerHTML =
    "<main><textarea id=gone name=message></textarea><button></button></main>";
  element("gone").focus();
  element("gone").outerHTML = "<textarea name=message disabled></textarea>";
  await settle();
  // The new box has the same name and is disabled, so the keeper waits for it instead of focusing
  // the button behind it.
  expect(document.activeElement).toBe(document.body);
});

test("another page is left to begin where it likes", async () => {
  document.body.innerHTML = "<main><button id=gone></button><button></button></main>";
  element("gone").focus();
  // The place was marked under the old path. As the paths now differ and the button stood in main,
  // the second button isn't focused.
  history.pushState(null, "", "/elsewhere");
  element("gone").remove();
  await settle();
  expect(document.activeElement).toBe(document.body);
});
