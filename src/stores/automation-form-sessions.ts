import type {
  AutomationFormField,
  AutomationFormFields,
} from "#/utils/automation-setup/form-fields.ts";
import { normalizeAutomationFormFields } from "#/utils/automation-setup/form-fields.ts";
import {
  type AutomationFormSession,
  type FieldEditMetadata,
  isFieldLocked,
  isSavedSince,
  normalizeAutomationFormSession,
} from "#/utils/automation-setup/form-session.ts";
import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";

/** The form on the page for a new automation, which has no conversation yet. */
export const PENDING_NEW_AUTOMATION_SESSION_ID = "pending-new-automation";
export const isPendingNewAutomationSession = (id: string): boolean =>
  id === PENDING_NEW_AUTOMATION_SESSION_ID;

export const AUTOMATION_FORM_SESSION_CHANGED_EVENT = "velquin:automation-form-session-changed";

type AutomationFormUpdateOptions = {
  source: "agent" | "user";
  /** For what the user has asked the agent to replace. */
  overwriteUserEdits?: boolean;
  /** Of the agent's call, which may be seen again. */
  eventId?: string;
  updatedAt?: string;
  /** Follow from another field: they don't count as edited. */
  derivedFields?: readonly AutomationFormField[];
};

export type AutomationFormUpdateResult = {
  applied: AutomationFormField[];
  skipped: AutomationFormField[];
  duplicate: boolean;
};

type SessionChange = {
  conversationId: string;
  draft: AutomationFormSession | null;
  result?: AutomationFormUpdateResult;
};

const sessions = new Map<string, ReturnType<typeof normalizeAutomationFormSession>>();

const storageKey = (id: string) => `velquin-automation-form-session:${id}`;

function announce(detail: SessionChange): void {
  if (typeof window === "undefined") return;
  window.dispatchEvent(new CustomEvent(AUTOMATION_FORM_SESSION_CHANGED_EVENT, { detail }));
}

/** A reload must not cost the user what he has typed. Each tab has forms of its own. */
function store(id: string, session: unknown, result?: AutomationFormUpdateResult): void {
  const draft = normalizeAutomationFormSession(session);
  sessions.set(id, draft);
  writeBrowserStorage("sessionStorage", storageKey(id), JSON.stringify(draft));
  announce({ conversationId: id, draft, result });
}

export function setAutomationFormSession(id: string, draft: AutomationFormSession): void {
  store(id, draft);
}

export function getAutomationFormSession(id: string): AutomationFormSession | null {
  if (!id) return null;
  const known = sessions.get(id);
  if (known) return known;
  const stored = parseStoredJson(readBrowserStorage("sessionStorage", storageKey(id)));
  if (!stored) return null;
  const session = normalizeAutomationFormSession(stored);
  sessions.set(id, session);
  return session;
}

export function clearAutomationFormSession(id: string): void {
  sessions.delete(id);
  writeBrowserStorage("sessionStorage", storageKey(id), null);
  announce({ conversationId: id, draft: null });
}

/** Puts other facts beside the form, which itself stays. */
export function patchAutomationFormSession(
  id: string,
  patch: Partial<Omit<AutomationFormSession, "form" | "fieldMetadata">>,
): void {
  const session = getAutomationFormSession(id);
  if (session) store(id, { ...session, ...patch });
}

/** Whether the agent has written something older than what stands there, or than the user's own. */
function isOutdated(
  metadata: FieldEditMetadata | undefined,
  { source, overwriteUserEdits }: AutomationFormUpdateOptions,
  updatedAt: string,
): boolean {
  if (source === "user" || overwriteUserEdits || !metadata) return false;
  return (
    metadata.userDirty || parseServerTimestamp(metadata.updatedAt) > parseServerTimestamp(updatedAt)
  );
}

/** Writes what may be written. The user's edits stay, unless he has asked for others. */
export function applyAutomationFormUpdate(
  id: string,
  patch: unknown,
  options: AutomationFormUpdateOptions,
): AutomationFormUpdateResult {
  const result: AutomationFormUpdateResult = { applied: [], skipped: [], duplicate: false };
  const session = getAutomationFormSession(id);
  if (!session) return result;
  const { source, eventId, updatedAt = new Date().toISOString(), derivedFields = [] } = options;
  const seenIds = session.appliedAgentEventIds ?? [];
  const callId = source === "agent" && eventId ? eventId : null;
  const isOld = source === "agent" && isSavedSince(session, updatedAt);
  if (isOld || (callId && seenIds.includes(callId))) return { ...result, duplicate: true };

  const changes = normalizeAutomationFormFields(patch);
  const form: AutomationFormFields = { ...session.form };
  const fieldMetadata = { ...session.fieldMetadata };
  for (const field of Object.keys(changes) as AutomationFormField[]) {
    const metadata = fieldMetadata[field];
    if (isFieldLocked(session, field) || isOutdated(metadata, options, updatedAt)) {
      result.skipped.push(field);
      continue;
    }
    Object.assign(form, { [field]: changes[field] });
    if (!derivedFields.includes(field)) {
      const userDirty = source === "user" || (metadata?.userDirty ?? false);
      fieldMetadata[field] = { updatedBy: source, updatedAt, userDirty };
    }
    result.applied.push(field);
  }
  const appliedAgentEventIds = callId ? [...seenIds, callId] : seenIds;
  store(id, { ...session, form, fieldMetadata, appliedAgentEventIds }, result);
  return result;
}

export function subscribeAutomationFormSession(
  id: string,
  listener: (draft: AutomationFormSession | null, result?: AutomationFormUpdateResult) => void,
): () => void {
  if (typeof window === "undefined") return () => {};
  function handleChange(event: Event) {
    const { conversationId, draft, result } = (event as CustomEvent<SessionChange>).detail;
    if (conversationId === id) listener(draft, result);
  }
  window.addEventListener(AUTOMATION_FORM_SESSION_CHANGED_EVENT, handleChange);
  return () => window.removeEventListener(AUTOMATION_FORM_SESSION_CHANGED_EVENT, handleChange);
}
