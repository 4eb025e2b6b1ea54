/*
 * Puts a function on the window that shows a growing text with one of two Markdown renderers and
 * measures what this costs the page. For each length it renders and lays out synchronously, notes
 * the time and pauses, while collectLongTasks watches the whole sequence. Both renderers get the
 * same paragraph component, whose counter is shared by the module, so calls must not overlap.
 */
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import PlainMarkdown from "react-markdown";
import remarkGfm from "remark-gfm";
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";
import { AgentServerUIRoot } from "#/components/providers/agent-server-ui-root.tsx";
import "#/styles/page.css";
import { collectLongTasks, wait } from "./in-page.js";

const DELTA_PAUSE_MS = 40;

let renderedParagraphs = 0;

const components = {
  p({ children }) {
    renderedParagraphs += 1;
    return <p>{children}</p>;
  },
};

const RENDERERS = {
  ours: (text, streaming) => (
    <MarkdownRenderer
      content={text}
      components={components}
      streaming={streaming}
      includeHeadings
    />
  ),
  plain: (text) => (
    <PlainMarkdown remarkPlugins={[remarkGfm]} components={components}>
      {text}
    </PlainMarkdown>
  ),
};

/** Shows a text that grows to one length after the other, and is then complete. */
window.showGrowingText = async (renderer, text, lengths) => {
  const box = document.createElement("div");
  document.body.replaceChildren(box);
  const root = createRoot(box);
  const updates = [];
  const show = async (length, streaming) => {
    const start = performance.now();
    const content = RENDERERS[renderer](text.slice(0, length), streaming);
    // flushSync makes React commit before it returns; otherwise the time could end before the work
    // is done.
    flushSync(() => root.render(<AgentServerUIRoot>{content}</AgentServerUIRoot>));
    // Asking for the height makes the browser lay out the text now.
    if (box.offsetHeight >= 0) updates.push(performance.now() - start);
    await wait(DELTA_PAUSE_MS);
  };

  let streamedParagraphs = 0;
  const longTasks = await collectLongTasks(async () => {
    for (const length of lengths) await show(length, true);
    // Taken before the complete text is shown, so that its final render does not count. Without
    // lengths it is 0, and so is rendersEach.
    streamedParagraphs = renderedParagraphs;
    await show(text.length, false);
    // What is brought into its final form afterwards counts too.
    await wait(2000);
  });

  const paragraphs = box.querySelectorAll("p").length;
  root.unmount();
  renderedParagraphs = 0;
  return { updates, longTasks, rendersEach: streamedParagraphs / paragraphs };
};
