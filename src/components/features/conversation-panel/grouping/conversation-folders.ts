/*
 * Sorts conversations into folders by workspace, repository or tag. getConversationGroupIds names
 * the folders of a conversation, addToGroup collects them in a map, and buildConversationGroups
 * makes sorted folders of it. A folder's id carries its meaning: the prefix tells the kind, and
 * the label and launch target are read back from the rest.
 */
import type { TFunction } from "i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import type { ConversationSort, GroupBy } from "#/stores/conversation-panel-preferences.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { getPathBasename } from "#/utils/conversations/workspace-paths.ts";
import type { BackendKind, ConversationFolder, FolderLaunchTarget } from "../types.ts";
import { getSortTime, sortConversations } from "./sort-conversations.ts";
import { formatTagFacetLabel, getConversationTagFacets } from "./tag-facets.ts";

/**
 * getGroupLabel cuts an id after its first colon, so a prefix must have just one, at its end.
 */
const WORKSPACE_GROUP_ID_PREFIX = "ws:";
const REPOSITORY_GROUP_ID_PREFIX = "repo:";
const TAG_GROUP_ID_PREFIX = "tag:";
/**
 * These three lack the prefixes, so no path, repository or tag can produce them.
 */
const NO_WORKSPACE_GROUP_ID = "__none_workspace";
const NO_REPOSITORY_GROUP_ID = "__none_repo";
const NO_TAG_GROUP_ID = "__none_tag";

/** Blanks at its ends belong to a folder's name. */
const normalizePath = (path: string | null | undefined) => (path ?? "").replace(/\/+$/, "");

/**
 * /work/app/ and /work/app both give ws:/work/app. A path of nothing but slashes becomes empty and
 * counts as no workspace.
 */
function getWorkspaceGroupId({ selected_workspace }: AppConversation): string {
  const path = normalizePath(selected_workspace);
  return path ? `${WORKSPACE_GROUP_ID_PREFIX}${path}` : NO_WORKSPACE_GROUP_ID;
}

function getRepositoryGroupId({ selected_repository }: AppConversation): string {
  const name = normalizePath(selected_repository);
  return name ? `${REPOSITORY_GROUP_ID_PREFIX}${name}` : NO_REPOSITORY_GROUP_ID;
}

/** The folders that show the conversation: several, when they are made of tags. */
export function getConversationGroupIds(
  conversation: AppConversation,
  backendKind: BackendKind,
  groupBy: GroupBy,
): string[] {
  if (groupBy === "location") {
    const getGroupId = backendKind === "cloud" ? getRepositoryGroupId : getWorkspaceGroupId;
    return [getGroupId(conversation)];
  }
  // The result is never empty, as a conversation without tags goes to the folder for those.
  const facets = getConversationTagFacets(conversation);
  return facets.length
    ? facets.map((facet) => `${TAG_GROUP_ID_PREFIX}${facet}`)
    : [NO_TAG_GROUP_ID];
}

function getGroupLabel(groupId: string, t: TFunction): string {
  if (groupId === NO_WORKSPACE_GROUP_ID) return t(I18nKey.CONVERSATION_PANEL$NO_WORKSPACE);
  if (groupId === NO_REPOSITORY_GROUP_ID) return t(I18nKey.CONVERSATION_PANEL$NO_REPOSITORY);
  if (groupId === NO_TAG_GROUP_ID) return t(I18nKey.CONVERSATION_PANEL$NO_TAG);
  // Later colons belong to the name: tag:a:b gives a:b.
  const name = groupId.slice(groupId.indexOf(":") + 1);
  if (groupId.startsWith(TAG_GROUP_ID_PREFIX)) return formatTagFacetLabel(name, t);
  const basename = getPathBasename(name) || name;
  // A basename of app.git is shown as app; one that is only .git would leave nothing, so the full
  // name stands in.
  return groupId.startsWith(REPOSITORY_GROUP_ID_PREFIX)
    ? basename.replace(/\.git$/, "") || name
    : basename;
}

/** An empty target starts a conversation that works nowhere. */
function getGroupLaunchTarget(
  groupId: string,
  [newest]: readonly AppConversation[],
): FolderLaunchTarget {
  if (groupId.startsWith(WORKSPACE_GROUP_ID_PREFIX)) {
    return { workingDir: groupId.slice(WORKSPACE_GROUP_ID_PREFIX.length) };
  }
  // The empty object still counts as a target, so ThreadFolder offers its start button for these
  // folders too.
  if (!groupId.startsWith(REPOSITORY_GROUP_ID_PREFIX)) return {};
  // Provider and branch come from the first conversation alone, so the list has to be sorted
  // before.
  return {
    repository: {
      name: groupId.slice(REPOSITORY_GROUP_ID_PREFIX.length),
      gitProvider: newest?.git_provider ?? "github",
      branch: newest?.selected_branch ?? undefined,
    },
  };
}

/**
 * Keyed by folder id. The order of insertion decides between folders of equal time, since the sort
 * is stable.
 */
type Groups = Map<string, { label: string; conversations: AppConversation[] }>;

/**
 * The label is made only for a new folder, so a registered workspace keeps its registered name.
 */
function addToGroup(groups: Groups, id: string, conversation: AppConversation, t: TFunction) {
  const group = groups.get(id);
  if (group) group.conversations.push(conversation);
  else groups.set(id, { label: getGroupLabel(id, t), conversations: [conversation] });
}

/** The folder with the newest conversation first, the empty ones last. */
function buildConversationGroups(
  groups: Groups,
  sort: ConversationSort,
  getLaunchTarget?: (
    groupId: string,
    conversations: readonly AppConversation[],
  ) => FolderLaunchTarget,
): ConversationFolder[] {
  return [...groups]
    .map(([id, group]) => {
      const conversations = sortConversations(group.conversations, sort);
      const [newest] = conversations;
      const launch = getLaunchTarget?.(id, conversations);
      const folder: ConversationFolder = { id, label: group.label, conversations, launch };
      // An empty folder gets 0, which puts it behind any with a later time.
      return { folder, time: newest ? getSortTime(newest, sort) : 0 };
    })
    .sort((a, b) => b.time - a.time)
    .map(({ folder }) => folder);
}

/** By workspace, or by repository on a cloud. Registered workspaces have a folder from the start. */
export function groupConversationsByLocation(
  conversations: readonly AppConversation[],
  backendKind: BackendKind,
  sort: ConversationSort,
  t: TFunction,
  workspaces: readonly { name: string; path: string }[] = [],
): ConversationFolder[] {
  const groups: Groups = new Map();
  // Folders on a cloud are repositories, so registered workspaces are left out there.
  if (backendKind === "local") {
    for (const { name, path } of workspaces) {
      const folder = normalizePath(path);
      const id = `${WORKSPACE_GROUP_ID_PREFIX}${folder}`;
      // The root path normalises to nothing and gets no folder. If a path is registered twice, the
      // first name stays.
      if (folder && !groups.has(id)) groups.set(id, { label: name, conversations: [] });
    }
  }
  // Has to be taken before the loop below adds folders that aren't registered.
  const registeredIds = new Set(groups.keys());
  for (const conversation of conversations) {
    // By location there is exactly one id; the default only serves the type.
    const [id = NO_WORKSPACE_GROUP_ID] = getConversationGroupIds(
      conversation,
      backendKind,
      "location",
    );
    // Started elsewhere, it may still work in a folder that is registered here.
    const workingDirId = `${WORKSPACE_GROUP_ID_PREFIX}${normalizePath(conversation.workspace?.working_dir)}`;
    // Applies only where no workspace was selected. With /work/app registered, a working_dir of
    // /work/app/ leads to that folder; unregistered, the conversation stays among those without a
    // workspace. On a cloud this is false, as its ids are never that one.
    const isInRegistered = id === NO_WORKSPACE_GROUP_ID && registeredIds.has(workingDirId);
    addToGroup(groups, isInRegistered ? workingDirId : id, conversation, t);
  }
  return buildConversationGroups(groups, sort, getGroupLaunchTarget);
}

/** A conversation stands in the folder of each of its tags. No conversation is started from these. */
export function groupConversationsByTag(
  conversations: readonly AppConversation[],
  sort: ConversationSort,
  t: TFunction,
): ConversationFolder[] {
  const groups: Groups = new Map();
  for (const conversation of conversations) {
    // The backend kind has no effect when grouping by tag.
    for (const id of getConversationGroupIds(conversation, "local", "tag")) {
      addToGroup(groups, id, conversation, t);
    }
  }
  // Without a third argument, launch stays undefined in every folder.
  return buildConversationGroups(groups, sort);
}
