import { decodeText } from "#/utils/data/decode-text.ts";
import { REDACTED_MCP_SECRET_VALUE } from "./mcp-config.ts";

export const isSecretParameter = (name: string): boolean =>
  /token|key|secret|auth|passw|signature|^sig$/i.test(name);

/**
 * Addresses in a text, without passwords and with masked keys in their queries. Whatever shows where a
 * server, a plugin or a repository is puts the address through this.
 */
export const hideAddressSecrets = (text: string): string =>
  text
    .replace(/(\w*):\/\/([^/?#\s]+)@/g, (address, scheme: string, user: string) =>
      // The name by which one enters over SSH opens nothing. Elsewhere it can be a token.
      scheme === "ssh" && !user.includes(":")
        ? address
        : `${scheme}://${REDACTED_MCP_SECRET_VALUE}@`,
    )
    .replace(/([?&])([^=&#\s]+)=([^&#\s]+)/g, (parameter, start: string, name: string) =>
      isSecretParameter(decodeText(name))
        ? `${start}${name}=${REDACTED_MCP_SECRET_VALUE}`
        : parameter,
    );
