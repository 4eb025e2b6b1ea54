// @vitest-environment jsdom
import { expect, test } from "vitest";
import { getTabbableElements } from "./tabbable-elements.ts";

test("finds the controls that Tab reaches, in their order", () => {
  const root = document.createElement("div");
  // Of the "size" group the chosen radio counts although it comes second; in "color" none is
  // chosen, so the first does.
  root.innerHTML = `
    <a>no address</a>
    <a id="link" href="/">link</a>
    <input type="hidden">
    <input type="radio" name="size">
    <input type="radio" name="size" id="chosen" checked>
    <input type="radio" name="color" id="first">
    <input type="radio" name="color">
    <button disabled>disabled</button>
    <fieldset disabled><input></fieldset>
    <div inert><button>inert</button></div>
    <button tabindex="-1">by script only</button>
    <div id="stop" tabindex="0"></div>
  `;
  document.body.replaceChildren(root);
  // Controls that must be left out have no id, so one found by mistake shows up as an empty string
  // and fails the comparison.
  const ids = getTabbableElements(root).map((element) => element.id);
  expect(ids).toEqual(["link", "chosen", "first", "stop"]);
});
