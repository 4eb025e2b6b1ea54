/*
 * Carries the commands and events of many sessions over one pair of pipes. A command gets a number
 * and its promise is parked under it; the message that comes back with this number settles the
 * promise. Messages without a number are events and go to the listeners of their session, or to
 * the browser's own when they name none. When the reading pipe closes, the promises still parked
 * are rejected.
 */
import { EventEmitter } from "node:events";
import type { Readable, Writable } from "node:stream";
import type { ProtocolMapping } from "devtools-protocol/types/protocol-mapping.d.ts";

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

/** Talks to one page of the browser, or to the browser itself. */
export type Session = {
  ask<Name extends keyof Commands>(
    method: Name,
    params?: Commands[Name]["paramsType"][0],
  ): Promise<Commands[Name]["returnType"]>;
  /** Asks for something that a page on its way out may refuse. */
  tell<Name extends keyof Commands>(method: Name, params?: Commands[Name]["paramsType"][0]): void;
  on<Name extends keyof Events>(event: Name, run: (event: Events[Name][0]) => void): void;
};

type Message = {
  id?: number;
  result?: unknown;
  error?: { message: string };
  method?: string;
  params?: unknown;
  sessionId?: string;
};

type Waiting = { resolve: (result: never) => void; reject: (error: Error) => void };

export type Connection = {
  /** With the browser itself. */
  session: Session;
  openSession: (id: string) => Session;
  closeSession: (id: string) => void;
};

/** Speaks the browser's control protocol on its two pipes: JSON, with a NUL after each message. */
export function openBrowserConnection(toBrowser: Writable, fromBrowser: Readable): Connection {
  // Numbers are unique across all sessions, so one map serves them all.
  const waiting = new Map<number, Waiting>();
  const listeners = new Map<string, EventEmitter>();
  let lastId = 0;
  let unread = "";

  const receive = ({ id, result, error, method, params, sessionId = "" }: Message) => {
    if (id === undefined) {
      listeners.get(sessionId)?.emit(method ?? "", params);
      return;
    }
    const caller = waiting.get(id);
    waiting.delete(id);
    if (error) caller?.reject(new Error(error.message));
    else caller?.resolve(result as never);
  };
  fromBrowser.setEncoding("utf8").on("data", (chunk: string) => {
    // A chunk may end inside a message: "A\0B" splits into "A", which is complete, and "B", which
    // waits in unread for the next chunk. The decoder set above keeps a character whole when its
    // bytes fall into two chunks.
    const messages = (unread + chunk).split("\0");
    unread = messages.pop() ?? "";
    for (const message of messages) receive(JSON.parse(message) as Message);
  });
  fromBrowser.on("close", () => {
    for (const { reject } of waiting.values()) reject(new Error("The browser has ended."));
    waiting.clear();
  });
  // Its end is reported by the other pipe.
  toBrowser.on("error", () => {});

  const openSession = (sessionId?: string): Session => {
    const events = new EventEmitter();
    listeners.set(sessionId ?? "", events);
    const ask: Session["ask"] = (method, params) =>
      new Promise((resolve, reject) => {
        // Nothing would settle a promise parked after the close. Thrown inside the executor, the
        // error rejects the promise instead of reaching the caller directly.
        if (fromBrowser.destroyed) throw new Error("The browser has ended.");
        waiting.set(++lastId, { resolve, reject });
        // JSON.stringify leaves out an undefined sessionId, which addresses the command to the
        // browser itself.
        toBrowser.write(`${JSON.stringify({ id: lastId, method, params, sessionId })}\0`);
      });
    return {
      ask,
      tell: (method, params) => void ask(method, params).catch(() => {}),
      on: (event, run) => void events.on(event, run),
    };
  };
  return { session: openSession(), openSession, closeSession: (id) => void listeners.delete(id) };
}
