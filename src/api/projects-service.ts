import {
  type CreateProjectRequest,
  ProjectsClient,
  type UpdateProjectRequest,
} from "@velquin/agent-server-client";
import { projectArtifactMimeType } from "#/utils/projects/project-artifact-kind.ts";
import { getAgentServerClientOptions } from "./agent-server-config.ts";

const openClient = () => new ProjectsClient(getAgentServerClientOptions());

/** The projects of the active agent server. Clouds have none. */
export const ProjectsService = {
  listProjects: async () => openClient().listProjects(),
  getProject: async (id: string) => openClient().getProject(id),
  createProject: async (request: CreateProjectRequest) => openClient().createProject(request),
  updateProject: async (id: string, changes: UpdateProjectRequest) =>
    openClient().updateProject(id, changes),
  /** Its files and memory go with it, its conversations stay. */
  deleteProject: async (id: string) => openClient().deleteProject(id),

  listConversations: async (id: string) => openClient().listConversations(id),
  setConversationResolved: async (id: string, conversationId: string, isResolved: boolean) =>
    openClient().setConversationResolved(id, conversationId, isResolved),
  /** The conversation itself stays. */
  removeConversation: async (id: string, conversationId: string) =>
    openClient().removeConversation(id, conversationId),

  listArtifacts: async (id: string) => openClient().listArtifacts(id),
  uploadArtifact: async (id: string, file: File) => openClient().uploadArtifact(id, file),
  readArtifactText: async (id: string, name: string) => openClient().readArtifactText(id, name),
  /** Typed by its name: what the server says of a foreign file decides nothing here. */
  async downloadArtifact(id: string, name: string): Promise<Blob> {
    const blob = await openClient().downloadArtifact(id, name);
    return new Blob([blob], { type: projectArtifactMimeType(name) });
  },
  deleteArtifact: async (id: string, name: string) => openClient().deleteArtifact(id, name),

  listMemory: async (id: string) => openClient().listMemory(id),
  async readMemory(id: string, file: string): Promise<string> {
    const { content } = await openClient().readMemory(id, file);
    return content ?? "";
  },
};
