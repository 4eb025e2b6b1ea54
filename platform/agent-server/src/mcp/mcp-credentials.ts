import type { McpAuthCredential } from "@velquin/agent-server-client";
import { McpServerSetup } from "./mcp-server-setup.ts";
import { credentialHeaders } from "./open-transport.ts";
import { parseSignIn, secretsOf } from "./sign-in/sign-in.ts";

const TELLING_NAME = /key|token|secret|pass|auth(?!or(_|$))|cred|cookie|[_-]pat$/i;
const WITH_PASSWORD = /:\/\/[^/\s]*:[^/\s]+@/;
const LOOKS_RANDOM = /^([0-9a-f]{32,}|(?=.*\d)(?=.*[a-z])(?=.*[A-Z])[\w+=-]{20,})$/;
const SCHEME = /^(Bearer|Basic|Token) +/i;

type Setup<Type> = Extract<McpServerSetup, { type: Type }>;
type NamedValue = [name: string, value: string];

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

/**
 * Among variables and headers are also folders and media types, and whoever hides those can't read the
 * conversation any more.
 */
export const pickCredentials = (given: NamedValue[]): string[] =>
  given
    .filter(
      ([name, value]) =>
        value && (TELLING_NAME.test(name) || WITH_PASSWORD.test(value) || LOOKS_RANDOM.test(value)),
    )
    .flatMap(([, value]) => withoutScheme(value));

const withoutScheme = (value: string) => [value, value.replace(SCHEME, "")];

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
