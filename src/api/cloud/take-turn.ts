import {
  getActiveBackend,
  subscribeActiveBackend,
} from "#/api/backend-registry/active-backend-store.ts";
import {
  BACKEND_REQUEST_TIMEOUT_MESSAGE,
  getUserFacingConnectionErrorMessage,
} from "#/utils/errors/user-facing-error.ts";

/**
 * Requests to all clouds go through the page's own origin, to which browsers open six connections. One
 * is always left for this machine, whatever the clouds leave unanswered.
 */
const LIMITS = { work: 4, question: 1 };
type Kind = keyof typeof LIMITS;
type Waiting = {
  questionTo: string | null;
  begin: (kind: Kind) => void;
  giveUp: (reason: unknown) => void;
};

const running = { work: 0, question: 0 };
const waiting = new Set<Waiting>();

function beginNext(): void {
  const activeId = getActiveBackend().backend.id;
  for (const request of waiting) {
    const { questionTo, begin } = request;
    // Whoever has gone to that cloud in the meantime waits for the answer.
    const kind = questionTo === null || questionTo === activeId ? "work" : "question";
    if (running[kind] === LIMITS[kind]) continue;
    running[kind] += 1;
    waiting.delete(request);
    begin(kind);
  }
}
subscribeActiveBackend(beginNext);

/** The other clouds would wait once more for each question to one that doesn't answer. */
function giveUpQuestions(cloudId: string | null, reason: unknown): void {
  if (getUserFacingConnectionErrorMessage(reason) !== BACKEND_REQUEST_TIMEOUT_MESSAGE) return;
  for (const request of waiting) {
    if (request.questionTo !== cloudId) continue;
    waiting.delete(request);
    request.giveUp(reason);
  }
}

/**
 * Sends a request to a cloud as soon as a connection is free for it. `questionTo` names the cloud when
 * it is only asked how it is: unless the user works there, that goes one by one.
 */
export async function takeTurn<Answer>(
  questionTo: string | null,
  send: (kind: Kind) => Promise<Answer>,
): Promise<Answer> {
  const kind = await new Promise<Kind>((begin, giveUp) => {
    waiting.add({ questionTo, begin, giveUp });
    beginNext();
  });
  try {
    return await send(kind);
  } catch (error) {
    if (kind === "question") giveUpQuestions(questionTo, error);
    throw error;
  } finally {
    running[kind] -= 1;
    beginNext();
  }
}
