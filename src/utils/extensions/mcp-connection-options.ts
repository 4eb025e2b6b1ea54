import type { McpOAuthClient } from "@velquin/agent-server-client";
import type {
  IntegrationAuth,
  IntegrationCatalogEntry,
  IntegrationConnectionOption,
  IntegrationTransport,
} from "@velquin/extensions/integrations";

/** A way to install an entry of the catalogue as an MCP server. */
export type McpConnectionOption = IntegrationConnectionOption & {
  transport: IntegrationTransport;
  auth: IntegrationAuth;
};

const isMcpOption = (option: IntegrationConnectionOption): option is McpConnectionOption =>
  option.provider === "mcp" && option.transport !== undefined && option.auth !== undefined;

/** In order of preference. */
export const getMcpConnectionOptions = (entry: IntegrationCatalogEntry): McpConnectionOption[] =>
  entry.connectionOptions.filter(isMcpOption);

export const isMcpInstallableEntry = (entry: IntegrationCatalogEntry): boolean =>
  entry.connectionOptions.some(isMcpOption);

export const getMcpMarketplaceCatalog = (
  entries: readonly IntegrationCatalogEntry[],
): IntegrationCatalogEntry[] => entries.filter(isMcpInstallableEntry);

/** A sign-in that goes by such addresses belongs to a program that is registered with the service. */
function isLocallyInstallable({ auth: { strategy, oauth } }: McpConnectionOption): boolean {
  if (strategy !== "oauth2") return true;
  return (
    oauth !== undefined &&
    !oauth.authorizationUrl &&
    !oauth.tokenUrl &&
    !oauth.registrationUrl &&
    !oauth.additionalAuthorizationParams &&
    !oauth.additionalTokenParams
  );
}

/** What the install dialog offers. The first one is its default. */
export function getInstallableMcpConnectionOptions(
  entry: IntegrationCatalogEntry,
): McpConnectionOption[] {
  const options = getMcpConnectionOptions(entry);
  const installable = options.filter(isLocallyInstallable);
  if (installable.length > 0) return installable;
  // The server may still register whoever asks. If it doesn't, the sign-in tells so.
  const remote = options.find(({ transport }) => transport.kind !== "stdio");
  return remote ? [{ ...remote, auth: { strategy: "oauth2" } }] : [];
}

const CLIENT_AUTH_METHODS = {
  none: "none",
  body: "client_secret_post",
  basic: "client_secret_basic",
} as const;

/** What a sign-in has to know beforehand; nothing where the server tells it all. */
export function getMcpOAuthAuthenticationConfig({
  auth: { strategy, oauth },
}: McpConnectionOption): McpOAuthClient | undefined {
  if (strategy !== "oauth2") return undefined;
  const { clientAuthentication, scopes = [] } = oauth ?? {};
  if (!clientAuthentication && scopes.length === 0) return undefined;
  return {
    type: "oauth",
    ...(clientAuthentication && {
      client_auth_method: CLIENT_AUTH_METHODS[clientAuthentication],
    }),
    ...(scopes.length > 0 && { scopes: [...scopes] }),
  };
}
