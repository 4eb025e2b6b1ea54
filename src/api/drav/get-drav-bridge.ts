/** The managed agents' side of the page, offered by the desktop window or by the server of the page. */
export type DravBridge = {
  closeTunnel: (sessionId: string) => Promise<unknown>;
};

declare global {
  var dravBridge: DravBridge | undefined;
}

/** Null where the page has no managed agents. */
export function getDravBridge(): DravBridge | null {
  return globalThis.dravBridge ?? null;
}
