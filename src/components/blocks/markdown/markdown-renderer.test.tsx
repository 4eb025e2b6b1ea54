// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import { NO_BACKEND } from "#/api/backend-registry/backend.ts";
import { CONVERSATION_MENTIONS_FEATURE } from "#/constants/conversation-mentions.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { experimentalFeaturesQueryKey } from "#/hooks/settings/use-experimental-features.ts";
import { MarkdownRenderer } from "./markdown-renderer.tsx";

// Otherwise earlier renderings would stay in the document, and a query by test id fails when it
// finds more than one element.
afterEach(cleanup);

/**
 * It has no hyphens: the test of the conversation links expects them to be added.
 */
const ID = "0123456789abcdef0123456789abcdef";

/** What the text becomes, without the classes that only concern its looks. */
function toHtml(content: string, options = {}): string {
  const { container } = render(<MarkdownRenderer content={content} {...options} />);
  // The first element is the renderer's own box, so only what stands inside it is compared.
  return (container.firstElementChild?.innerHTML ?? "").replace(/ class="[^"]*"/g, "");
}

// An address with a forbidden scheme goes, but its element stays. A forbidden element goes, but
// its text stays, except for a script, which goes as a whole. The prefix of an id keeps it from
// being taken for an element of the page, such as "root".
test.each([
  ["a script address", "[x](javascript:alert(1))", "<p><a>x</a></p>"],
  ["a hidden script address", '<a href=" java\tscript:alert(1)">x</a>', "<p><a>x</a></p>"],
  [
    "event attributes",
    '<img src="/api/conversations/1/workspace/c.png" onerror="alert(1)">',
    '<img src="/api/conversations/1/workspace/c.png">',
  ],
  ["a data address", "![x](data:image/svg+xml,y)", '<p><img alt="x"></p>'],
  ["a form", '<form action="/x"><button>Send</button></form>', "Send"],
  ["styles", '<p style="position:fixed">x</p><style>* {}</style>', "<p>x</p>* {}"],
  ["a script", "<script>alert(1)</script>x", "x"],
  ["ids of our own elements", '<a id="root">x</a>', '<p><a id="user-content-root">x</a></p>'],
  [
    "what a link may do to its opener",
    '<a href="https://a.b" target="other" rel="opener nofollow">x</a>',
    '<p><a href="https://a.b" rel="nofollow">x</a></p>',
  ],
])("%s does no harm", (_, content, html) => {
  expect(toHtml(content)).toBe(html);
});

test("elements a thousand deep become text", () => {
  const { container } = render(<MarkdownRenderer content={`${"<div>".repeat(1000)}deep`} />);
  expect(container.textContent).toBe("deep");
  // The count includes the renderer's own box. The text must survive although most of the 1000
  // elements do not.
  expect(container.querySelectorAll("div").length).toBeLessThan(100);
});

test("raw HTML is shown as it is written when it is not allowed", () => {
  expect(toHtml("<b>x</b>", { allowHtml: false })).toBe("<p>&lt;b&gt;x&lt;/b&gt;</p>");
});

// Only null and undefined fall back to the children, so "" wins over "x".
test("an empty content counts, and the children only without one", () => {
  expect(toHtml("", { children: "x" })).toBe("");
  expect(render(<MarkdownRenderer>x</MarkdownRenderer>).container.textContent).toBe("x");
});

// The label and the text are elements of their own, so "Note" and "Right away" meet without a
// space. In the third case only the inner quote is an alert, as the outer one begins with "outer".
// In the last the marker does not come first.
test.each([
  ["> [!note] Right away\n> and on", "note", "NoteRight awayand on"],
  ["> [!WARNING]", "warning", "Warning"],
  ["> outer\n> > [!TIP]\n> > inner", "tip", "Tipinner"],
  ["> [!HINT]\n> x", null, null],
  ["> x\n> [!NOTE]", null, null],
])("%j is an alert of the kind %s", (content, kind, text) => {
  render(<MarkdownRenderer content={content} />);
  const alert = screen.queryByTestId(/^markdown-alert-/);
  // A kind of null stays null here and so stands for "no alert found".
  expect(alert?.dataset.testid ?? null).toBe(kind && `markdown-alert-${kind}`);
  expect(alert?.textContent?.replaceAll("\n", "") ?? null).toBe(text);
});

test("links to conversations lead there once that is switched on, whoever shows the others", async () => {
  // Draws links as <i>, which shows whether the caller's renderer was used.
  const components = { a: ({ children }: { children?: React.ReactNode }) => <i>{children}</i> };
  const content = `[one](CONVERSATION:${ID.toUpperCase()}) [two](conversation:12) [three](https://a.b)`;
  const queryClient = new QueryClient();
  const setMentions = (enabled: boolean) =>
    queryClient.setQueryData(experimentalFeaturesQueryKey(NO_BACKEND), [
      { key: CONVERSATION_MENTIONS_FEATURE, enabled },
    ]);
  setMentions(false);
  const { container } = renderTestElement(
    <MarkdownRenderer components={components} content={content} />,
    queryClient,
  );
  // While the feature is off, the first two are plain text and only the ordinary link reaches the
  // caller's renderer.
  expect(container.querySelector("p")?.innerHTML).toBe("one two <i>three</i>");
  setMentions(true);
  // Waits for the change in the query cache to be rendered. It also fails on a second link, so
  // "conversation:12", which is no full id, must have stayed text.
  const link = await screen.findByRole("link");
  const id = "01234567-89ab-cdef-0123-456789abcdef";
  expect(link).toMatchObject({ pathname: `/conversations/${id}`, title: id, textContent: "one" });
});

// "c++" is read as the language "c", since the pattern takes word characters only. The fence
// without a language counts as a block because its code, "x\n", holds a line break.
test.each([
  ["a fence of any language", "```c++\nx\n```", true],
  ["a fence without a language", "```\nx\n```", true],
  ["code in a line", "`x`", false],
])("%s: whether it can be copied", (_, content, canCopy) => {
  render(<MarkdownRenderer content={content} />);
  expect(screen.queryByTestId("copy-to-clipboard") !== null).toBe(canCopy);
});

/**
 * The scheme is added to the address only, and the text stays as it was written.
 */
const LINK = '<a href="http://www.a.org/b?c">www.a.org/b?c</a>';
test.each([
  ["Yes.[^1]\n\n[^1]: Really", "<p>Yes.[^1]</p>\n<p>[^1]: Really</p>"],
  [`(www.a.org/b?c), *www.a.org/b?c*.`, `<p>(${LINK}), <em>${LINK}</em>.</p>`],
  [
    "WWW.a.org:javascript:alert(1)",
    '<p><a href="http://WWW.a.org">WWW.a.org</a>:javascript:alert(1)</p>',
  ],
  ["README.md, bin/www.a.org, www.js", "<p>README.md, bin/www.a.org, www.js</p>"],
  ["~old~ and *~older~* ~~oldest~~", "<p><s>old</s> and <em><s>older</s></em> <s>oldest</s></p>"],
  ["~~a~ 5~10 or 20~30, ~/b and ~/c", "<p>~~a~ 5~10 or 20~30, ~/b and ~/c</p>"],
])("%j becomes %j", (content, html) => {
  expect(toHtml(content)).toBe(html);
});

test("a reference finds its definition when the text is complete", () => {
  const content = "See [notes].\n\nTwo.\n\nThree.\n\n[notes]: https://a.b";
  const { container, rerender } = render(<MarkdownRenderer content={content} streaming />);
  // While the text streams, the renderer hands no references to its blocks, so the first one knows
  // nothing of a definition in a later one.
  expect(container.querySelector("a")).toBeNull();
  // Now the definitions are collected from the whole text and given to each block.
  rerender(<MarkdownRenderer content={content} />);
  // The property holds the resolved address, hence the slash at the end.
  expect(container.querySelector("a")?.href).toBe("https://a.b/");
});
