/*
 * Holds which folders are collapsed and which show their whole preview, as two sets of folder ids.
 * Both fall back to the one shared empty set when grouping is off.
 */
import { useCallback, useState } from "react";
import { toggleSetMember } from "#/utils/data/toggle-set-member.ts";
import type { ConversationFolder } from "../types.ts";

const NONE: ReadonlySet<string> = new Set();

/** Which folders the user has closed, and which show all they hold. Forgotten when there are none. */
export function useFolderStates(folders: readonly ConversationFolder[], isGrouped: boolean) {
  const [collapsedIds, setCollapsedIds] = useState(NONE);
  const [expandedPreviewIds, setExpandedPreviewIds] = useState(NONE);
  // Setting state while rendering makes React render again at once. Comparing with NONE itself,
  // not with the size, ends that after one reset.
  if (!isGrouped && collapsedIds !== NONE) setCollapsedIds(NONE);
  if (!isGrouped && expandedPreviewIds !== NONE) setExpandedPreviewIds(NONE);

  // True for an empty list of folders too.
  const areAllCollapsed = folders.every(({ id }) => collapsedIds.has(id));
  return {
    collapsedIds,
    expandedPreviewIds,
    areAllCollapsed,
    toggleCollapsed: useCallback(
      (folderId: string) => setCollapsedIds((ids) => toggleSetMember(ids, folderId)),
      [],
    ),
    togglePreview: useCallback(
      (folderId: string) => setExpandedPreviewIds((ids) => toggleSetMember(ids, folderId)),
      [],
    ),
    toggleAll: () => setCollapsedIds(areAllCollapsed ? NONE : new Set(folders.map(({ id }) => id))),
  };
}
