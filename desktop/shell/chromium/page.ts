import { readFileSync } from "node:fs";
import { join } from "node:path";
import { messageOf } from "../../../scripts/stack/errors.ts";
import type { OpenDecision, Sender, WindowOptions } from "../window-shell.ts";
import type { Page } from "./browser.ts";

export type PageSender = Omit<Sender, "window">;

type Message = {
  /** Only with a request that waits for an answer. */
  id?: number;
  channel: string;
  args: unknown[];
};

/** Null for what only a page would send that has got hold of the binding. */
function readMessage(payload: string): Message | null {
  try {
    const { id, channel, args } = JSON.parse(payload) as Partial<Message>;
    if (typeof channel !== "string" || !Array.isArray(args)) return null;
    // JSON has no "undefined"; no request means null by an argument.
    return { id, channel, args: args.map((value: unknown) => value ?? undefined) };
  } catch {
    return null;
  }
}

type PageOwner = {
  bridge?: WindowOptions["bridge"];
  /** Decides where the page may go; without it only the shell itself leads it anywhere. */
  decide?: (address: string) => OpenDecision;
  /** Takes an address that the page may not show itself. */
  onLeave: (address: string, decision: OpenDecision) => void;
  onRequest: (sender: PageSender, channel: string, args: unknown[]) => Promise<unknown>;
};

/** The global through which a page and the shell talk. */
export const BINDING = "velquinShell";

const pageScript = ["../page-bridge.cjs", "page-port.js"]
  .map((file) => readFileSync(join(import.meta.dirname, file), "utf8"))
  .join("\n");

/** Takes charge of a page that has just been opened and still waits for its first document. */
export async function takePage({ session, targetId }: Page, owner: PageOwner): Promise<void> {
  const { bridge, decide, onLeave, onRequest } = owner;
  const contexts = new Map<number, PageSender>();

  session.on("Runtime.executionContextCreated", ({ context: { id, origin, auxData } }) =>
    contexts.set(id, { origin, isTopPage: auxData?.frameId === targetId }),
  );
  session.on("Runtime.executionContextDestroyed", ({ executionContextId }) =>
    contexts.delete(executionContextId),
  );
  session.on("Runtime.executionContextsCleared", () => contexts.clear());
  session.on("Runtime.bindingCalled", ({ payload, executionContextId }) => {
    const sender = contexts.get(executionContextId);
    const message = readMessage(payload);
    if (!sender || !message) return;
    const { id, channel, args } = message;
    const settle = (failure: string | null, result?: unknown) => {
      if (id === undefined) return;
      session.tell("Runtime.callFunctionOn", {
        executionContextId,
        functionDeclaration: `(...settled) => ${BINDING}.settle(...settled)`,
        arguments: [id, failure, result].map((value) => ({ value })),
      });
    };
    onRequest(sender, channel, args).then(
      (result) => settle(null, result),
      (error: unknown) => settle(messageOf(error)),
    );
  });
  // The browser would keep every logged object for as long as the page lives.
  session.on("Runtime.consoleAPICalled", () => session.tell("Runtime.discardConsoleEntries"));
  session.on("Fetch.requestPaused", ({ requestId, frameId, request }) => {
    const decision = frameId === targetId && decide ? decide(request.url) : "inside";
    if (decision === "inside") return session.tell("Fetch.continueRequest", { requestId });
    session.tell("Fetch.failRequest", { requestId, errorReason: "Aborted" });
    onLeave(request.url, decision);
  });

  const options = { binding: BINDING, platform: process.platform, bridge };
  await Promise.all([
    session.ask("Page.enable"),
    session.ask("Runtime.enable"),
    session.ask("Runtime.addBinding", { name: BINDING }),
    session.ask("Page.addScriptToEvaluateOnNewDocument", {
      source: `((options) => {${pageScript}\n})(${JSON.stringify(options)});`,
    }),
    decide && session.ask("Fetch.enable", { patterns: [{ resourceType: "Document" }] }),
    session.ask("Runtime.runIfWaitingForDebugger"),
  ]);
}
