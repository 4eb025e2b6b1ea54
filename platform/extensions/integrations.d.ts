export interface IntegrationField {
  /** Name of the variable or header, and of the secret that the value is saved as. */
  key: string;
  label: string;
  /** "password" marks a secret. */
  type?: string;
  placeholder?: string;
  required: boolean;
  /** May hold Markdown links. */
  helperText?: string;
}

export type IntegrationTransport =
  | {
      kind: "stdio";
      command: string;
      args: readonly string[];
      serverName: string;
      envFields?: readonly IntegrationField[];
      argFields?: readonly IntegrationField[];
    }
  | {
      kind: "shttp" | "sse";
      url: string;
      urlEditable?: boolean;
      headerFields?: readonly IntegrationField[];
      apiKeyOptional?: boolean;
    };

export interface IntegrationAuth {
  strategy: "none" | "api_key" | "bearer" | "basic" | "header" | "oauth2";
  credentialSecretName?: string;
  saveCredentialAsSecretByDefault?: boolean;
  credentialLabel?: string;
  credentialPlaceholder?: string;
  /** May hold Markdown links. */
  credentialHelp?: string;
  apiKeyOptional?: boolean;
  apiKeyHeaderName?: string;
  oauth?: {
    authorizationUrl?: string;
    tokenUrl?: string;
    registrationUrl?: string;
    additionalAuthorizationParams?: Readonly<Record<string, string>>;
    additionalTokenParams?: Readonly<Record<string, string>>;
    clientAuthentication?: "none" | "body" | "basic";
    scopes?: readonly string[];
  };
}

export interface IntegrationConnectionOption {
  id: string;
  /** "mcp" for an MCP server, which then has a transport and an auth. */
  provider: string;
  transport?: IntegrationTransport;
  auth?: IntegrationAuth;
}

export interface IntegrationCatalogEntry {
  id: string;
  name: string;
  description: string;
  /** In order of preference. */
  connectionOptions: readonly IntegrationConnectionOption[];
  keywords?: readonly string[];
  categories?: readonly string[];
  /** Larger comes first; missing counts as 0. */
  popularityRank?: number;
  docsUrl?: string;
  installHint?: string;
  /** Behind the logo, which the page draws by the entry's id: it loads none from another host. */
  iconBg?: string;
  iconColor?: string;
}

export const INTEGRATION_CATALOG: readonly IntegrationCatalogEntry[];
