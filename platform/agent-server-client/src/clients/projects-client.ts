/*
 * Manages projects together with their conversations, artifacts and memory files, all below
 * `/api/projects`. Ids and file names become escaped path segments. Three of the lists arrive
 * wrapped in an object, and the methods unwrap them, while `listConversations` returns its answer
 * whole.
 */
import { path } from "../http/path.ts";
import { ResourceClient } from "../http/resource-client.ts";
import type {
  CreateProjectRequest,
  Project,
  ProjectArtifact,
  ProjectConversations,
  ProjectMemoryFile,
  UpdateProjectRequest,
} from "../records/project.ts";

export class ProjectsClient extends ResourceClient {
  async listProjects() {
    // The caller gets the bare array; an answer without `projects` would give undefined, not an
    // empty list.
    const { projects } = await this.http.get<{ projects: Project[] }>("/api/projects");
    return projects;
  }

  async getProject(id: string) {
    return this.http.get<Project>(path`/api/projects/${id}`);
  }

  async createProject(request: CreateProjectRequest) {
    return this.http.post<Project>("/api/projects", request);
  }

  async updateProject(id: string, changes: UpdateProjectRequest) {
    return this.http.patch<Project>(path`/api/projects/${id}`, changes);
  }

  /** Its files and memory go with it, its conversations stay. */
  async deleteProject(id: string): Promise<void> {
    return this.http.delete(path`/api/projects/${id}`);
  }

  async listConversations(id: string) {
    return this.http.get<ProjectConversations>(path`/api/projects/${id}/conversations`);
  }

  async setConversationResolved(
    id: string,
    conversationId: string,
    resolved: boolean,
  ): Promise<void> {
    // The flag picks the last segment of the URL and is not sent itself: true posts to
    // `.../resolve`, false to `.../reopen`.
    const step = resolved ? "resolve" : "reopen";
    return this.http.post(path`/api/projects/${id}/conversations/${conversationId}/${step}`);
  }

  /** The conversation itself stays. */
  async removeConversation(id: string, conversationId: string): Promise<void> {
    return this.http.delete(path`/api/projects/${id}/conversations/${conversationId}`);
  }

  async listArtifacts(id: string) {
    const { artifacts } = await this.http.get<{ artifacts: ProjectArtifact[] }>(
      path`/api/projects/${id}/artifacts`,
    );
    return artifacts;
  }

  /** Replaces the artifact that has the file's name. */
  async uploadArtifact(id: string, file: File) {
    const form = new FormData();
    // The form carries the file's name along with its content, so no name has to be passed
    // separately.
    form.append("file", file);
    return this.http.post<ProjectArtifact>(path`/api/projects/${id}/artifacts`, form);
  }

  async readArtifactText(id: string, name: string): Promise<string> {
    // Shares its route with `downloadArtifact`. The response type decides whether the caller gets
    // decoded text or the raw bytes.
    return this.http.get(path`/api/projects/${id}/artifacts/${name}`, { responseType: "text" });
  }

  async downloadArtifact(id: string, name: string): Promise<Blob> {
    return this.http.get(path`/api/projects/${id}/artifacts/${name}`, { responseType: "blob" });
  }

  async deleteArtifact(id: string, name: string): Promise<void> {
    return this.http.delete(path`/api/projects/${id}/artifacts/${name}`);
  }

  async listMemory(id: string) {
    const { files } = await this.http.get<{ files: ProjectMemoryFile[] }>(
      path`/api/projects/${id}/memory`,
    );
    return files;
  }

  async readMemory(id: string, file: string) {
    // A slash in the file name is escaped: "notes/a.md" is asked for as `notes%2Fa.md`, which
    // keeps it one segment.
    return this.http.get<ProjectMemoryFile>(path`/api/projects/${id}/memory/${file}`);
  }
}
