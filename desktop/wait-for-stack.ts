import { setTimeout as pause } from "node:timers/promises";

const REQUEST_MS = 2000;

async function isAnswered(address: string, isUp: (status: number) => boolean): Promise<boolean> {
  try {
    const answer = await fetch(address, { signal: AbortSignal.timeout(REQUEST_MS) });
    await answer.body?.cancel();
    return isUp(answer.status);
  } catch {
    // Refused or too slow: not up yet.
    return false;
  }
}

async function poll(
  address: string,
  limitMs: number,
  pauseMs: number,
  isUp: (status: number) => boolean,
): Promise<boolean> {
  const deadline = Date.now() + limitMs;
  while (Date.now() < deadline) {
    if (await isAnswered(address, isUp)) return true;
    await pause(pauseMs);
  }
  return false;
}

/** Waits until something answers. A missing page counts: it shows that the ingress is bound. */
export async function waitForUrl(address: string, limitMs: number, pauseMs: number): Promise<void> {
  if (await poll(address, limitMs, pauseMs, (status) => status < 500)) return;
  throw new Error(`Timed out waiting for ${address} to become ready (${limitMs / 1000}s).`);
}

/** Waits until the agent server itself answers; a 401 is its answer too, a 502 is the ingress's. */
export async function waitForAgentServer(
  address: string,
  limitMs: number,
  pauseMs: number,
): Promise<void> {
  if (await poll(address, limitMs, pauseMs, (status) => status === 200 || status === 401)) return;
  throw new Error(
    `Agent server at ${address} never came up (${Math.round(limitMs / 1000)}s). Check the terminal log for errors from uvx / the agent-server process.`,
  );
}
