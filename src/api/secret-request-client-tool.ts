import type { ClientToolDefinition } from "@velquin/agent-server-client";
import { REQUEST_SECRET_TOOL_NAME } from "#/constants/secret-request.ts";

/** Lets the agent ask for a credential without ever seeing it. */
export const REQUEST_SECRET_CLIENT_TOOL: ClientToolDefinition = {
  name: REQUEST_SECRET_TOOL_NAME,
  description: `\
Ask the user to provide a secret (an API key, token, password or other credential) through a form in the conversation, without sending them to the settings.

Use it when a task needs a credential that is not among the available secrets. Never ask the user to paste a secret into the chat, and never put a secret's value into this tool's arguments. Not for MCP servers or OAuth sign-ins.

The value is stored in the user's secrets and reaches this conversation as an environment variable named after the secret: refer to it as $NAME in commands and never print it. One call for each missing secret.

What comes back: the call is acknowledged at once, and the user answers whenever they are ready. Keep working on what does not need the secret, or end your turn; never wait in a loop or ask again. The outcome arrives as a message that begins with "[secret-request]". On "saved", use the name that it reports, since the user may have saved the secret under another one. Otherwise follow its guidance, and call again only when the user asks for it.`,
  parameters: {
    type: "object",
    additionalProperties: false,
    properties: {
      name: {
        type: "string",
        description:
          "Environment variable name for the secret, e.g. 'GITHUB_TOKEN'. Starts with a letter; letters, digits and underscores only; at most 64 characters.",
      },
      reason: {
        type: "string",
        description:
          "One sentence shown to the user explaining what the secret is for and which permissions or scopes it needs.",
      },
    },
    required: ["name", "reason"],
  },
  annotations: {
    readOnlyHint: false,
    destructiveHint: false,
    idempotentHint: false,
    openWorldHint: false,
  },
};
