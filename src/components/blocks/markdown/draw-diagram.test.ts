/*
 * Tests renderDiagram directly, without the worker, and then the limit of the store of drawings.
 */
import { expect, test } from "vitest";
import { getStoredDrawing, storeDrawing } from "./draw-diagram.ts";
import { renderDiagram } from "./render-diagram.ts";

const render = (source: string) => renderDiagram({ id: "mermaid-1", source, fontFamily: "Arial" });

test("a diagram is drawn, and what it holds can run nothing", async () => {
  const svg = await render(
    'flowchart LR\n  A["<img src=x onerror=alert(1)>"] --> B\n  click A href "javascript:alert(1)"',
  );
  expect(svg).toMatch(/^<svg /);
  expect(svg).not.toMatch(/<img|javascript:|<script/);
});

test("half a diagram is none", async () => {
  expect(await render("flow")).toBeNull();
});

test("of more than 50 drawings the one stored first goes, even when it was just looked at", () => {
  for (let index = 0; index < 50; index += 1) storeDrawing(`${index}`, "<svg/>");
  // Storing 0 again moves it to the end, so 1 is now the oldest; reading 1 doesn't move it, and
  // the 51st drawing pushes it out.
  storeDrawing("0", "<svg/>");
  expect(getStoredDrawing("1")).toBeDefined();
  storeDrawing("50", "<svg/>");
  expect(getStoredDrawing("1")).toBeUndefined();
  expect(getStoredDrawing("0")).toBeDefined();
});
