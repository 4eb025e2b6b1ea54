import { isProvider, type Provider } from "#/constants/provider-options.ts";
import { getActiveCloudBackend } from "./active-cloud-backend.ts";
import { callCloudProxy } from "./proxy.ts";

/** An account with a git host, as the cloud's integrations page lists it. */
export type CloudGitProvider = {
  id: number;
  title: string;
  providerType: Provider;
  connected: boolean;
  needsReconnect: boolean;
};

type Row = {
  id: number;
  title: string;
  provider_type: string;
  connected: boolean;
  needs_reconnect: boolean;
};

/** Leaves out the hosts that this page doesn't know. */
export async function listCloudGitProviders(): Promise<CloudGitProvider[]> {
  const rows = await callCloudProxy<Row[]>({
    ...getActiveCloudBackend("Cloud git providers call requires a cloud backend."),
    method: "GET",
    path: "/oauth/git-providers",
  });
  return rows.flatMap(({ id, title, provider_type, connected, needs_reconnect }) =>
    isProvider(provider_type)
      ? [{ id, title, providerType: provider_type, connected, needsReconnect: needs_reconnect }]
      : [],
  );
}
