/*
 * Finds the address, token and state of the editor that belongs to a conversation, and adapts that
 * address for the page that shows it. The first three functions ask the agent server at the given
 * address. The others work on text alone: they read or replace the token in the query and swap the
 * host, and give null where no usable address results.
 */
import { VSCodeClient } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { resolveConversationWorkingDir } from "./read-conversations.ts";

type MaybeText = string | null | undefined;
const TOKEN_PARAMETER = "tkn";

/** The editor's address, opened at the directory that the conversation works in. */
export async function getVSCodeUrl(
  conversationId: string,
  conversationUrl?: string | null,
  sessionApiKey?: string | null,
  page: Pick<Location, "origin"> = window.location,
): Promise<{ vscode_url: string | null }> {
  const client = new VSCodeClient(
    getAgentServerClientOptions({ conversationId, conversationUrl, sessionApiKey }),
  );
  // The directory comes from the conversation's record, so this needs a lookup before the editor
  // can be asked for its address.
  const workspaceDir = await resolveConversationWorkingDir(conversationId);
  return { vscode_url: await client.getUrl({ baseUrl: page.origin, workspaceDir }) };
}

/** Only the agent server that runs the editor knows the token. */
export async function getVSCodeEditorToken(
  conversationUrl?: string | null,
  sessionApiKey?: string | null,
): Promise<string | null> {
  const options = getAgentServerClientOptions({ conversationUrl, sessionApiKey });
  // The token has no request of its own: it is read from the query of the address that the server
  // returns.
  return getEditorToken(await new VSCodeClient(options).getUrl());
}

export async function getVSCodeStatus(
  conversationUrl?: string | null,
  sessionApiKey?: string | null,
): Promise<{ enabled: boolean; running: boolean }> {
  const options = getAgentServerClientOptions({ conversationUrl, sessionApiKey });
  return new VSCodeClient(options).getStatus();
}

export function getEditorToken(address: MaybeText): string | null {
  // Null stands for a missing address as well as for one without a token. Text that is no full
  // address throws here.
  return address ? new URL(address).searchParams.get(TOKEN_PARAMETER) : null;
}

export function withEditorToken(address: string, token: MaybeText): string | null {
  if (!token) return null;
  const url = new URL(address);
  // Replaces a token that is already there, so "?tkn=old" doesn't leave two of them, and encodes
  // characters such as "&".
  url.searchParams.set(TOKEN_PARAMETER, token);
  return url.href;
}

/** To a page that another machine has opened, "localhost" is the machine that served the page. */
export function rewriteLocalhostEditorUrl(
  address: MaybeText,
  page: Pick<Location, "hostname"> = window.location,
): string | null {
  if (!address || !URL.canParse(address)) return null;
  const url = new URL(address);
  // An address like "javascript:alert(1)" parses well, but would run as code if the page opened
  // it.
  if (!["http:", "https:"].includes(url.protocol)) return null;
  // The text is returned as it came when the host is a real one already, or when the page itself
  // was opened on localhost.
  if (url.hostname !== "localhost" || page.hostname === "localhost") return address;
  url.hostname = page.hostname;
  return url.href;
}
