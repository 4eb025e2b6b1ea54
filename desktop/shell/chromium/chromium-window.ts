import { EventEmitter } from "node:events";
import { pathToFileURL } from "node:url";
import type { Protocol } from "devtools-protocol";
import type { ShellWindow, WindowOptions } from "../window-shell.ts";
import type { Page } from "./browser.ts";
import { BINDING } from "./page.ts";

const PAGE_EVENTS = ["loaded", "painted", "full-screen"];

type Size = { width: number; height: number };

export type ChromiumWindow = ShellWindow & {
  /** Runs an expression in the page, as if the user had asked for it. */
  evaluate(expression: string): Promise<unknown>;
  /** Takes what the page tells of its own window. */
  report(event: string, detail?: unknown): void;
  /** The browser has closed it. */
  leave: () => void;
};

async function evaluate({ session }: Page, expression: string): Promise<unknown> {
  const { result, exceptionDetails } = await session.ask("Runtime.evaluate", {
    expression,
    awaitPromise: true,
    returnByValue: true,
    userGesture: true,
  });
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? "It failed.");
  return result.value;
}

function callExpression(name: string, args: unknown[]): string {
  return `${name}(${args.map((value) => JSON.stringify(value)).join(", ")})`;
}

const MEASURE = `({
  content: { width: innerWidth, height: innerHeight },
  edge: { width: outerWidth - innerWidth, height: outerHeight - innerHeight },
  screen: { width: screen.availWidth, height: screen.availHeight },
})`;

async function measure(page: Page) {
  return (await evaluate(page, MEASURE)) as { content: Size; edge: Size; screen: Size };
}

async function setBounds({ session, targetId }: Page, bounds: Protocol.Browser.Bounds) {
  const { windowId } = await session.ask("Browser.getWindowForTarget", { targetId });
  await session.ask("Browser.setWindowBounds", { windowId, bounds });
}

/** Gives a new window its size, in the middle of the screen. */
async function placeWindow(page: Page, { width, height }: Size): Promise<void> {
  const { edge, screen } = await measure(page);
  const outer = { width: width + edge.width, height: height + edge.height };
  await setBounds(page, {
    ...outer,
    left: Math.max(0, Math.round((screen.width - outer.width) / 2)),
    top: Math.max(0, Math.round((screen.height - outer.height) / 2)),
  });
}

/** One application window. Its page attaches a moment later; what is asked until then waits. */
export function createChromiumWindow(
  { width, height, minWidth = 0, minHeight = 0, resizable = true }: WindowOptions,
  attached: Promise<Page>,
): ChromiumWindow {
  const events = new EventEmitter();
  let isDestroyed = false;
  let fixedHeight = height;

  const ready = attached.then(async (page) => {
    // A window that the browser remembers as maximised cannot be placed, and need not be.
    await placeWindow(page, { width, height }).catch(() => {});
    return page;
  });
  const whileOpen = (run: (page: Page) => unknown) => {
    // Whatever is asked of a page that is going away may fail.
    ready.then((page) => (isDestroyed ? undefined : run(page))).catch(() => {});
  };

  /** The browser's windows can be dragged to any size: this sets back what must not be. */
  const correctSize = async (page: Page) => {
    const { content, edge } = await measure(page);
    const wanted = resizable
      ? { width: Math.max(content.width, minWidth), height: Math.max(content.height, minHeight) }
      : { width, height: fixedHeight };
    if (wanted.width === content.width && wanted.height === content.height) return;
    await setBounds(page, {
      width: wanted.width + edge.width,
      height: wanted.height + edge.height,
    });
  };

  const leave = () => {
    if (isDestroyed) return;
    isDestroyed = true;
    events.emit("closed");
  };

  return {
    load: (target) =>
      whileOpen(({ session }) =>
        session.ask("Page.navigate", {
          url: "file" in target ? pathToFileURL(target.file).href : target.address,
        }),
      ),
    onLoaded: (run) => void events.on("loaded", run),
    onFirstPaint: (run) => void events.once("painted", run),
    onClosed: (run) => void events.once("closed", run),
    onFullScreen: (run) => void events.on("full-screen", run),
    show: () => whileOpen(({ session }) => session.ask("Page.bringToFront")),
    maximize: () => whileOpen((page) => setBounds(page, { windowState: "maximized" })),
    destroy() {
      attached
        .then(({ session, targetId }) => session.ask("Target.closeTarget", { targetId }))
        .catch(() => {});
      leave();
    },
    isDestroyed: () => isDestroyed,
    height: () => fixedHeight,
    setHeight(newHeight) {
      fixedHeight = newHeight;
      whileOpen(correctSize);
    },
    push: (channel, ...args) =>
      whileOpen((page) => evaluate(page, callExpression(`${BINDING}.push`, [channel, ...args]))),
    callPage: async (name, ...args) => {
      await evaluate(await ready, callExpression(name, args));
    },
    evaluate: async (expression) => evaluate(await ready, expression),
    report: (event, detail) => {
      if (event === "resized") whileOpen(correctSize);
      else if (PAGE_EVENTS.includes(event)) events.emit(event, detail);
    },
    leave,
  };
}
