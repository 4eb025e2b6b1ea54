/*
 * Tracks the attempts to start or resume each conversation's runtime and mirrors them to
 * sessionStorage. An attempt begins as pending, follows the statuses that are observed, and is
 * complete only when READY has been seen and the socket is then reported open. Statuses go to the
 * last attempt of a key, so at most that one may be under way. Actions with nothing to do return
 * the same state, and the subscriber at the end writes only when the entries are a new object.
 * Text from storage is checked before it becomes state.
 */
import { create } from "zustand";
import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { randomUUID } from "#/utils/data/random-uuid.ts";

const STORAGE_KEY = "velquin-session-activity";
const MAX_KEYS = 100;

/**
 * The types are drawn from these two lists and stored attempts are checked against them, so an
 * attempt with a value that is taken out here no longer loads.
 */
const KINDS = ["initialize", "resume"] as const;
const PHASES = ["pending", "connecting", "complete", "failed"] as const;

/** One attempt to bring a conversation's runtime up. */
export type SessionActivityEntry = {
  id: string;
  kind: (typeof KINDS)[number];
  /** The last event on the screen when the attempt began. */
  afterEventId?: string;
  startedAt: number;
  phase: (typeof PHASES)[number];
  /** Each status once, in the order in which they first came. */
  steps: readonly string[];
  currentStatus?: string;
  sandboxFromWarmPool?: boolean;
  /** Whether its card is expanded. */
  open: boolean;
  detailsOpen?: boolean;
};

/** The attempts of each conversation, the oldest first. */
type Entries = Readonly<Record<string, readonly SessionActivityEntry[]>>;

type SessionActivityState = {
  entries: Entries;
  /** Nothing begins while another attempt is under way, and no conversation starts twice. */
  begin: (key: string, kind: SessionActivityEntry["kind"], afterEventId?: string) => void;
  observe: (key: string, status: string, sandboxFromWarmPool?: boolean) => void;
  /** For when the socket is open. */
  complete: (key: string, entryId: string) => void;
  /** For when a conversation's placeholder gives way to its real id. */
  transfer: (fromKey: string, toKey: string) => void;
  setOpen: (key: string, entryId: string, open: boolean) => void;
  setDetailsOpen: (key: string, entryId: string, detailsOpen: boolean) => void;
  remove: (key: string) => void;
};

/**
 * As a JSON array the parts can't run into each other, whatever characters they hold. An absent
 * organisation and null give the same key, such as ["default-local",null,"abc"].
 */
export const sessionActivityKey = (
  backendId: string,
  orgId: string | null | undefined,
  conversationId: string,
): string => JSON.stringify([backendId, orgId ?? null, conversationId]);

const isSessionActivityEntry = (value: unknown): value is SessionActivityEntry =>
  isRecord(value) &&
  typeof value.id === "string" &&
  KINDS.some((kind) => kind === value.kind) &&
  Number.isFinite(value.startedAt) &&
  PHASES.some((phase) => phase === value.phase) &&
  typeof value.open === "boolean" &&
  Array.isArray(value.steps) &&
  value.steps.every((step) => typeof step === "string");

/** A conversation with a broken attempt is left out whole. */
export function readEntries(text: string | null): Entries {
  const stored = parseStoredJson(text);
  if (!isRecord(stored) || !isRecord(stored.entries)) return {};
  const isValid = (entry: [string, unknown]): entry is [string, SessionActivityEntry[]] =>
    Array.isArray(entry[1]) && entry[1].every(isSessionActivityEntry);
  return Object.fromEntries(Object.entries(stored.entries).filter(isValid));
}

/**
 * No attempt at all counts as not under way, which lets the first one begin.
 */
const isUnderWay = (entry: SessionActivityEntry | undefined): boolean =>
  entry?.phase === "pending" || entry?.phase === "connecting";

/**
 * READY is not the end, because the socket still has to open. Any status besides READY and ERROR
 * means pending, so a WORKING after an ERROR puts the same attempt under way again.
 */
function getPhaseOf(status: string): SessionActivityEntry["phase"] {
  if (status === "READY") return "connecting";
  return status === "ERROR" ? "failed" : "pending";
}

/**
 * Leaving out the last argument keeps what is known of the warm pool, while an explicit false
 * replaces it. A status that comes back changes the phase but not the steps: WORKING, READY,
 * WORKING leaves two steps and a pending attempt.
 */
function withStatus(
  entry: SessionActivityEntry,
  status: string,
  sandboxFromWarmPool = entry.sandboxFromWarmPool,
): SessionActivityEntry {
  return {
    ...entry,
    currentStatus: status,
    sandboxFromWarmPool,
    steps: entry.steps.includes(status) ? entry.steps : [...entry.steps, status],
    phase: getPhaseOf(status),
  };
}

/** The keys that came first make room. */
const withList = (entries: Entries, key: string, list: readonly SessionActivityEntry[]): Entries =>
  Object.fromEntries(Object.entries({ ...entries, [key]: list }).slice(-MAX_KEYS));

/**
 * An unknown id leaves the attempts as they were, but the record is still a new object and is
 * written again.
 */
const withEntry = (
  entries: Entries,
  key: string,
  entryId: string,
  changes: Partial<SessionActivityEntry>,
): Entries => ({
  ...entries,
  [key]: (entries[key] ?? []).map((entry) =>
    entry.id === entryId ? { ...entry, ...changes } : entry,
  ),
});

/** How the starts and resumes of conversations went. It lasts as long as the browser's tab. */
export const useSessionActivityStore = create<SessionActivityState>()((set) => ({
  entries: readEntries(readBrowserStorage("sessionStorage", STORAGE_KEY)),
  begin: (key, kind, afterEventId) =>
    set((state) => {
      const list = state.entries[key] ?? [];
      // A failed start counts as well: after it, only a resume can begin for this key.
      const hasStarted = kind === "initialize" && list.some((entry) => entry.kind === kind);
      if (hasStarted || isUnderWay(list.at(-1))) return state;
      const entry: SessionActivityEntry = {
        id: randomUUID(),
        kind,
        afterEventId,
        startedAt: Date.now(),
        phase: "pending",
        steps: [],
        open: false,
      };
      // A key that is already there keeps its place, so a further attempt doesn't save an old
      // conversation from being pushed out.
      return { entries: withList(state.entries, key, [...list, entry]) };
    }),
  observe: (key, status, sandboxFromWarmPool) =>
    set((state) => {
      const list = state.entries[key] ?? [];
      const last = list.at(-1);
      // The comparison is with the latest status, not with all the steps, so that a return to an
      // earlier status still gets through. The steps stand in for an entry that has no current
      // status.
      if (!last || status === (last.currentStatus ?? last.steps.at(-1))) return state;
      const changed = withStatus(last, status, sandboxFromWarmPool);
      // The check above ensures that the list isn't empty; with(-1) would throw on an empty one.
      return { entries: { ...state.entries, [key]: list.with(-1, changed) } };
    }),
  complete: (key, entryId) =>
    set((state) => {
      const last = state.entries[key]?.at(-1);
      // An open socket changes nothing if it belongs to an earlier attempt, comes before READY, or
      // finds the attempt failed.
      if (last?.id !== entryId || last.phase !== "connecting") return state;
      return { entries: withEntry(state.entries, key, entryId, { phase: "complete" }) };
    }),
  transfer: (fromKey, toKey) =>
    set((state) => {
      const list = state.entries[fromKey];
      // Without attempts to move, whatever the target already has must stay.
      if (fromKey === toKey || !list?.length) return state;
      // The target's own list is replaced. The old key keeps its list until remove is called for
      // it.
      return { entries: withList(state.entries, toKey, list) };
    }),
  setOpen: (key, entryId, open) =>
    set(({ entries }) => ({ entries: withEntry(entries, key, entryId, { open }) })),
  setDetailsOpen: (key, entryId, detailsOpen) =>
    set(({ entries }) => ({ entries: withEntry(entries, key, entryId, { detailsOpen }) })),
  remove: (key) =>
    set((state) => {
      if (!(key in state.entries)) return state;
      const { [key]: _removed, ...entries } = state.entries;
      return { entries };
    }),
}));

useSessionActivityStore.subscribe(({ entries }, previous) => {
  if (entries !== previous.entries) {
    writeBrowserStorage("sessionStorage", STORAGE_KEY, JSON.stringify({ entries }));
  }
});
