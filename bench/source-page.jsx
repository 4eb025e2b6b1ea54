/*
 * Puts a function on the window that opens a long source file in the highlighted view, scrolls
 * through it and returns the longest blocking task of either phase. A box of fixed height makes a
 * long text overflow, so that there is something to scroll.
 */
import { createRoot } from "react-dom/client";
import { AgentServerUIRoot } from "#/components/providers/agent-server-ui-root.tsx";
import { HighlightedSourceView } from "#/components/shared/highlighted-source-view.tsx";
import "#/styles/page.css";
import { collectLongTasks, wait } from "./in-page.js";

const SCROLLS = 60;

/** 0 when there is none. */
const findLongestTask = async (work) => Math.max(0, ...(await collectLongTasks(work)));

/** Shows a file of so many equal lines, and scrolls through it. */
window.showSource = async (path, line, count) => {
  const text = line.repeat(count);
  const box = document.createElement("div");
  box.style.height = "800px";
  document.body.replaceChildren(box);
  const root = createRoot(box);
  const opening = await findLongestTask(async () => {
    root.render(
      <AgentServerUIRoot>
        <div style={{ height: 800 }}>
          <HighlightedSourceView path={path} text={text} />
        </div>
      </AgentServerUIRoot>,
    );
    await wait(1000);
  });
  const view = box.querySelector("[tabindex]");
  const scrolling = await findLongestTask(async () => {
    // Sixty steps of 2500 pixels reach 150,000 at most; the browser stops at the end of a shorter
    // text.
    for (let step = 0; step < SCROLLS; step++) {
      view.scrollTop += 2500;
      await wait(30);
    }
  });
  if (view.scrollTop < 2500) throw new Error("The text did not scroll.");
  root.unmount();
  return { opening, scrolling };
};
