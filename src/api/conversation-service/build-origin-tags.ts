/*
 * Builds the tags that record a conversation's folder, repository, branch and provider, leaving
 * out what is missing or can't be stored as a tag.
 */
import type { RepositorySelection } from "#/types/app-conversation.ts";
import {
  buildWorkspaceTags,
  type ConversationTags,
  GIT_PROVIDER_TAG_KEY,
  REPOSITORY_TAG_KEY,
  SELECTED_BRANCH_TAG_KEY,
} from "#/utils/conversations/conversation-tags.ts";

const TAG_VALUE_MAX_LENGTH = 256;

/** Tell another browser which folder and repository the conversation works on. */
export function buildOriginTags(
  selection: Partial<RepositorySelection> | null | undefined,
  folder?: string,
): ConversationTags {
  const tags = {
    ...buildWorkspaceTags(folder),
    [REPOSITORY_TAG_KEY]: selection?.selected_repository,
    [SELECTED_BRANCH_TAG_KEY]: selection?.selected_branch,
    [GIT_PROVIDER_TAG_KEY]: selection?.git_provider,
  };
  // A value that is too long is dropped, not cut: 256 characters stay, 257 go, since a shortened
  // name could point to another repository.
  const isValid = (entry: [string, unknown]): entry is [string, string] =>
    typeof entry[1] === "string" && entry[1] !== "" && entry[1].length <= TAG_VALUE_MAX_LENGTH;
  return Object.fromEntries(Object.entries(tags).filter(isValid));
}
