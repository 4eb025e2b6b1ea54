import {
  AgentServerClient,
  GitClient,
  type GitCommits,
  type GitDiff,
  type RequestOptions,
} from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import type { ConversationServer } from "#/api/workspace-files/agent-server-runtime-service.ts";
import type { GitChange } from "#/types/git-change.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";

export type GitCommit = {
  sha: string;
  shortSha: string;
  subject: string;
  author: string;
  timestamp: string;
};

/** The latest commits, newest first. */
export type GitCommitPage = { commits: GitCommit[]; hasMore: boolean };

export type GitFileDiff = {
  /** Empty where the file did not exist. */
  original: string;
  modified: string;
  /** The same as a unified diff; not every server sends it. */
  diff?: string;
};

const COMMIT_LIMIT = 50;

const STATUSES: Record<string, GitChange["status"]> = {
  ADDED: "A",
  DELETED: "D",
  UPDATED: "M",
  MOVED: "R",
  RENAMED: "R",
};

function readChanges(answer: unknown): GitChange[] {
  if (!Array.isArray(answer)) {
    throw new Error("Invalid response from runtime - runtime may be unavailable");
  }
  return answer.map(({ status, path }: { status: string; path: string }) => ({
    status: getOwn(STATUSES, status.toUpperCase()) ?? "M",
    path,
  }));
}

/** A server knows the folder by its absolute path, or by one that starts at its home folder. */
const toAbsolute = (path: string) => (/^([a-z]:)?[/\\]/i.test(path) ? path : `/${path}`);

/** Asks the cloud, which also answers for a conversation that has no agent server at the moment. */
async function getFromCloud<Answer>(
  conversationId: string,
  kind: "changes" | "diff",
  path: string,
): Promise<Answer> {
  const query = new URLSearchParams({ path: toAbsolute(path) });
  const conversation = encodePathSegment(conversationId);
  return callCloudProxy<Answer>({
    method: "GET",
    path: `/api/v1/app-conversations/${conversation}/git/${kind}?${query}`,
  });
}

async function getFromRuntime<Answer>(
  conversation: ConversationServer,
  path: string,
  params: RequestOptions["params"],
): Promise<Answer> {
  if (isCloudActive() && !conversation.conversationUrl) {
    throw new Error(
      "AgentServerGitService.getFromRuntime requires a conversation URL on cloud backends",
    );
  }
  const client = new AgentServerClient(getAgentServerClientOptions(conversation));
  return client.get<Answer>(path, { params });
}

/** What git says about the workspace of a conversation. */
export const AgentServerGitService = {
  getFromRuntime,

  /** What has changed in the directory since the last commit. */
  async getGitChanges(conversation: ConversationServer, directory: string): Promise<GitChange[]> {
    const { conversationId } = conversation;
    if (isCloudActive() && conversationId) {
      return readChanges(await getFromCloud(conversationId, "changes", directory));
    }
    const client = new GitClient(getAgentServerClientOptions(conversation));
    return readChanges(await client.getChanges(directory));
  },

  /** Null when the server is too old to tell. */
  async getGitCommits(
    conversation: ConversationServer,
    directory: string,
    limit = COMMIT_LIMIT,
  ): Promise<GitCommitPage | null> {
    const params = { path: toAbsolute(directory), limit };
    try {
      const page = await getFromRuntime<GitCommits>(conversation, "/api/git/commits", params);
      return {
        commits: page.commits.map(({ short_sha: shortSha, ...commit }) => ({
          ...commit,
          shortSha,
        })),
        hasMore: page.has_more,
      };
    } catch (error) {
      if (isSdkHttpStatusError(error, 404)) return null;
      throw error;
    }
  },

  async getCommitChanges(
    conversation: ConversationServer,
    directory: string,
    sha: string,
  ): Promise<GitChange[]> {
    const path = `/api/git/commits/${encodePathSegment(sha)}/changes`;
    return readChanges(await getFromRuntime(conversation, path, { path: toAbsolute(directory) }));
  },

  /**
   * How the commit changed the file; without one, how it has changed since the last. Null when the
   * file is no text, or too long a one.
   */
  async getGitChangeDiff(
    conversation: ConversationServer,
    file: string,
    commit?: string,
  ): Promise<GitFileDiff | null> {
    const { original, modified, diff } = await requestDiff(conversation, file, commit);
    if (original == null && modified == null) return null;
    return { original: original ?? "", modified: modified ?? "", ...(diff && { diff }) };
  },
};

async function requestDiff(
  conversation: ConversationServer,
  file: string,
  commit: string | undefined,
): Promise<Partial<GitDiff>> {
  const { conversationId } = conversation;
  if (commit) {
    return getFromRuntime(conversation, "/api/git/diff", { path: toAbsolute(file), commit });
  }
  if (isCloudActive() && conversationId) return getFromCloud(conversationId, "diff", file);
  return new GitClient(getAgentServerClientOptions(conversation)).getDiff(file);
}
