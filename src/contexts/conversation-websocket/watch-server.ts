import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import type { Schedule } from "./schedule.ts";

const CHECK_EVERY_MS = 5000;

/** "ended": only a gateway answers at its address. "away": nobody does. */
export type ServerPresence = "there" | "away" | "ended";

const GATEWAY_STATUSES: readonly unknown[] = [502, 503, 504];

const readPresence = (error: unknown): ServerPresence => {
  const status = getHttpStatus(error);
  if (status === undefined) return "away";
  return GATEWAY_STATUSES.includes(status) ? "ended" : "there";
};

/**
 * For as long as the connection to a server is lost: asks the server something small now and then, and
 * tells whenever the answer says something else. The result ends it.
 */
export function watchServer(
  ask: () => Promise<unknown>,
  runLater: Schedule,
  onChange: (presence: ServerPresence) => void,
): () => void {
  let known: ServerPresence = "there";
  let cancelCheck = () => {};
  let isEnded = false;

  function check(): void {
    let isLate = false;
    cancelCheck = runLater(() => {
      // A request into a dead network stays there, also when the network is back.
      isLate = true;
      check();
    }, CHECK_EVERY_MS);
    const tell = (presence: ServerPresence) => {
      if (isEnded || isLate || presence === known) return;
      known = presence;
      onChange(presence);
    };
    ask().then(
      () => tell("there"),
      (error: unknown) => tell(readPresence(error)),
    );
  }

  check();
  return () => {
    isEnded = true;
    cancelCheck();
  };
}
