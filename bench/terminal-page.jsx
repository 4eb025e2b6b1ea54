import { createRoot } from "react-dom/client";
import { TerminalView } from "#/components/features/workspace-panel/terminal/terminal-view.tsx";
import { AgentServerUIRoot } from "#/components/providers/agent-server-ui-root.tsx";
import "#/styles/page.css";

const wait = (milliseconds) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** A joined text is put together only when it is read. One that came from a server is whole. */
const makeWhole = (text) => JSON.parse(JSON.stringify(text));

const print = (text) => ({
  kind: "ObservationEvent",
  source: "environment",
  action_id: "run",
  observation: { kind: "TerminalObservation", content: [{ type: "text", text }] },
});

let root;

/** How long it takes until the newest output can be read, and the longest task meanwhile. */
window.openTerminal = async (outputs, length) => {
  const line = "\u001B[32m✓\u001B[0m src/cart.test.ts \u001B[1m(12 tests)\u001B[0m 48 ms\n";
  const text = line.repeat(Math.ceil(length / line.length));
  const events = Array.from({ length: outputs }, (_, index) =>
    print(makeWhole(`${text}output ${index}`)),
  );
  const box = document.createElement("div");
  box.style.height = "800px";
  document.body.replaceChildren(box);
  await wait(500);
  const tasks = [0];
  const observer = new PerformanceObserver((list) => {
    tasks.push(...list.getEntries().map(({ duration }) => duration));
  });
  observer.observe({ type: "longtask" });
  root = createRoot(box);
  const start = performance.now();
  root.render(
    <AgentServerUIRoot>
      <div style={{ height: 800 }}>
        <TerminalView events={events} />
      </div>
    </AgentServerUIRoot>,
  );
  while (!box.textContent.includes(`output ${outputs - 1}`)) await wait(5);
  const duration = performance.now() - start;
  await wait(500);
  observer.disconnect();
  return { duration, longestTask: Math.max(...tasks) };
};

window.closeTerminal = async () => {
  root.unmount();
  document.body.replaceChildren();
  await wait(500);
};
