/*
 * Puts the agent server together from its parts and runs it. Settings are opened early, since
 * later parts take them or the secrets in them; then come plugins, conversations, tasks, projects,
 * apps and marketplaces, and the routes are joined into one API. HTTP requests and event streams
 * share the same access checks. Some parts need each other, which is solved by functions that look
 * the later part up when called. Closing stops the parts before the remaining connections are cut.
 */
import { once } from "node:events";
import { createServer, type IncomingHttpHeaders } from "node:http";
import type { AddressInfo } from "node:net";
import { homedir } from "node:os";
import { dirname, join } from "node:path";
import { openDraftNotes } from "../../server-kit/src/files/draft-notes.ts";
import { hostCheck, originCheck } from "../../server-kit/src/http/allowed-origins.ts";
import { inTurn } from "../../server-kit/src/http/in-turn.ts";
import type { Logger } from "../../server-kit/src/http/logger.ts";
import { serveApi } from "../../server-kit/src/http/serve-api.ts";
import { keyCheck } from "../../server-kit/src/http/session-key.ts";
import { openSecretBox } from "../../server-kit/src/secrets/secret-box.ts";
import {
  AUTOMATION_KEY,
  keyPlacesIn,
  stackKeysIn,
} from "../../server-kit/src/secrets/stack-keys.ts";
import { findBrowser } from "./agent/browser/find-browser.ts";
import { openApps } from "./apps/open-apps.ts";
import { openControl } from "./control/open-control.ts";
import { seedConversations } from "./control/seed-conversations.ts";
import { seedSettings } from "./control/seed-settings.ts";
import { acceptEventStreams } from "./conversations/accept-event-streams.ts";
import { agentRoutes } from "./conversations/agent-routes.ts";
import { configurationRoutes } from "./conversations/configuration-routes.ts";
import type { ConversationContext } from "./conversations/conversation-context.ts";
import { conversationRoutes } from "./conversations/conversation-routes.ts";
import { readValues } from "./conversations/conversation-secrets.ts";
import { openConversationStore } from "./conversations/conversation-store.ts";
import { eventRoutes } from "./conversations/event-routes.ts";
import { modelDiscoveryRoute } from "./conversations/model-discovery-route.ts";
import { openTasks } from "./conversations/open-tasks.ts";
import { postMessage } from "./conversations/post-message.ts";
import { openMarketplaces } from "./extensions/open-marketplaces.ts";
import { openPlugins } from "./extensions/open-plugins.ts";
import { openUserSkills } from "./extensions/open-user-skills.ts";
import { informationRoutes } from "./http/information-routes.ts";
import { openAgentProjects } from "./projects/open-agent-projects.ts";
import { openProjects } from "./projects/open-projects.ts";
import { openTeams } from "./projects/open-teams.ts";
import { projectRoutes } from "./projects/project-routes.ts";
import { openSettings } from "./settings/open-settings.ts";
import { openWorkspaceRoutes } from "./workspace/open-workspace-routes.ts";

type Options = { host: string; port: number; environment: NodeJS.ProcessEnv; log: Logger };

/**
 * `||` rather than `??`, so that a variable set to nothing counts as not set. `HOME` is taken from
 * the given environment first, which lets a caller choose another home.
 */
const persistenceDirectory = ({ HOME, VQ_PERSISTENCE_DIR }: NodeJS.ProcessEnv): string =>
  VQ_PERSISTENCE_DIR || join(HOME || homedir(), ".velquin");

/** Opens everything that the server keeps, and listens. `close` leaves no process behind. */
export async function startServer({ host, port, environment, log }: Options) {
  const home = environment.HOME || homedir();
  const persistence = persistenceDirectory(environment);
  const conversationsDirectory =
    environment.VQ_CONVERSATIONS_PATH || join(persistence, "conversations");
  const secretKey = environment.VQ_SECRET_KEY ?? "";
  // With null there is no key to ask for, and the host that a request names is checked instead.
  const sessionKey = environment.VQ_SESSION_API_KEYS_0 || null;

  const browser = findBrowser(environment, port);
  const settings = await openSettings({
    directory: persistence,
    secretKey,
    hasBrowser: browser !== null,
    home,
    warn: log.warn,
  });
  // Beside the conversations, wherever those are: with `VQ_CONVERSATIONS_PATH`
  // "/data/conversations" the notes stand in "/data/unfinished_files", while plugins stay under
  // the persistence directory. Worktrees and agent projects follow the conversations too.
  const drafts = openDraftNotes(join(dirname(conversationsDirectory), "unfinished_files"));
  const secrets = openSecretBox(secretKey);
  const extensionsPath = environment.EXTENSIONS_PATH || null;
  const installations = {
    extensionsPath,
    secrets,
    secret: (name: string) => settings.forConversations.secret(name),
    noteDraft: drafts.note,
    warn: log.warn,
  };
  const plugins = openPlugins(join(persistence, "installed_plugins"), home, installations);
  const context: ConversationContext = {
    settings: settings.forConversations,
    secrets,
    home,
    extensionsPath,
    plugins,
    browser,
    stackKeys: stackKeysIn(environment),
    automationKey: environment[AUTOMATION_KEY],
    keyPlaces: keyPlacesIn(environment),
    noteDraft: drafts.note,
    // Opened below, since they need the conversations.
    projects: {
      // `agentProjects` is a `const` further down, so passing its method itself here would throw a
      // ReferenceError. The arrow function reads it when called, which must not happen before that
      // line has run.
      of: (id) => agentProjects.of(id),
      onEnd: (id) => agentProjects.onEnd(id),
    },
    tasks: {
      // Late for the same reason: `openTasks` needs the store, and the store needs this context.
      run: (...order) => tasks.run(...order),
      payerOf: (id) => tasks.payerOf(id),
    },
    log,
  };
  const isSeeded = environment.VQ_STAND_IN_SEED === "1";
  // Before the store opens, so that the seeded conversations are in its directory by then.
  if (isSeeded) seedConversations(conversationsDirectory, join(home, "project"));
  const store = openConversationStore({
    directory: conversationsDirectory,
    worktrees: join(dirname(conversationsDirectory), "worktrees"),
    home,
    mayWorkOnHost: environment.VQ_CONVERSATION_RUNTIME !== "docker",
    context,
  });
  const tasks = openTasks(store, context.settings);
  // Not just "projects": users may have a folder of that name beside it.
  const projects = openProjects(join(dirname(conversationsDirectory), "agent_projects"), {
    secrets: context.secrets,
    warn: log.warn,
  });
  const teams = openTeams({ projects, store, settings: context.settings, home });
  const forProjects = { projects, teams, store, settings: context.settings, log };
  const agentProjects = openAgentProjects(forProjects);
  /**
   * For scripts of automations, and programs of apps. With the session key, which agents get under a name
   * that others may copy, they could do anything here, and nobody would be asked.
   */
  const settingsForPrograms = {
    ...settings.forConversations,
    secret(name: string) {
      const value = settings.forConversations.secret(name);
      // Withheld even where the key is just a part: with the key "abc", a secret "Bearer abc"
      // reads as null. A secret that doesn't exist gives null too, so the caller can't tell the
      // two apart.
      return sessionKey !== null && value?.includes(sessionKey) ? null : value;
    },
  };
  const workspace = openWorkspaceRoutes({
    home,
    bashEventsDirectory: environment.VQ_BASH_EVENTS_DIR || join(persistence, "bash_events"),
    extensionsPath,
    workingDirectoryOf: (id) => store.find(id)?.record.info.workspace.working_dir ?? null,
    // A function rather than a value, as with the hidden ones below, so that secrets saved after
    // the start are included. The settings for programs replace those of `context` because the
    // later property wins.
    secrets: () =>
      readValues(settingsForPrograms.secretLookups(), {
        ...context,
        settings: settingsForPrograms,
      }),
    hiddenValues: () => [...context.stackKeys, ...settingsForPrograms.secretValues()],
    noteDraft: drafts.note,
    loadPluginSkills: () => plugins.loadEnabledSkills(),
  });
  // A views port that is missing or no number becomes 0. The apps are opened before the
  // marketplaces, which need their installer.
  const apps = await openApps({
    ...installations,
    directory: join(persistence, "installed_apps"),
    settings: settingsForPrograms,
    views: {
      host: environment.VQ_APP_VIEWS_HOST || host,
      port: Number(environment.VQ_APP_VIEWS_PORT) || 0,
    },
  });
  const marketplaces = openMarketplaces(join(persistence, "marketplaces"), {
    ...installations,
    installers: {
      skill: openUserSkills(home, installations),
      plugin: plugins.installer,
      app: apps.installer,
    },
    mcpServers: settings.mcpServers,
  });
  // Only the exact value "1" opens it. Otherwise the optional chaining below leaves out its routes
  // and hooks, and messages go through the usual `postMessage`.
  const control =
    environment.VQ_STAND_IN_CONTROL === "1" ? openControl(store, settings.subscription) : null;
  const post = control?.postMessage ?? postMessage;

  const routes = [
    ...conversationRoutes(store, post, plugins),
    ...eventRoutes(store, post),
    ...agentRoutes(store),
    ...configurationRoutes(store, context),
    modelDiscoveryRoute(context),
    ...projectRoutes(forProjects),
    ...settings.routes,
    ...workspace.routes,
    ...plugins.routes,
    ...marketplaces,
    ...apps.routes,
    ...(control?.routes ?? []),
  ];
  const isAllowedOrigin = originCheck((environment.VQ_ALLOW_CORS_ORIGINS ?? "").split(","));
  const isAllowedHost = hostCheck(host, environment.VQ_ALLOWED_HOSTS);
  const access = {
    isKey: keyCheck(sessionKey),
    // The origin must pass in either case. Only a server without a key looks at the host as well,
    // so with a key the machine may be reached under other names.
    isAllowedOrigin: (headers: IncomingHttpHeaders) =>
      isAllowedOrigin(headers) && (sessionKey !== null || isAllowedHost(headers)),
  };
  // `informationRoutes` receives the list but isn't in it, and its routes come first.
  const serve = serveApi({
    ...access,
    routes: [...informationRoutes(routes, apps.viewsAddress), ...routes],
    holdsWorkspaceSession: workspace.holdsWorkspaceSession,
    log,
    intercept: control?.intercept,
  });
  const answer = inTurn(serve);
  const server = createServer((request, response) => void answer(request, response));
  // Longer than the proxies in front keep a connection: who closes last never cuts a request off.
  server.keepAliveTimeout = 150_000;
  const streams = acceptEventStreams(server, {
    ...access,
    store,
    postMessage: post,
    // `async` gives a promise even without a control, when it resolves to undefined.
    admit: async (path) => control?.admit(path),
  });

  const close = async () => {
    // Stops accepting connections at once but is awaited later, since it resolves only when the
    // open ones have ended. After a failed `listen` Node passes an error to the callback;
    // `resolve` takes it as a plain value, so `close` still comes to its end.
    const closed = new Promise((resolve) => server.close(resolve));
    await Promise.all([store.close(), workspace.close(), apps.close()]);
    streams.close();
    // Ends what still holds the server open; awaiting `closed` before this could wait on a
    // client's connection.
    server.closeAllConnections();
    await closed;
    await context.settings.mcpSignIns.finishRenewals();
    // Last, after the parts that received `drafts.note` have closed.
    drafts.close();
  };
  try {
    server.listen(port, host);
    // `once` also rejects when the server emits "error", for example because the port is in use;
    // what was opened above is then closed before the error goes on.
    await once(server, "listening");
  } catch (error) {
    await close();
    throw error;
  }
  // Asks for the actual port, since port 0 lets the system choose one.
  const address = `http://${host}:${(server.address() as AddressInfo).port}`;
  // Goes through the running server's address, so it must follow `listen`. It is awaited, so the
  // caller gets the server once seeding is done.
  if (isSeeded) await seedSettings({ host: address, apiKey: environment.VQ_SESSION_API_KEYS_0 });
  return { address, close };
}
