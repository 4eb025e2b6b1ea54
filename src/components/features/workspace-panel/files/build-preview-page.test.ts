// @vitest-environment jsdom
import { expect, test } from "vitest";
import { buildPreviewPage } from "./build-preview-page.ts";

/**
 * Relative addresses resolve against the folder docs, so "../a.png" ends up in workspace/a.png.
 */
const ADDRESS = "http://server.example/api/conversations/1/workspace/docs/index.html?v=1";

// The page brings one sample of each thing to be dropped, with "PreConnect" in mixed case to show
// that case doesn't matter.
test("a page gets what it needs from its own server, and nothing from others", () => {
  const html = `<base href="http://evil.example"><link rel="PreConnect" href="http://evil.example">
    <script>steal()</script><a href="#end">End</a><img src="../a.png" srcset="b.png 2x">`;
  const page = new DOMParser().parseFromString(buildPreviewPage(html, ADDRESS), "text/html");
  // The policy has to come first in the head, because one in a meta element doesn't govern what
  // stands before it.
  expect(page.head.firstElementChild?.getAttribute("content")).toBe(
    "default-src data: http://server.example; style-src data: http://server.example 'unsafe-inline'; frame-src 'none'",
  );
  expect(page.querySelector("base, link, script, [srcset]")).toBeNull();
  expect(page.querySelector("a")?.getAttribute("href")).toBe("about:srcdoc#end");
  expect(page.querySelector("img")?.getAttribute("src")).toBe(
    "http://server.example/api/conversations/1/workspace/a.png",
  );
});

// Null means that the attribute is absent. Only a jump within the page and a link to another site
// keep a target; addresses on the page's server or the app's own origin lose theirs.
test.each([
  ["#end", "about:srcdoc#end", null],
  ["https://other.example/a", "https://other.example/a", "_blank"],
  ["other.html", null, null],
  ["http://server.example/api/conversations/1/workspace/other.html", null, null],
  [`${location.origin}/settings`, null, null],
  ["javascript:steal()", null, null],
])("a link to %j leads to %j", (target, href, window) => {
  // Each target is tried twice, as a plain link and as one inside a drawing, which must lose all
  // its attributes whatever the target is.
  const html = `<a href="${target}">Link</a><svg><a xlink:href="${target}">Link</a></svg>`;
  const page = new DOMParser().parseFromString(buildPreviewPage(html, ADDRESS), "text/html");
  const [link, drawnLink] = page.querySelectorAll("a");
  expect(link?.getAttribute("href")).toBe(href);
  expect(link?.getAttribute("target")).toBe(window);
  expect(drawnLink?.attributes).toHaveLength(0);
});
