import type { McpAuthCredential } from "@velquin/agent-server-client";
import {
  type NamedValue,
  pickCredentials,
  withoutScheme,
} from "../../../server-kit/src/secrets/pick-credentials.ts";
import { McpServerSetup } from "./mcp-server-setup.ts";
import { credentialHeaders } from "./open-transport.ts";
import { parseSignIn, secretsOf } from "./sign-in/sign-in.ts";

type Setup<Type> = Extract<McpServerSetup, { type: Type }>;

/** What has to be hidden of the way to an MCP server. */
export function mcpCredentials(server: unknown): string[] {
  const setup = McpServerSetup.safeParse(server).data;
  if (!setup) return [];
  const given = setup.type === "stdio" ? listProgramValues(setup) : listRemoteValues(setup);
  const sent = setup.type === "stdio" ? [] : listSentSecrets(setup.auth);
  return [...pickCredentials(given), ...sent.flatMap(withoutScheme)];
}

function listSentSecrets(auth: McpAuthCredential | undefined): string[] {
  const sent = Object.values(credentialHeaders(auth));
  if (auth?.strategy === "basic") sent.push(auth.password);
  if (auth?.strategy === "oauth2") {
    const signIn = parseSignIn(auth.state?.sign_in);
    sent.push(auth.authentication?.client_secret ?? "", ...(signIn ? secretsOf(signIn) : []));
  }
  return sent;
}

/** Also "--token abc" and "--token=abc". */
function listProgramValues({ env, args = [] }: Setup<"stdio">): NamedValue[] {
  const given = args.flatMap((arg, index): NamedValue[] => {
    const [, name, value] = /^(-[^=]+)=(.*)$/s.exec(arg) ?? [];
    if (name && value) return [[name, value]];
    const flag = args[index - 1];
    return arg.startsWith("-") ? [] : [[flag?.startsWith("-") ? flag : "", arg]];
  });
  return [...Object.entries(env ?? {}), ...given];
}

function listRemoteValues({ headers, url }: Setup<"http" | "sse">): NamedValue[] {
  const { password, searchParams } = new URL(url);
  return [...Object.entries(headers ?? {}), ["password", password], ...searchParams];
}
