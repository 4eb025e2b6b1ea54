/*
 * Puts the settings part of the server together: it opens three state files in one folder and
 * hands them to the builders of the routes. Settings, secrets and workspaces lie in separate
 * files, while one secret box made from `secretKey` serves them all. The routes and
 * `forConversations` share the same opened files, and that is how a change made over HTTP reaches
 * conversations. The folder has to exist first, so it is made before anything is opened.
 */
import { mkdir } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";
import { keepRead, openStateFile } from "../../../server-kit/src/files/state-file.ts";
import type { Route } from "../../../server-kit/src/http/route.ts";
import { openSecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import type { McpServers } from "../extensions/installer.ts";
import { keepSignIns } from "../mcp/sign-in/keep-sign-ins.ts";
import { agentProfileRoutes } from "./agent-profile-routes.ts";
import { catalogueRoutes } from "./catalogue-routes.ts";
import { writeGitDefaults } from "./git-defaults.ts";
import { llmProfileRoutes } from "./llm-profile-routes.ts";
import { openMcpServers } from "./mcp-server-routes.ts";
import { mcpTestRoutes } from "./mcp-test-routes.ts";
import { metaProfileRoutes } from "./meta-profile-routes.ts";
import { providerConnectionRoutes } from "./provider-connection-routes.ts";
import { secretRoutes, storedSecretsSchema } from "./secret-routes.ts";
import { settingsForConversations } from "./settings-for-conversations.ts";
import { settingsRoutes } from "./settings-routes.ts";
import type { SettingsForConversations } from "./settings-store.ts";
import { cautiousSettings, storedSettingsSchema } from "./stored-settings.ts";
import { openSubscription, type Subscription } from "./subscription.ts";
import { storedWorkspacesSchema, workspaceListRoutes } from "./workspace-list-routes.ts";

/** Opens the files in which settings, profiles, secrets and workspaces are kept. */
export async function openSettings({
  directory,
  secretKey,
  hasBrowser = false,
  home = homedir(),
  warn = console.warn,
}: {
  directory: string;
  /**
   * Has to stay the same between starts: with another key, stored secrets count as not set, though
   * they remain in the file.
   */
  secretKey: string;
  /** Whether agents can browse. */
  hasBrowser?: boolean;
  /**
   * Used only for the tests of MCP servers.
   */
  home?: string;
  warn?: (message: string) => void;
}): Promise<{
  routes: Route[];
  forConversations: SettingsForConversations;
  subscription: Subscription;
  mcpServers: McpServers;
}> {
  // Only the owner may enter the folder. If it exists already, this changes nothing and doesn't
  // fail.
  await mkdir(directory, { recursive: true, mode: 0o700 });
  const secrets = openSecretBox(secretKey);
  const options = { secrets, warn };
  const subscription = openSubscription();
  // Only this file gets substitutes, which stand in for unreadable parts such as a confirmation
  // mode that isn't a boolean.
  const settings = openStateFile(join(directory, "settings.json"), storedSettingsSchema, {
    ...options,
    substitutes: cautiousSettings,
  });
  // Works on the same file as the rest, but with `read` exchanged for the one from `keepRead`;
  // `settings` itself keeps its own.
  const signIns = keepSignIns({ ...settings, read: keepRead(settings) }, secrets);
  const mcpTests = mcpTestRoutes({ secrets, home, signIns, base: "/api/mcp" });
  const saved = openStateFile(join(directory, "secrets.json"), storedSecretsSchema, options);
  const workspaces = openStateFile(
    join(directory, "workspaces.json"),
    storedWorkspacesSchema,
    options,
  );
  // Opened once and used twice below, for the routes and for the marketplaces.
  const mcpServers = openMcpServers(settings, secrets);
  return {
    routes: [
      ...settingsRoutes(settings, secrets),
      ...secretRoutes(saved, secrets),
      ...mcpServers.routes,
      ...mcpTests.routes,
      mcpTests.callbackRoute,
      ...llmProfileRoutes(settings, secrets),
      ...providerConnectionRoutes(settings, secrets),
      ...agentProfileRoutes(settings, secrets),
      ...metaProfileRoutes(settings),
      ...workspaceListRoutes(workspaces),
      ...subscription.routes,
      ...catalogueRoutes(settings, secrets, { hasBrowser }),
    ],
    forConversations: settingsForConversations(
      settings,
      saved,
      secrets,
      subscription,
      signIns,
      await writeGitDefaults(join(directory, "gitconfig")),
    ),
    subscription,
    mcpServers: mcpServers.forMarketplaces,
  };
}
