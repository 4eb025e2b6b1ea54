/*
 * Shows one file comparison at a time and puts functions on window that time it from outside. The
 * calls have an order: setDiff stores the texts, openDiff mounts them in a new root, scrollDiff
 * moves through what is mounted, and closeDiff takes it away again.
 */
import { createRoot } from "react-dom/client";
import { FileComparison } from "#/components/features/workspace-panel/commits/file-comparison.tsx";
import { AgentServerUIRoot } from "#/components/providers/agent-server-ui-root.tsx";
import "#/styles/page.css";
import { collectLongTasks, wait } from "./in-page.js";

let root;
let diff;

/** Apart from the opening, since it takes its time to bring long texts into the page. */
window.setDiff = (next) => {
  diff = next;
};

/** Also how long the user waits for the comparison. */
window.openDiff = async (status) => {
  const box = document.createElement("div");
  box.style.width = "700px";
  document.body.replaceChildren(box);
  root = createRoot(box);
  const start = performance.now();
  let duration = 0;
  const tasks = await collectLongTasks(async () => {
    root.render(
      <AgentServerUIRoot>
        <FileComparison file="app.ts" status={status} diff={diff} mode="diff" />
      </AgentServerUIRoot>,
    );
    // Looks every 5 ms, so the duration can be late by about that much.
    while (!document.querySelector("[data-side]")) await wait(5);
    duration = performance.now() - start;
    // Its colours follow.
    await wait(2000);
  });
  return { duration, tasks };
};

window.scrollDiff = async () => {
  const scroller = document.querySelector(".overflow-auto");
  const isInView = (fold) => fold.getBoundingClientRect().top < scroller.clientHeight;
  // Clicks the lowest button whose top lies above the bottom edge of the view, if there is one.
  const unfold = () => [...scroller.querySelectorAll("button")].findLast(isInView)?.click();
  let steps = 0;
  const tasks = await collectLongTasks(async () => {
    // Unfolding can make the content grow while it is scrolled, so the number of steps is capped
    // at 400. The one pixel allows for fractional scroll positions.
    while (scroller.scrollTop + scroller.clientHeight < scroller.scrollHeight - 1 && steps < 400) {
      unfold();
      scroller.scrollTop += scroller.clientHeight;
      await new Promise((resolve) => requestAnimationFrame(resolve));
      await wait(0);
      steps += 1;
    }
  });
  return { steps, tasks };
};

window.closeDiff = async () => {
  root.unmount();
  document.body.replaceChildren();
  // Leaves time for what follows the unmounting before the caller goes on, for example to measure
  // the memory.
  await wait(500);
};
