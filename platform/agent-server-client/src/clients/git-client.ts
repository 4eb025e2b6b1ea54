/*
 * Reads changes and diffs by their path on the server, and searches a provider's repositories page
 * by page.
 */
import { ResourceClient } from "../http/resource-client.ts";
import type { GitChange, GitDiff, GitRepositoryPage } from "../records/git.ts";

export class GitClient extends ResourceClient {
  /** What the working tree in that directory changed. */
  async getChanges(directory: string) {
    return this.http.get<GitChange[]>("/api/git/changes", { params: { path: directory } });
  }

  async getDiff(file: string) {
    return this.http.get<GitDiff>("/api/git/diff", { params: { path: file } });
  }

  async searchRepositories(query: {
    provider: string;
    query?: string;
    limit: number;
    pageId?: string;
  }) {
    // Taking `pageId` out first keeps it from being sent under that name too: "2" goes out only as
    // `page_id=2`.
    const { pageId, ...params } = query;
    return this.http.get<GitRepositoryPage>("/api/git/repositories/search", {
      params: { ...params, page_id: pageId },
    });
  }
}
