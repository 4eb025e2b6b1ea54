import { createRoot } from "react-dom/client";
import { TerminalView } from "#/components/features/workspace-panel/terminal/terminal-view.tsx";
import { AgentServerUIRoot } from "#/components/providers/agent-server-ui-root.tsx";
import "#/styles/page.css";
import { collectLongTasks, wait } from "./in-page.js";

/** A joined text is put together only when it is read. One that came from a server is whole. */
const makeWhole = (text) => JSON.parse(JSON.stringify(text));

const print = (text) => ({
  kind: "ObservationEvent",
  source: "environment",
  action_id: "run",
  observation: { kind: "TerminalObservation", content: [{ type: "text", text }] },
});

let root;

/** How long it takes until the newest output can be read, and the long tasks meanwhile. */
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
  root = createRoot(box);
  const start = performance.now();
  let duration = 0;
  const tasks = await collectLongTasks(async () => {
    root.render(
      <AgentServerUIRoot>
        <div style={{ height: 800 }}>
          <TerminalView events={events} />
        </div>
      </AgentServerUIRoot>,
    );
    while (!box.textContent.includes(`output ${outputs - 1}`)) await wait(5);
    duration = performance.now() - start;
  });
  return { duration, tasks };
};

window.closeTerminal = async () => {
  root.unmount();
  document.body.replaceChildren();
  await wait(500);
};
