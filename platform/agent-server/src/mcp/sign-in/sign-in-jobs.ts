import { randomUUID } from "node:crypto";
import type {
  McpOAuthStartResponse,
  McpOAuthStatus,
  McpTestRequest,
  McpTestResponse,
  McpTestServer,
} from "@velquin/agent-server-client";
import { ApiError } from "../../../../server-kit/src/http/route.ts";
import type { SecretBox } from "../../../../server-kit/src/secrets/secret-box.ts";
import { probeMcpServer } from "../probe-mcp-server.ts";
import { beginSignIn } from "./begin-sign-in.ts";
import type { SignIns } from "./keep-sign-ins.ts";
import { SignInProblem } from "./sign-in-problem.ts";
import { parseSignIn, secretsOf, type SignIn } from "./sign-in.ts";

/** Pages that wait for the answer of a cloud give up after 35 s. */
const START_STEP_SECONDS = 15;
/** In which a user has to come back. */
const MAX_SECONDS = 120;
/** So long one can ask what has become of a sign-in. */
const KEEP_MS = 15 * 60_000;

type RemoteServer = Extract<McpTestServer, { url: string }>;
type Start = {
  test: McpTestRequest & { server: RemoteServer };
  redirectUrl: string;
  own: readonly string[];
  /** Takes the secrets out of an answer, which a server may have quoted, and those that it has `given`. */
  hide: (answer: McpTestResponse, given?: string[]) => McpTestResponse;
  clientGone: AbortSignal;
};
type Job = {
  status: McpOAuthStatus;
  /** Null once the user has come back, or has taken too long. */
  waiting: { state: string; finish: (answer: URLSearchParams) => Promise<McpTestResponse> } | null;
};

/** The sign-ins to MCP servers that users are in the middle of. */
export function openSignInJobs(secrets: SecretBox, signIns: SignIns, home: string) {
  const jobs = new Map<string, Job>();

  function add(job: Job, seconds: number): string {
    const id = randomUUID();
    jobs.set(id, job);
    const end = () => {
      if (!job.waiting) return;
      job.waiting = null;
      job.status = { ...job.status, status: "failed", error_kind: "timeout" };
    };
    setTimeout(end, seconds * 1000).unref();
    setTimeout(() => jobs.delete(id), KEEP_MS).unref();
    return id;
  }

  return {
    async start(begun: Start): Promise<McpOAuthStartResponse> {
      const { test, redirectUrl, own, hide, clientGone } = begun;
      const { auth, url } = test.server;
      const { authentication, state } = auth?.strategy === "oauth2" ? auth : {};
      const earlier = parseSignIn(state?.sign_in);
      const signIn = beginSignIn({ serverUrl: url, authentication, redirectUrl, own, earlier });
      const timeout = Math.min(test.timeout ?? MAX_SECONDS, MAX_SECONDS);
      const first = {
        ...test,
        // As a stranger, also where an earlier sign-in still holds: this one may be another user's.
        server: { ...test.server, auth: undefined },
        timeout: Math.min(timeout, START_STEP_SECONDS),
      };
      const meeting = { home, clientGone, signIn: signIn.provider };
      const met = hide(await probeMcpServer(first, meeting));
      const authorization_url = signIn.address();
      if (!authorization_url) {
        if (!met.ok) return met;
        // It lets in whoever comes.
        return { ok: true, job_id: add({ status: toStatus(met), waiting: null }, 0) };
      }

      const finish = async (answer: URLSearchParams): Promise<McpTestResponse> => {
        const given = [answer.get("code") ?? ""];
        try {
          const done = await signIn.finish(answer);
          given.push(...secretsOf(done));
          const server = { ...test.server, auth: bearer(done) };
          // Also when the user closes the window meanwhile.
          const { signal } = new AbortController();
          const met = await probeMcpServer({ ...test, server }, { home, clientGone: signal });
          const tried = hide(met, given);
          // Conversations may have a copy of the server, which nobody signs in by itself.
          if (tried.ok && done.id === earlier?.id) signIns.keep(done);
          return tried.ok ? { ...tried, oauth_state: toState(done, secrets) } : tried;
        } catch (problem) {
          const error = problem instanceof Error ? problem.message : String(problem);
          const error_kind = problem instanceof SignInProblem ? problem.kind : "unknown";
          return hide({ ok: false, error, error_kind }, given);
        }
      };
      const status = { status: "running", callback_ready: true, authorization_url } as const;
      const job_id = add({ status, waiting: { state: signIn.state, finish } }, timeout);
      return { ok: true, job_id, authorization_url };
    },

    status(id: string): McpOAuthStatus {
      const job = jobs.get(id);
      if (!job) throw new ApiError(404, "This sign-in has ended. Begin it again.");
      return job.status;
    },

    /** Takes the user back. False when nobody waits for him, or when he isn't let in. */
    async finish(answer: URLSearchParams): Promise<boolean> {
      const state = answer.get("state");
      const job = [...jobs.values()].find(({ waiting }) => waiting?.state === state);
      if (!job?.waiting) return false;
      const { finish } = job.waiting;
      job.waiting = null;
      const result = await finish(answer);
      job.status = { ...job.status, ...toStatus(result) };
      return result.ok;
    },
  };
}

function toStatus({ ok, ...result }: McpTestResponse): McpOAuthStatus {
  return { status: ok ? "succeeded" : "failed", callback_ready: true, ...result };
}

const bearer = ({ tokens }: SignIn) =>
  ({ strategy: "bearer", value: tokens.access_token }) as const;

/** Nobody but this server can read it, or has to. */
const toState = (signIn: SignIn, secrets: SecretBox) => ({
  tokens: { access_token: secrets.seal(signIn.tokens.access_token) },
  sign_in: secrets.seal(JSON.stringify(signIn)),
});
