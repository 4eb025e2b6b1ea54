import type { IncomingMessage, ServerResponse } from "node:http";
import type { Socket } from "node:net";
import { setImmediate as afterOthers } from "node:timers/promises";

type Answer = (request: IncomingMessage, response: ServerResponse) => Promise<void>;

/**
 * Answers the requests of one connection one by one, since that is how they leave on it. Whoever sends
 * thousands at once then holds up only himself.
 */
export function inTurn(answer: Answer): Answer {
  const newest = new WeakMap<Socket, Promise<void>>();
  return async (request, response) => {
    const { socket } = request;
    const before = newest.get(socket);
    const answered = before ? answerAfter(before) : answer(request, response);
    newest.set(socket, answered);
    await answered;
    if (newest.get(socket) === answered) newest.delete(socket);

    async function answerAfter(others: Promise<void>): Promise<void> {
      await others;
      await afterOthers();
      if (!socket.destroyed) await answer(request, response);
    }
  };
}
