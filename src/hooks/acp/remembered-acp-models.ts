/*
 * Keeps the models that external agents have offered in localStorage and gives them back to
 * components. Each backend and provider pair has one stored text, a record that maps scope keys to
 * model lists. Writers merge their scope into that record and then wake the listeners; the hook
 * reads the raw text as its snapshot and parses it only when it changes.
 */
import { useMemo, useSyncExternalStore } from "react";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import type { AcpModelOption } from "#/utils/acp/models.ts";
import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { isRecord } from "#/utils/data/is-record.ts";

/** By scope. What an agent offers depends on the account behind its credentials. */
type StoredModels = Record<string, AcpModelOption[]>;

const storageKey = (backendId: string, providerKey: string) =>
  `velquin-acp-models:${backendId}:${providerKey}`;

/**
 * The id must be a non-empty string, while the label may be empty.
 */
const isModelOption = (value: unknown): value is AcpModelOption =>
  isRecord(value) &&
  Boolean(value.id) &&
  [value.id, value.label].every((text) => typeof text === "string");

/**
 * Copies just these two fields in a fixed order, so the JSON comparison before a write isn't upset
 * by extra fields.
 */
const toOption = ({ id, label }: AcpModelOption): AcpModelOption => ({ id, label });

function parseStoredModels(text: string | null): StoredModels {
  const stored = parseStoredJson(text);
  if (!isRecord(stored)) return {};
  // Damage stays local: a scope that holds no array becomes an empty list, and bad entries are
  // dropped one by one.
  return Object.fromEntries(
    Object.entries(stored).map(([scope, models]) => [
      scope,
      Array.isArray(models) ? models.filter(isModelOption).map(toOption) : [],
    ]),
  );
}

/** FNV-1a over whole UTF-16 units. */
function hash(text: string): string {
  let value = 0x811c9dc5;
  for (let at = 0; at < text.length; at += 1) {
    // Math.imul keeps the low 32 bits exact; a plain product could exceed what a double holds
    // precisely.
    value = Math.imul(value ^ text.charCodeAt(at), 0x01000193);
  }
  // The shift makes the signed result unsigned, so no minus sign gets into the text.
  return (value >>> 0).toString(16).padStart(8, "0");
}

/** Null for the secrets of an agent that may use all of them. */
export function buildAcpModelsScopeKey(
  secretNames: readonly string[] | null | undefined,
  commandTokens?: readonly string[] | null,
): string {
  // Order and repeats don't matter: B, A, B and A, B both give ["A","B"]. An empty list gives [],
  // which differs from the "*" for null.
  const secrets = secretNames ? JSON.stringify([...new Set(secretNames)].toSorted()) : "*";
  return commandTokens?.length ? `${secrets}@${hash(JSON.stringify(commandTokens))}` : secrets;
}

const listeners = new Set<() => void>();

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  // The browser sends "storage" only to other documents, so the set of listeners serves the one
  // that wrote.
  window.addEventListener("storage", listener);
  return () => {
    listeners.delete(listener);
    window.removeEventListener("storage", listener);
  };
}

/** Keeps what an agent offered for when it can't be asked. */
export function rememberAcpModels(
  backendId: string,
  providerKey: string,
  scopeKey: string,
  models: readonly AcpModelOption[],
): void {
  // An empty answer must not replace models remembered earlier.
  if (models.length === 0) return;
  const key = storageKey(backendId, providerKey);
  const stored = parseStoredModels(readBrowserStorage("localStorage", key));
  const options = models.map(toOption);
  if (JSON.stringify(stored[scopeKey]) === JSON.stringify(options)) return;
  const text = JSON.stringify({ ...stored, [scopeKey]: options });
  if (!writeBrowserStorage("localStorage", key, text)) return;
  for (const listener of listeners) listener();
}

/** The models of one scope, or of all. */
export function useRememberedAcpModels(
  providerKey: string | null | undefined,
  scopeKey?: string | null,
): AcpModelOption[] {
  const { backend } = useActiveBackend();
  // The snapshot is a string, which compares by value. A freshly parsed object would look changed
  // at every read and render without end.
  const text = useSyncExternalStore(
    subscribe,
    () =>
      providerKey ? readBrowserStorage("localStorage", storageKey(backend.id, providerKey)) : null,
    () => null,
  );
  return useMemo(() => {
    const stored = parseStoredModels(text);
    if (scopeKey) return stored[scopeKey] ?? [];
    const models = Object.values(stored).flat();
    // The first entry of an id wins: lists a, b and b, c give a, b, c with the label of the first
    // b.
    return models.filter(({ id }, at) => models.findIndex((model) => model.id === id) === at);
  }, [text, scopeKey]);
}
