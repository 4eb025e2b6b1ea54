export type SafeDevConfig = {
  cwd: string;
  backendPort: number;
  vscodePort: number;
  vscodeBasePath: string;
  stateDir: string;
  tmuxTmpDir: string;
  conversationsPath: string;
  workspacesPath: string;
  bashEventsDir: string;
  backendBaseUrl: string;
  backendHost: string;
  workingDir: string;
  secretKey: string;
  /** Both backends demand it of their callers. */
  sessionApiKey: string;
  /** Holds the tool module that the agent server imports. */
  tavrelToolsDir: string;
  extensionsDir: string | null;
};
