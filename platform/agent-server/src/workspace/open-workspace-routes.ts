import type { IncomingHttpHeaders } from "node:http";
import type { SkillRecord } from "@velquin/agent-server-client";
import type { NoteDraft } from "../../../server-kit/src/files/draft-notes.ts";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import type { Route } from "../../../server-kit/src/http/route.ts";
import { cloudProxyRoute } from "./cloud-proxy.ts";
import { openCommandRoutes } from "./command-routes.ts";
import { fileRoutes } from "./file-routes.ts";
import { gitRoutes } from "./git-routes.ts";
import { skillRoutes } from "./skill-routes.ts";
import { workspaceFilesRoute } from "./workspace-files.ts";
import { openWorkspaceSessions } from "./workspace-sessions.ts";

type Options = {
  /** Where relative paths start, and where the user's own skills and hooks lie. */
  home: string;
  /** Keeps what the commands print. */
  bashEventsDirectory: string;
  /** The extensions package, which brings the shipped skills. */
  extensionsPath: string | null;
  workingDirectoryOf: (conversationId: string) => string | null;
  /** The user's saved secrets by their names, without those that only agents get. */
  secrets: () => Record<string, string>;
  /** What no output may show of a command that gets the secrets. */
  hiddenValues: () => string[];
  noteDraft: NoteDraft;
  /** What the user's plugins bring to every new conversation. */
  loadPluginSkills: () => Promise<SkillRecord[]>;
};

type WorkspaceRoutes = {
  routes: Route[];
  /** Tells whether a request carries the cookie for routes that are open to workspace sessions. */
  holdsWorkspaceSession: (headers: IncomingHttpHeaders) => boolean;
  /** Ends every command that still runs. */
  close: () => Promise<void>;
};

export function openWorkspaceRoutes(options: Options): WorkspaceRoutes {
  const sessions = openWorkspaceSessions();
  const commands = openCommandRoutes({
    home: options.home,
    outputDirectory: options.bashEventsDirectory,
    secrets: options.secrets,
    hiddenValues: options.hiddenValues,
  });
  return {
    routes: [
      ...sessions.routes,
      workspaceFilesRoute(options.workingDirectoryOf),
      ...fileRoutes(options.home, options.noteDraft),
      ...commands.routes,
      ...gitRoutes(options.home, (name) => options.secrets()[name] ?? null),
      ...skillRoutes(options),
      ...editorRoutes,
      cloudProxyRoute,
    ],
    holdsWorkspaceSession: sessions.holdsSession,
    close: () => commands.close(),
  };
}

/** This server starts no editor, and says so. */
const editorRoutes: Route[] = [
  jsonRoute("GET", "/api/vscode/status", () => ({ enabled: false, running: false })),
  jsonRoute("GET", "/api/vscode/url", () => ({ url: null })),
];
