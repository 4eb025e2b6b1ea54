export { ACPClient } from "./clients/acp-client.ts";
export { AgentProfilesClient } from "./clients/agent-profiles-client.ts";
export { AgentServerClient } from "./clients/agent-server-client.ts";
export { AppBackendClient, type AppBackendClientOptions } from "./clients/app-backend-client.ts";
export { BashClient } from "./clients/bash-client.ts";
export { ConversationClient } from "./clients/conversation-client.ts";
export { ConversationEventsClient, type EventQuery } from "./clients/conversation-events-client.ts";
export { FileClient } from "./clients/file-client.ts";
export { GitClient } from "./clients/git-client.ts";
export { HooksClient } from "./clients/hooks-client.ts";
export { LLMMetadataClient } from "./clients/llm-metadata-client.ts";
export { MarketplacesClient } from "./clients/marketplaces-client.ts";
export { MCPClient } from "./clients/mcp-client.ts";
export { MetaProfilesClient } from "./clients/meta-profiles-client.ts";
export { PluginsClient } from "./clients/plugins-client.ts";
export { ProfilesClient } from "./clients/profiles-client.ts";
export { ProjectsClient } from "./clients/projects-client.ts";
export { ServerClient } from "./clients/server-client.ts";
export { SettingsClient } from "./clients/settings-client.ts";
export { SharedConversationsClient } from "./clients/shared-conversations-client.ts";
export { SkillsClient } from "./clients/skills-client.ts";
export { ToolsClient } from "./clients/tools-client.ts";
export { VSCodeClient } from "./clients/vscode-client.ts";
export { WorkspaceClient } from "./clients/workspace-client.ts";
export {
  UnsupportedAgentServerVersionError,
  WorkspacesClient,
} from "./clients/workspaces-client.ts";
export {
  CloudClient,
  type CloudClientOptions,
  type CloudProxy,
  type CloudRequest,
} from "./cloud/cloud-client.ts";
export {
  type DeviceAuthorization,
  DeviceFlowError,
  pollForToken,
  startDeviceFlow,
} from "./cloud/device-flow.ts";
export { isVelquinCloudHost } from "./cloud/is-velquin-cloud-host.ts";
export { compactId } from "./compact-id.ts";
export type { ClientOptions, HttpRequest, RequestOptions } from "./http/http-client.ts";
export { HttpError } from "./http/http-error.ts";
export { ExecutionStatus as ConversationExecutionStatus } from "./records/conversation.ts";

export type * from "./records/acp.ts";
export type * from "./records/agent-profile.ts";
export type * from "./records/app-conversation.ts";
export type * from "./records/bash.ts";
export * from "./records/conversation.ts";
export type * from "./records/event.ts";
export type * from "./records/git.ts";
export * from "./records/hook.ts";
export type * from "./records/llm.ts";
export type * from "./records/marketplace.ts";
export type * from "./records/mcp.ts";
export type * from "./records/model-routing.ts";
export type * from "./records/page.ts";
export type * from "./records/plugin.ts";
export type * from "./records/project.ts";
export type * from "./records/server-info.ts";
export type * from "./records/settings.ts";
export type * from "./records/skill.ts";
export type * from "./records/stream-frame.ts";
export type * from "./records/tavrel-extension.ts";
export type * from "./records/workspace.ts";
