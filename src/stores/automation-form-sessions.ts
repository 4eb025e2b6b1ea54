import { EMPTY_AUTOMATION_FORM_SESSION } from "#/constants/automation-form.ts";
import type {
  AutomationFormField,
  AutomationFormFields,
} from "#/utils/automation-setup/form-fields.ts";
import { normalizeAutomationFormFields } from "#/utils/automation-setup/form-fields.ts";
import {
  type AutomationFormSession,
  type FieldEditMetadata,
  getFormSubject,
  isFieldLocked,
  isSavedSince,
  normalizeAutomationFormSession,
} from "#/utils/automation-setup/form-session.ts";
import {
  listBrowserStorage,
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";
import { randomUUID } from "#/utils/data/random-uuid.ts";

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

const STORAGE_PREFIX = "velquin-automation-form-session:";
const storageKey = (id: string) => STORAGE_PREFIX + id;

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

/** Gives up what was written. The agent's calls stay applied, though the page sees them again. */
export function discardAutomationForm(id: string): void {
  const { appliedAgentEventIds } = getAutomationFormSession(id) ?? {};
  if (appliedAgentEventIds) store(id, { ...EMPTY_AUTOMATION_FORM_SESSION, appliedAgentEventIds });
  else clearAutomationFormSession(id);
}

const PAGE_FORM_PREFIX = "page-";

/** A form without a conversation. It keeps its id for life, also when it gets saved. */
export const isPageForm = (id: string): boolean => id.startsWith(PAGE_FORM_PREFIX);

/** The page's form about an automation or a draft, or about a new one, if this tab has it. */
export function findPageForm(subject: string | null): string | null {
  const stored = listBrowserStorage("sessionStorage")
    .filter((key) => key.startsWith(STORAGE_PREFIX))
    .map((key) => key.slice(STORAGE_PREFIX.length));
  const isWanted = (id: string) => {
    const session = isPageForm(id) && getAutomationFormSession(id);
    return session && getFormSubject(session) === subject;
  };
  return [...sessions.keys(), ...stored].find(isWanted) ?? null;
}

/** Gives the page a form, in place of an older one about the same. */
export function addPageForm(draft: AutomationFormSession): string {
  const older = findPageForm(getFormSubject(draft));
  if (older) clearAutomationFormSession(older);
  const id = PAGE_FORM_PREFIX + randomUUID();
  setAutomationFormSession(id, draft);
  return id;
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
