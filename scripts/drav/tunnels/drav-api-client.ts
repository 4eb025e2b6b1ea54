import { requestFailureOf } from "../../stack/errors.ts";
import {
  buildDravUrl,
  DEFAULT_DRAV_API_BASE_URL,
  type DravQuery,
  encodeId,
  sessionPath,
  SESSIONS_PATH,
} from "./drav-address.ts";
import { DravApiError } from "../drav-api-error.ts";
import { readAnswer } from "../read-answer.ts";

/** The fields that this system reads; the page gets all that came. */
export type DravSession = {
  session_id: string;
  status?: string;
  name?: string;
  config_id?: string;
  created_at?: string;
  last_event_at?: string;
};

export type DravAgentConfigSummary = {
  id: string;
  name?: string;
  created_by?: string;
  updated_at?: string;
};

/** The manifest is there when the configuration was read alone. */
type DravAgentConfigRecord = DravAgentConfigSummary & { manifest?: unknown };

export type DravSandboxSize = {
  slug: string;
  vcpus: number;
  memory_mb: number;
  price_per_month_usd?: number;
};

export type DravAccount = { uuid?: string; name?: string; email?: string };

export type DravPageOptions = { pageSize?: number; pageToken?: string };
export type DravSessionListOptions = DravPageOptions & { status?: string };

type DravSessionPage = { sessions: DravSession[]; nextPageToken: string | null };
type DravAgentConfigPage = {
  configs: DravAgentConfigSummary[];
  nextPageToken: string | null;
};

type Options = {
  /** Asked anew for each request; it may wait for a renewal. */
  getToken: () => Promise<string | null> | string | null;
  baseUrl?: string;
  /** Names this installation. */
  deviceId?: string | null;
  fetch?: typeof globalThis.fetch;
};

type Request = {
  query?: DravQuery;
  body?: Record<string, string>;
  timeoutMs?: number;
  signal?: AbortSignal | undefined;
};

type Answer = Record<string, unknown> | null;

const CONFIGS_PATH = "/v2/agents/configs";
const TIMEOUT_MS = 15_000;
/** People read it. */
const MAX_MESSAGE_LENGTH = 1000;
/** The provider allocates the sandbox before it answers. */
const CREATE_SESSION_TIMEOUT_MS = 60_000;

export type DravApiClient = ReturnType<typeof createDravApiClient>;

/** The provider's REST API. Nothing is tried twice, and nothing kept between two calls. */
export function createDravApiClient({
  getToken,
  baseUrl = DEFAULT_DRAV_API_BASE_URL,
  deviceId,
  fetch = globalThis.fetch,
}: Options) {
  async function request(method: string, path: string, options: Request = {}): Promise<Answer> {
    const { query, body, timeoutMs = TIMEOUT_MS, signal } = options;
    const token = await getToken();
    if (!token) throw new DravApiError("Not signed in to DigitalOcean.", 401);

    const limit = AbortSignal.timeout(timeoutMs);
    const { answer, text } = await (async () => {
      const received = await fetch(buildDravUrl(baseUrl, path, query), {
        method,
        // The token is for this address alone.
        redirect: "manual",
        headers: {
          Authorization: `Bearer ${token}`,
          ...(deviceId && { "X-Device-UUID": deviceId }),
          ...(body && { "Content-Type": "application/json" }),
        },
        body: body ? JSON.stringify(body) : null,
        signal: signal ? AbortSignal.any([signal, limit]) : limit,
      });
      return { answer: received, text: await readAnswer(received) };
    })().catch((error: unknown) => {
      const reason = requestFailureOf(error);
      throw new DravApiError(`Could not reach DigitalOcean: ${reason}`, undefined, error);
    });
    if (!answer.ok) throw new DravApiError(readErrorMessage(answer, text), answer.status);
    return answer.status === 204 ? null : (JSON.parse(text) as Answer);
  }

  async function listSessions(
    path: string,
    { pageSize, pageToken, status }: DravSessionListOptions = {},
  ): Promise<DravSessionPage> {
    const query = { page_size: pageSize, page_token: pageToken, status };
    const answer = await request("GET", path, { query });
    return { sessions: listIn(answer, "sessions"), nextPageToken: nextPageTokenOf(answer) };
  }

  const configPath = (id: string) => `${CONFIGS_PATH}/${encodeId(id)}`;

  return {
    listSessions: (options?: DravSessionListOptions) => listSessions(SESSIONS_PATH, options),

    async getSession(id: string, signal?: AbortSignal): Promise<DravSession | null> {
      return recordIn(await request("GET", sessionPath(id), { signal }), "session");
    },

    async listAgentConfigs({
      pageSize,
      pageToken,
    }: DravPageOptions = {}): Promise<DravAgentConfigPage> {
      const query = { page_size: pageSize, page_token: pageToken };
      const answer = await request("GET", CONFIGS_PATH, { query });
      return { configs: listIn(answer, "configs"), nextPageToken: nextPageTokenOf(answer) };
    },

    async createAgentConfig(name: string, manifest: string): Promise<DravAgentConfigRecord | null> {
      const body = { name, manifest_yaml: manifest };
      return recordIn(await request("POST", CONFIGS_PATH, { body }), "config");
    },

    async getAgentConfig(id: string): Promise<DravAgentConfigRecord | null> {
      return recordIn(await request("GET", configPath(id)), "config");
    },

    /** Empty as well for a configuration that doesn't exist. */
    listConfigSessions: (id: string, options?: DravSessionListOptions) =>
      listSessions(`${configPath(id)}/sessions`, options),

    /** The smallest comes first. */
    async listSandboxSizes(): Promise<DravSandboxSize[]> {
      return listIn(await request("GET", `${SESSIONS_PATH}/sandbox/sizes`), "sizes");
    },

    /** The session that comes back is still on its way. */
    async createSessionFromConfig(configId: string, name: string): Promise<DravSession | null> {
      const body = { name, config_id: configId };
      const timeoutMs = CREATE_SESSION_TIMEOUT_MS;
      return recordIn(await request("POST", SESSIONS_PATH, { body, timeoutMs }), "session");
    },

    async pauseSession(id: string): Promise<void> {
      await request("POST", `${sessionPath(id)}/pause`);
    },

    async resumeSession(id: string, signal?: AbortSignal): Promise<void> {
      await request("POST", `${sessionPath(id)}/resume`, { signal });
    },

    /** With its sandbox, for good. */
    async destroySession(id: string): Promise<void> {
      await request("DELETE", sessionPath(id));
    },

    /** Its sessions go on; new ones are refused. */
    async deleteAgentConfig(id: string): Promise<void> {
      await request("DELETE", configPath(id));
    },

    /** Proves that the token's team may use managed agents. */
    async verifyAccess(): Promise<void> {
      await request("GET", SESSIONS_PATH, { query: { page_size: 1 } });
    },

    /** Refused for personal tokens that may not read the account. */
    async getAccount(): Promise<DravAccount | null> {
      type Account = { email?: string; team?: { uuid?: string; name?: string } | null };
      const account = recordIn<Account>(await request("GET", "/v2/account"), "account");
      return (
        account && { uuid: account.team?.uuid, name: account.team?.name, email: account.email }
      );
    },
  };
}

/** What a proxy on the way answers is no JSON of the provider's. */
function readErrorMessage({ status, statusText }: Response, text: string): string {
  try {
    const { message } = (JSON.parse(text) as { error: { message?: unknown } }).error;
    if (typeof message === "string" && message) return message.slice(0, MAX_MESSAGE_LENGTH);
  } catch {
    // The status line has to do.
  }
  return `${status} ${statusText}`.trim();
}

/** The members that the page takes for texts. */
const TEXTS =
  /^(id|session_id|config_id|slug|name|status|created_by|created_at|updated_at|last_event_at)$/;

/** A single number in place of a name would take the page's screens down: it is left out. */
function readRecord<Item>(value: unknown): Item | null {
  if (Object(value) !== value) return null;
  const members = Object.entries(value as object);
  const readable = members.filter(([name, one]) => !TEXTS.test(name) || typeof one === "string");
  return Object.fromEntries(readable) as Item;
}

const recordIn = <Item>(answer: Answer, name: string): Item | null => readRecord(answer?.[name]);

type Ids = { session_id?: string; id?: string; slug?: string };

/** Without those that nothing could be done with. */
function listIn<Item>(answer: Answer, name: string): Item[] {
  const list = answer?.[name];
  const records = Array.isArray(list) ? list.map(readRecord<Item & Ids>) : [];
  return records.filter((record) => record?.session_id ?? record?.id ?? record?.slug) as Item[];
}

const nextPageTokenOf = (answer: Answer): string | null =>
  (answer?.next_page_token as string | undefined) || null;
