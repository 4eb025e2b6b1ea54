import { HttpClient, type RequestOptions } from "../http/http-client.ts";
import { HttpError } from "../http/http-error.ts";

export type CloudProxy = { host: string; headers: Record<string, string> };

export type CloudClientOptions = {
  host: string;
  /** Empty when the browser's cookies sign in. */
  apiKey: string;
  /** The caller sends it as a header of the requests that it is meant for. */
  orgId: string | null;
  /** Milliseconds. */
  timeout: number;
  /** The agent server that forwards the requests; without one the cloud takes them itself. */
  proxy?: CloudProxy | null;
};

export type CloudRequest = {
  method: string;
  /** With its query. */
  path: string;
  body?: unknown;
  headers?: Record<string, string>;
  timeoutSeconds?: number;
  /** Another host than the cloud's own, such as the one that runs a conversation. */
  hostOverride?: string;
  /** "bearer", the default, sends the API key; any other word sends none. */
  authMode?: string;
  sessionApiKey?: string;
  responseType?: RequestOptions["responseType"];
};

/** Reaches a cloud through a server that may speak to it, since a page on another origin may not. */
export class CloudClient {
  readonly proxy: CloudProxy | null;
  readonly #options: CloudClientOptions;
  readonly #http: HttpClient;

  constructor(options: CloudClientOptions) {
    this.proxy = options.proxy ?? null;
    this.#options = options;
    this.#http = new HttpClient({ host: this.proxy?.host ?? options.host });
  }

  async request<Answer = unknown>(request: CloudRequest): Promise<Answer> {
    const { host, apiKey, timeout } = this.#options;
    const { authMode = "bearer", sessionApiKey } = request;
    const seconds = request.timeoutSeconds ?? timeout / 1000;
    const wrapped = {
      host: request.hostOverride ?? host,
      method: request.method,
      path: request.path,
      headers: {
        ...request.headers,
        ...(authMode === "bearer" && apiKey && { Authorization: `Bearer ${apiKey}` }),
        ...(sessionApiKey && { "X-Session-API-Key": sessionApiKey }),
      },
      body: request.body,
      timeout_seconds: seconds,
    };
    try {
      return await this.#http.post<Answer>("/api/cloud-proxy", wrapped, {
        headers: this.proxy?.headers,
        credentials: "include",
        responseType: request.responseType,
        timeout: seconds * 1000,
      });
    } catch (error) {
      throw withReason(error);
    }
  }

  /** Aborts what still runs. */
  close(): void {
    this.#http.close();
  }
}

/**
 * A cloud that is down arrives as the proxy's 502 or 504. The sentence in it, put where a network
 * failure has its own, lets callers tell it from a refusal.
 */
function withReason(error: unknown): unknown {
  if (!(error instanceof HttpError) || (error.status !== 502 && error.status !== 504)) return error;
  const { detail } = Object(error.response) as { detail?: unknown };
  return new HttpError(error.status, error.response, { cause: detail });
}
