/*
 * Builds the app's paths to projects and conversations. Each id is compacted first and then
 * encoded as a single path segment, so links to the same page should come from here instead of
 * being joined by hand.
 */
import { compactId, type Project } from "@velquin/agent-server-client";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";

const PROJECTS_PATH = "/projects";

export const projectPath = (projectId: string): string =>
  `${PROJECTS_PATH}/${encodePathSegment(compactId(projectId))}`;

export const projectConversationPath = (conversationId: string): string =>
  `/conversations/${encodePathSegment(compactId(conversationId))}`;

/** Where a project is entered: with whom the user talks about it. */
export const projectEntryPath = ({ id, coordinator_conversation_id }: Project): string =>
  coordinator_conversation_id
    ? projectConversationPath(coordinator_conversation_id)
    : projectPath(id);
