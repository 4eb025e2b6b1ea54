import { useState } from "react";
import {
  NO_DRAFTS,
  useAutomationServerDrafts,
} from "#/hooks/automations/use-automation-server-drafts.ts";
import type { AutomationDraft } from "#/types/automation.ts";
import { isRecord } from "#/utils/data/is-record.ts";

const DRAFTS_PAGE_STEP = 50;

const KIND_WORDS: Record<string, string> = { "/v1": "custom", "/v1/preset/plugin": "plugin" };

/** What the draft says of itself, and what it will be. */
function matchesDraftSearch({ id, name, draft, endpoint }: AutomationDraft, search: string) {
  const { prompt, trigger } = draft;
  const { schedule, source, on } = isRecord(trigger) ? trigger : {};
  return [name ?? id, prompt, KIND_WORDS[endpoint] ?? "prompt", schedule, source, on]
    .join("\n")
    .toLowerCase()
    .includes(search.trim().toLowerCase());
}

export type SavedDrafts = {
  /** Those that are looked for. */
  drafts: AutomationDraft[];
  isLoading: boolean;
  /** Why nobody knows of any. */
  error: Error | null;
  retry: () => Promise<unknown>;
  /** There are none at all. */
  isEmpty: boolean;
  hasMore: boolean;
  loadMore: () => void;
};

/** Automations that were saved before they were finished. */
export function useSavedDrafts(search: string, { enabled }: { enabled: boolean }): SavedDrafts {
  const [limit, setLimit] = useState(DRAFTS_PAGE_STEP);
  const { refetch, ...read } = useAutomationServerDrafts({ limit, enabled });
  // A factory's page lists none, whatever another page has read.
  const { data, error } = enabled ? read : { data: NO_DRAFTS, error: null };
  const { drafts, total } = data ?? NO_DRAFTS;
  return {
    drafts: drafts.filter((draft) => matchesDraftSearch(draft, search)),
    isLoading: !data && !error,
    error: data ? null : error,
    retry: refetch,
    isEmpty: data?.total === 0,
    hasMore: total > drafts.length,
    loadMore: () => setLimit(limit + DRAFTS_PAGE_STEP),
  };
}
