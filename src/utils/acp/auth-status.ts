/*
 * Finds out whether an agent is signed in and what to show for it. Each probe pairs a shell
 * command with the function that reads that command's output, so the two must change together.
 * What a classifier doesn't recognise becomes unknown. resolveAcpAuthDisplay then joins the status
 * with a running check and stored credentials.
 */
import { parseStoredJson } from "#/utils/browser/browser-storage.ts";
import { isRecord } from "#/utils/data/is-record.ts";

/** Whether an agent is signed in where the agent server runs. */
export type AcpAuthStatus = "authenticated" | "unauthenticated" | "unknown";

type Output = { stdout?: string | null; stderr?: string | null };

type AuthProbe = {
  /** Tells of the sign-in, and prints none of it. */
  command: string;
  classify: (output: Output) => AcpAuthStatus;
};

function classifyClaude({ stdout }: Output): AcpAuthStatus {
  const answer = parseStoredJson(stdout ?? "");
  const isSignedIn = isRecord(answer) ? answer.loggedIn : undefined;
  // Only a real boolean counts: a loggedIn of "yes" is unknown, like an answer that isn't a
  // record.
  if (typeof isSignedIn !== "boolean") return "unknown";
  return isSignedIn ? "authenticated" : "unauthenticated";
}

function classifyCodex({ stdout, stderr }: Output): AcpAuthStatus {
  // The answer may come on either stream, so both are searched, in lower case.
  const text = `${stdout ?? ""}\n${stderr ?? ""}`.toLowerCase();
  // Has to come first, since "not logged in" also contains "logged in".
  if (text.includes("not logged in")) return "unauthenticated";
  return text.includes("logged in") ? "authenticated" : "unknown";
}

function classifyPresence({ stdout }: Output): AcpAuthStatus {
  // The echo in the command ends with a line break, which would spoil the exact comparison.
  const word = stdout?.trim();
  if (word === "present") return "authenticated";
  return word === "absent" ? "unauthenticated" : "unknown";
}

/** By agent. */
export const ACP_AUTH_PROBES: ReadonlyMap<string, AuthProbe> = new Map([
  ["claude-code", { command: "claude auth status --json", classify: classifyClaude }],
  ["codex", { command: "codex login status", classify: classifyCodex }],
  [
    "gemini-cli",
    {
      command: 'test -f "$HOME/.gemini/oauth_creds.json" && echo present || echo absent',
      classify: classifyPresence,
    },
  ],
  [
    "pi",
    {
      command: `{ [ -n "$ANTHROPIC_API_KEY" ] || grep -qs '"type"' "\${PI_CODING_AGENT_DIR:-$HOME/.pi/agent}/auth.json"; } && echo present || echo absent`,
      classify: classifyPresence,
    },
  ],
]);

type AcpAuthDisplay = "signed-in" | "checking" | "configured" | "none";

/** A stored credential may be wrong, so it never counts as a sign-in. */
export function resolveAcpAuthDisplay({
  status,
  isChecking,
  credentialsConfigured,
}: {
  status: AcpAuthStatus;
  isChecking: boolean;
  credentialsConfigured: boolean;
}): AcpAuthDisplay {
  // Comes before isChecking, so a repeated check doesn't hide a sign-in that is already known.
  if (status === "authenticated") return "signed-in";
  if (isChecking) return "checking";
  // Unknown and unauthenticated end alike here: only the stored credentials make a difference.
  return credentialsConfigured ? "configured" : "none";
}
