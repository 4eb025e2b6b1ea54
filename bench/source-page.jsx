import { createRoot } from "react-dom/client";
import { AgentServerUIRoot } from "#/components/providers/agent-server-ui-root.tsx";
import { HighlightedSourceView } from "#/components/shared/highlighted-source-view.tsx";
import "#/styles/page.css";

const SCROLLS = 60;

const wait = (milliseconds) =>
  new Promise((resolve) => {
    setTimeout(resolve, milliseconds);
  });

/** The longest task while something happens. The browser tells of those that take 50 ms, else 0. */
async function watchTasks(work) {
  const tasks = [0];
  const observer = new PerformanceObserver((list) => {
    tasks.push(...list.getEntries().map(({ duration }) => duration));
  });
  observer.observe({ type: "longtask" });
  await work();
  await wait(500);
  observer.disconnect();
  return Math.max(...tasks);
}

/** Shows a file of so many equal lines, and scrolls through it. */
window.showSource = async (path, line, count) => {
  const text = line.repeat(count);
  const box = document.createElement("div");
  box.style.height = "800px";
  document.body.replaceChildren(box);
  const root = createRoot(box);
  const opening = await watchTasks(async () => {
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
  const scrolling = await watchTasks(async () => {
    for (let step = 0; step < SCROLLS; step++) {
      view.scrollTop += 2500;
      await wait(30);
    }
  });
  if (view.scrollTop < 2500) throw new Error("The text did not scroll.");
  root.unmount();
  return { opening, scrolling };
};
