/*
 * Browses folders on the server's machine, moves files in both directions and fetches a
 * conversation's archive. File paths travel in the query and not as path segments. Downloads set a
 * response type, since their content is not JSON.
 */
import { path } from "../http/path.ts";
import { ResourceClient } from "../http/resource-client.ts";
import type { Page } from "../records/page.ts";
import type { HostDirectory, HostHome } from "../records/workspace.ts";

/** Files and folders of the machine that the server runs on. */
export class FileClient extends ResourceClient {
  async getHome() {
    return this.http.get<HostHome>("/api/file/home");
  }

  async searchSubdirectories(directory: string, pageId?: string) {
    return this.http.get<Page<HostDirectory>>("/api/file/search_subdirs", {
      params: { path: directory, page_id: pageId },
    });
  }

  async downloadFile(file: string): Promise<Blob> {
    // Same route as `downloadTextFile`; only the response type differs. A blob keeps the bytes as
    // they are, text gets decoded.
    return this.http.get("/api/file/download", { params: { path: file }, responseType: "blob" });
  }

  async downloadTextFile(file: string): Promise<string> {
    return this.http.get("/api/file/download", { params: { path: file }, responseType: "text" });
  }

  async fileUpload(file: Blob, absolutePath: string): Promise<void> {
    const form = new FormData();
    form.append("file", file);
    // The query alone tells where the file goes; the name inside the form may be a different one.
    return this.http.post("/api/file/upload", form, { params: { path: absolutePath } });
  }

  /** A zip archive of everything that happened in the conversation. */
  async downloadTrajectory(conversationId: string): Promise<Blob> {
    return this.http.get(path`/api/conversations/${conversationId}/trajectory`, {
      responseType: "blob",
    });
  }
}
