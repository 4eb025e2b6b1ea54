export type {
  HostDirectory,
  HostHome,
  HostLocation,
  Workspace,
  WorkspaceParent,
} from "@velquin/agent-server-client";
