/*
 * Manages installed apps through two sets of methods of the same shape, one that calls an agent
 * server directly and one that goes through the cloud proxy to an organisation's routes. The kind
 * of the active backend picks the set. Both pass their lists through the same tolerant reader.
 * What a backend can't do is reported as `TavrelExtensionsUnsupportedError` with a reason, which
 * on an agent server is mostly worked out from a 404 or a missing capability.
 */
import {
  AgentServerClient,
  type InstallTavrelExtensionRequest,
  type TavrelExtension,
  type TavrelExtensionBackendStatus,
  type TavrelExtensionConsent,
} from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { type ActiveBackend, isNoBackend } from "#/api/backend-registry/backend.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { defineService } from "#/api/connect.ts";
import type { AgentServerRequest } from "#/types/tavrel-extension-context.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import {
  type AppBackendViewClient,
  createAppBackendViewClient,
} from "./app-backend-view-client.ts";
import { joinLocalSource } from "./join-local-source.ts";
import { readInstalled } from "./read-installed.ts";
import { TavrelExtensionsUnsupportedError } from "./tavrel-extensions-unsupported-error.ts";

/** Fetching the repository takes its time. */
const INSTALL_SECONDS = 120;

const installedPath = (name: string) => `/installed/${encodePathSegment(name)}`;

/** The session key goes along: "/\\example.com" looks like a path, but names another host. */
function assertOwnPath(path: string, host: string): void {
  // The pattern wants exactly one slash at the start; comparing origins then catches what the URL
  // parser reads differently. It drops the tab in "/\t/elsewhere.example/", for example, which
  // leaves another host. `canParse` goes first because `new URL` throws on what it can't read.
  const isPath = /^\/(?!\/)/.test(path) && URL.canParse(path, host);
  if (isPath && new URL(path, host).origin === new URL(host).origin) return;
  throw new Error("Tavrel Extension Agent Server requests must use a root-relative path.");
}

/** A server without apps knows none of their routes. One that has lost an app names it. */
async function requireApi<Answer>(request: Promise<Answer>, name = ""): Promise<Answer> {
  try {
    // Without `await` the rejection would pass by the `catch`.
    return await request;
  } catch (error) {
    // For "demo-page", the detail "Tavrel extension 'demo-page' is not installed." contains the
    // name, so the error is passed on as it is. "Not Found" doesn't, and becomes "missing-api".
    // Calls about a single app therefore have to hand in its name.
    const isAppMissing = name && getApiErrorMessage(error, "").includes(name);
    if (!isSdkHttpStatusError(error, 404) || isAppMissing) throw error;
    throw new TavrelExtensionsUnsupportedError("missing-api");
  }
}

function onAgentServer({ backend }: ActiveBackend) {
  // Thrown at once, not as a rejected promise, as no method could work without a backend.
  if (isNoBackend(backend)) throw new TavrelExtensionsUnsupportedError("no-backend");
  const options = getAgentServerClientOptions(backend);
  const client = new AgentServerClient(options);
  const pathOf = (path: string) => `/api/tavrel-extensions${path}`;

  async function hasCapability(capability: string): Promise<boolean> {
    // Asked anew each time, so a server that has been upgraded meanwhile is noticed.
    const { capabilities } = await client.server.getServerInfo();
    return Array.isArray(capabilities) && capabilities.includes(capability);
  }

  return {
    async listInstalled(): Promise<TavrelExtension[]> {
      return readInstalled(await requireApi(client.get(pathOf("/installed"))));
    },

    /** It is disabled then, also when it has taken the place of one that was enabled, but had other files. */
    install: (request: InstallTavrelExtensionRequest): Promise<TavrelExtension> =>
      requireApi(
        client.post(pathOf("/install"), joinLocalSource(request), {
          timeout: INSTALL_SECONDS * 1000,
        }),
      ),

    async setEnabled(
      name: string,
      enabled: boolean,
      consent?: TavrelExtensionConsent,
    ): Promise<void> {
      // Disabling, or enabling without a consent, needs no such capability and saves the extra
      // request. Otherwise the check has to come first, so that nothing has changed when it fails.
      if (enabled && consent && !(await hasCapability("tavrel_app_backend_enable_lifecycle_v1"))) {
        throw new Error("Upgrade Agent Server to enable managed Apps safely.");
      }
      await requireApi(client.tavrelExtensions.setEnabled(name, enabled, consent), name);
    },

    uninstall: (name: string): Promise<void> =>
      requireApi(client.delete(pathOf(installedPath(name))), name),

    /** The text of the app's entry module. */
    fetchBundle: (name: string): Promise<string> =>
      requireApi(
        client.get(pathOf(`${installedPath(name)}/bundle`), { responseType: "text" }),
        name,
      ),

    /** Not as a blob, which may be of any size. */
    fetchIcon: (name: string): Promise<ArrayBuffer> =>
      requireApi(
        client.get(pathOf(`${installedPath(name)}/icon`), { responseType: "arrayBuffer" }),
        name,
      ),

    async getBackendStatus(name: string): Promise<TavrelExtensionBackendStatus> {
      // A server without the capability is reported like one without the route, before the status
      // is asked for.
      if (!(await hasCapability("tavrel_app_backend_secret_grants_v1"))) {
        throw new TavrelExtensionsUnsupportedError("missing-api");
      }
      return requireApi(client.tavrelExtensions.getBackendStatus(name), name);
    },

    /** Stops the app's backend. */
    revokeBackendSecrets: (name: string): Promise<TavrelExtensionBackendStatus> =>
      requireApi(client.tavrelExtensions.revokeBackendSecrets(name), name),

    // Takes the options instead of the client above, since it opens clients of its own and closes
    // them itself.
    createAppBackendViewClient: (name: string): Promise<AppBackendViewClient | null> =>
      createAppBackendViewClient(name, options),

    async requestAgentServer({ method, path, body, headers }: AgentServerRequest) {
      // Has to stay before the request, which carries the session key. As the method is async, a
      // refused path arrives as a rejection.
      assertOwnPath(path, options.host);
      return client.request({ method, path, body, headers });
    },
  };
}

/**
 * The return type ties both sets together: a method added for agent servers has to be answered
 * here too.
 */
function onCloud(cloud: ActiveBackend): ReturnType<typeof onAgentServer> {
  const { orgId } = cloud;
  // A function, so that a rejected promise exists only once somebody has called.
  const refuse = () => Promise.reject(new TavrelExtensionsUnsupportedError("cloud-backend"));
  function send<Answer>(method: string, path: string, body?: unknown, timeoutSeconds?: number) {
    // The organisation is part of every path, so without one there is nothing to ask.
    if (!orgId) return refuse();
    return callCloudProxy<Answer>({
      ...cloud,
      method,
      path: `/api/organizations/${encodePathSegment(orgId)}/tavrel-extensions${path}`,
      body,
      timeoutSeconds,
    });
  }
  return {
    async listInstalled() {
      return readInstalled(await send("GET", "/installed"));
    },
    // The time limit is in seconds here, whereas the agent server's client takes milliseconds. The
    // source and folder go out unjoined.
    install: (request) => send("POST", "/install", request, INSTALL_SECONDS),
    setEnabled: (name, enabled) => send("PATCH", installedPath(name), { enabled }),
    uninstall: (name) => send("DELETE", installedPath(name)),
    fetchBundle: (name) => send("GET", `${installedPath(name)}/bundle`),
    fetchIcon: refuse,
    getBackendStatus: refuse,
    revokeBackendSecrets: refuse,
    // Null instead of a refusal, just as for an agent server that shows no backends, so callers
    // can treat both alike.
    createAppBackendViewClient: async () => null,
    requestAgentServer: refuse,
  };
}

/** The apps that are installed on an agent server, or for an organisation of a cloud. */
export const TavrelExtensionsService = defineService((active) =>
  active.backend.kind === "cloud" ? onCloud(active) : onAgentServer(active),
);
