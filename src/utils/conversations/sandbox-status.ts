/**
 * Tells a sandbox that is gone from one that merely failed; a status of null or undefined is
 * neither.
 */
type MaybeStatus = string | null | undefined;

export const isSandboxMissing = (status: MaybeStatus): boolean => status === "MISSING";

/** The conversation can only be read. */
export const isSandboxUnavailable = (status: MaybeStatus): boolean =>
  isSandboxMissing(status) || status === "ERROR";

export const isConversationMissing = (status: MaybeStatus, isNotFound = false): boolean =>
  isNotFound || isSandboxMissing(status);
