/*
 * Lists and creates provider connections on the active backend, the cloud's through its own
 * functions, an agent server's through plain requests to one path.
 */
import {
  AgentServerClient,
  type CreateProviderConnectionRequest,
  type ProviderConnection,
} from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "./agent-server-config.ts";
import { isCloudActive } from "./cloud/active-cloud-backend.ts";
import {
  createCloudProviderConnection,
  fetchCloudProviderConnections,
} from "./cloud/provider-connections-service.api.ts";

const PROVIDER_CONNECTIONS_PATH = "/api/llm/provider-connections";

/**
 * The general client is used, so the types given to `get` and `post` are claims that nothing
 * checks at run time.
 */
const openClient = () => new AgentServerClient(getAgentServerClientOptions());

/** Keys that several LLM profiles share. They go to the backend and never come back. */
export const ProviderConnectionsService = {
  async list(): Promise<ProviderConnection[]> {
    // The choice is made anew at each call, as the active backend can change.
    return isCloudActive()
      ? fetchCloudProviderConnections()
      : openClient().get<ProviderConnection[]>(PROVIDER_CONNECTIONS_PATH);
  },

  async create(connection: CreateProviderConnectionRequest): Promise<ProviderConnection> {
    return isCloudActive()
      ? createCloudProviderConnection(connection)
      : openClient().post<ProviderConnection>(PROVIDER_CONNECTIONS_PATH, connection);
  },
};
