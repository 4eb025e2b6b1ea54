/*
 * Sets up the product on local ports for a measurement: an agent server, a static server for the
 * built page and an ingress that joins them under one address. The two servers come first because
 * the ingress needs their addresses; preferences, agent and conversation are then set through the
 * agent server. The home folder is new for each call and holds the page's copy too, and the caller
 * must call close to stop the servers and remove it.
 */
import { once } from "node:events";
import { cp, mkdtemp, rm } from "node:fs/promises";
import type { Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { savePreferences } from "../e2e/save-preferences.ts";
import { chooseRehearsal } from "../platform/agent-server/src/choose-rehearsal.ts";
import { startConversation } from "../platform/agent-server/src/start-conversation.ts";
import { startServer } from "../platform/agent-server/src/start-server.ts";
import { buildPageWhenStale } from "../scripts/build-page.ts";
import { startIngress } from "../scripts/ingress.ts";
import { parseArgs, startStaticServer } from "../scripts/static-server.ts";

const addressOf = (server: Server) => `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

/**
 * The built page with an agent server, as for a user who has been asked everything, has an agent that
 * needs no key, and has started one conversation.
 */
export async function servePage() {
  const home = await mkdtemp(join(tmpdir(), "served-page-"));
  await buildPageWhenStale();
  // A build that begins meanwhile must not change what is measured.
  const directory = join(home, "page");
  await cp("build", directory, { recursive: true });
  const agentServer = await startServer({
    host: "127.0.0.1",
    port: 0,
    environment: { HOME: home, VQ_SECRET_KEY: "secret", VQ_SESSION_API_KEYS_0: "key" },
    log: { info() {}, warn() {}, error: console.error },
  });
  const site = await startStaticServer(
    parseArgs(["--dir", directory, "--port", "0", "--session-api-key", "key"]),
  );
  // Requests for /api and /server_info go to the agent server and others to the static one, so the
  // page finds both at one origin.
  const ingress = startIngress({
    port: 0,
    host: "127.0.0.1",
    routes: { "/api": agentServer.address, "/server_info": agentServer.address },
    defaultBackend: addressOf(site),
    noReferrerPrefixes: [],
    runtimeServicesInfo: null,
  });
  // Until the server listens, address() gives null and addressOf would throw.
  await once(ingress, "listening");

  const client = { host: agentServer.address, apiKey: "key" };
  await savePreferences(
    { address: client.host, sessionApiKey: client.apiKey },
    { user_consents_to_analytics: false, language: null },
  );
  await chooseRehearsal(client);
  const { id: conversationId } = await startConversation(client, {
    workspace: { kind: "LocalWorkspace", working_dir: join(home, "task") },
  });

  return {
    address: addressOf(ingress),
    client,
    home,
    conversationId,
    async close() {
      for (const server of [ingress, site]) {
        server.close();
        // Connections still busy would otherwise keep the server open.
        server.closeAllConnections();
      }
      await agentServer.close();
      await rm(home, { recursive: true, force: true });
    },
  };
}
