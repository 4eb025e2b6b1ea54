export type {
  HostHome,
  HostLocation,
  Workspace,
  WorkspaceParent,
} from "@velquin/agent-server-client";
