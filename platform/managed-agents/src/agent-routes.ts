/*
 * Answers the REST calls about sessions, configurations and the account. A request is first
 * resolved to a team by its token, then the session or configuration is looked up for that team,
 * and the `describe` functions turn the record into the field names of the API. The state itself
 * lives in `sessions` and `configurations`, and errors thrown by them or by `findSession` become
 * the answer. Lists pass through `pageOf`.
 */
import { z } from "zod";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { readBody } from "../../server-kit/src/http/read-body.ts";
import type { ApiRequest, Route } from "../../server-kit/src/http/route.ts";
import type { Accounts, Team } from "./accounts.ts";
import type { Configuration, Configurations } from "./configurations.ts";
import { refuse } from "./refuse.ts";
import type { Session, Sessions } from "./sessions.ts";

const SESSIONS = "/v2/agents/sessions";
const CONFIGURATIONS = "/v2/agents/configs";

/**
 * An empty session name is turned down here, while the name of a configuration is checked by
 * `configurations.create`.
 */
const NewSession = z.object({ name: z.string().min(1), config_id: z.string() });
const NewConfiguration = z.object({ name: z.string(), manifest_yaml: z.string() });

/** The smallest comes first. */
const SIZES = [
  { slug: "s-1", vcpus: 1, memory_mb: 2048, price_per_hour_usd: 0.01, price_per_month_usd: 7 },
  { slug: "s-2", vcpus: 2, memory_mb: 4096, price_per_hour_usd: 0.02, price_per_month_usd: 14 },
  { slug: "s-4", vcpus: 4, memory_mb: 8192, price_per_hour_usd: 0.04 },
];

export function agentRoutes(
  accounts: Accounts,
  configurations: Configurations,
  sessions: Sessions,
): Route[] {
  // Resolves the team before `answer` runs, so a caller without access is refused before any body
  // is read or anything is changed.
  const forTeam = (
    method: Route["method"],
    path: string,
    answer: (team: Team, request: ApiRequest) => unknown,
  ) => jsonRoute(method, path, (request) => answer(accounts.teamOf(request.headers), request));

  /** What changes a session answers without a body. */
  const forSession = (
    method: Route["method"],
    path: string,
    change: (session: Session) => Promise<void>,
  ): Route => ({
    method,
    path: `${SESSIONS}/:id${path}`,
    // The 204 is sent only once the change is through. A pause, for example, is answered after the
    // sandbox has been paused.
    async handle({ headers, params }) {
      await change(findSession(accounts.teamOf(headers), params.id));
      return { status: 204 };
    },
  });

  // Throws the same 404 for an unknown id and for a session of another team.
  function findSession(team: Team, id = ""): Session {
    const session = sessions.find(id);
    if (session?.team === team) return session;
    throw refuse(404, "There is no such session.", "not_found");
  }

  const listSessions = (list: Session[], query: URLSearchParams) => {
    // Compared with the described status, so the filter has to be "SESSION_STATUS_READY" and not
    // "READY". It applies before paging, so page tokens count only the items that match.
    const status = query.get("status");
    const records = list.map(describeSession);
    return pageOf(
      "sessions",
      records.filter((item) => !status || item.status === status),
      query,
    );
  };

  return [
    forTeam("GET", SESSIONS, (team, { query }) => listSessions(sessions.listOf(team), query)),
    forTeam("GET", `${SESSIONS}/sandbox/sizes`, () => ({ sizes: SIZES })),
    forTeam("GET", `${SESSIONS}/:id`, (team, { params }) => ({
      session: describeSession(findSession(team, params.id)),
    })),
    forTeam("POST", SESSIONS, async (team, request) => {
      const { name, config_id } = await readBody(request, NewSession);
      // Looked up before `create`, so an unknown configuration is refused without a sandbox being
      // opened.
      const configuration = configurations.find(team, config_id);
      // The answer says PROVISIONING, since `create` doesn't wait for READY. Callers have to ask
      // again.
      return { session: describeSession(await sessions.create(team, configuration, name)) };
    }),
    forSession("POST", "/pause", sessions.pause),
    forSession("POST", "/resume", sessions.resume),
    forSession("DELETE", "", sessions.destroy),

    forTeam("GET", CONFIGURATIONS, (team, { query }) =>
      pageOf("configs", configurations.listOf(team).map(describeConfiguration), query),
    ),
    forTeam("POST", CONFIGURATIONS, async (team, request) => {
      const { name, manifest_yaml } = await readBody(request, NewConfiguration);
      // Answers with the manifest as it was parsed, not with the YAML text that was sent.
      return { config: describeWhole(configurations.create(team, name, manifest_yaml)) };
    }),
    forTeam("GET", `${CONFIGURATIONS}/:id`, (team, { params }) => ({
      config: describeWhole(configurations.find(team, params.id ?? "")),
    })),
    forTeam("GET", `${CONFIGURATIONS}/:id/sessions`, (team, { params, query }) =>
      listSessions(
        sessions.listOf(team).filter(({ configuration }) => configuration.id === params.id),
        query,
      ),
    ),
    {
      method: "DELETE",
      path: `${CONFIGURATIONS}/:id`,
      handle({ headers, params }) {
        // `configurations.delete` takes just an id and checks no owner, so `find` has to come
        // first. It throws 404 for a configuration of another team.
        const { id } = configurations.find(accounts.teamOf(headers), params.id ?? "");
        configurations.delete(id);
        return { status: 204 };
      },
    },
    jsonRoute("GET", "/v2/account", ({ headers }) => {
      // Uses `accountOf` because reading the account is a permission apart from working on agents:
      // a token can have either without the other.
      const { uuid, name, email } = accounts.accountOf(headers);
      return { account: { email, team: { uuid, name } } };
    }),
  ];
}

/**
 * Until the first connection is forwarded, `last_event_at` is 1970-01-01T00:00:00.000Z, because
 * `lastUsedAt` starts at zero.
 */
const describeSession = (session: Session) => ({
  session_id: session.id,
  status: `SESSION_STATUS_${session.status}`,
  name: session.name,
  config_id: session.configuration.id,
  created_at: session.createdAt.toISOString(),
  last_event_at: session.lastUsedAt.toISOString(),
});

/**
 * `updated_at` is the time of creation, as no route here changes a configuration.
 */
const describeConfiguration = ({ id, name, team, createdAt }: Configuration) => ({
  id,
  name,
  created_by: team.email,
  updated_at: createdAt.toISOString(),
});

/**
 * Lists leave the manifest out. Only creating or fetching a single configuration shows it.
 */
const describeWhole = (configuration: Configuration) => ({
  ...describeConfiguration(configuration),
  manifest: configuration.manifest,
});

/** The token of a page is the number of items before it. */
function pageOf<Item>(name: string, items: Item[], query: URLSearchParams) {
  // With 45 items and no parameters this gives items 0 to 19 and the token "20". The token "40"
  // gives the last five, and as 60 is not below 45 the next token is empty, which ends the paging.
  const start = Number(query.get("page_token") ?? 0);
  const end = start + Number(query.get("page_size") ?? 20);
  return {
    [name]: items.slice(start, end),
    next_page_token: end < items.length ? String(end) : "",
  };
}
