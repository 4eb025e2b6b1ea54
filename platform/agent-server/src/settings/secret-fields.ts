/**
 * Builds the dotted paths of secret fields. The lists for a model and an MCP server are used again
 * under a prefix: `env.*` also becomes `mcp_config.*.env.*`, so an addition reaches both.
 */
const llm = [
  "api_key",
  "aws_access_key_id",
  "aws_secret_access_key",
  "aws_session_token",
  "extra_headers.*",
];
const mcpServer = [
  "env.*",
  "headers.*",
  "auth.value",
  "auth.username",
  "auth.password",
  "auth.headers.*",
  "auth.authentication.client_secret",
  "auth.state.*",
];
const critic = "verification.critic_api_key";

/** Where secrets stand in what the user sets. */
export const secretFields = {
  llm,
  mcpServer,
  agentProfile: [critic],
  agentSettings: [
    critic,
    ...llm.map((field) => `llm.${field}`),
    ...mcpServer.map((field) => `mcp_config.*.${field}`),
  ],
};
