/** Where the user has chosen an LLM profile for the conversation that comes next. */
let chosenFor: string | null = null;

const keyOf = (backendId: string, orgId: string | null = null) =>
  JSON.stringify([backendId, orgId]);

export function markLlmProfileChosenBeforeStart(backendId: string, orgId?: string | null): void {
  chosenFor = keyOf(backendId, orgId);
}

export const isLlmProfileChosenBeforeStart = (backendId: string, orgId?: string | null): boolean =>
  chosenFor === keyOf(backendId, orgId);

/** Without a backend it forgets every choice. */
export function clearLlmProfileChosenBeforeStart(backendId?: string, orgId?: string | null): void {
  if (!backendId || isLlmProfileChosenBeforeStart(backendId, orgId)) chosenFor = null;
}
