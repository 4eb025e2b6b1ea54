// @vitest-environment jsdom
import { expect, test } from "vitest";
import { copyToClipboard } from "./copy-to-clipboard.ts";

test("says when nothing could be copied, and leaves focus and selection as they were", async () => {
  // This document has neither a clipboard nor a copy command.
  document.body.innerHTML = "<button>Copy</button><p>Some text</p>";
  // The button and the paragraph are set up first because the fallback's own field takes both the
  // focus and the selection.
  document.querySelector("button")?.focus();
  const paragraph = document.querySelector("p");
  if (paragraph) document.getSelection()?.selectAllChildren(paragraph);

  // Both ways throw here, and the fallback puts everything back before its false comes out.
  expect(await copyToClipboard("secret")).toBe(false);
  expect(document.activeElement?.textContent).toBe("Copy");
  expect(document.getSelection()?.toString()).toBe("Some text");
  expect(document.querySelector("textarea")).toBeNull();
});
