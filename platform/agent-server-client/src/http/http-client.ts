import { HttpError } from "./http-error.ts";

export type ClientOptions = {
  /** The server's address without a trailing "/"; a path in it stays in front of every route. */
  host: string;
  /** The session key. */
  apiKey?: string;
  /** Milliseconds for each request, its answer included. */
  timeout?: number;
  /** Where the caller works. Part of the options that all clients share; no route needs them. */
  workingDir?: string;
  conversationId?: string;
};

type QueryValue = string | number | boolean | string[] | null | undefined;

export type RequestOptions = {
  /** A list becomes a repeated parameter; what is null or undefined is left out. */
  params?: Record<string, QueryValue>;
  headers?: Record<string, string>;
  /** Absent: parsed JSON, text for other media types, undefined for an empty body. */
  responseType?: "text" | "blob" | "arrayBuffer";
  signal?: AbortSignal;
  credentials?: RequestCredentials;
  /** Milliseconds that this request needs when the client was built without a limit. */
  timeout?: number;
};

export type HttpRequest = RequestOptions & {
  method?: string;
  /** Begins with "/". */
  path: string;
  /** Sent as JSON; a form goes as it is. */
  body?: unknown;
};

const DEFAULT_TIMEOUT_MS = 60_000;

/** More than any answer has that is read into memory: one without end would take all of it. */
const MAX_ANSWER_BYTES = 100_000_000;

/** Of records, lists and their members: each takes up to a hundred times the memory of its text. */
const MAX_ANSWER_VALUES = 2_000_000;

/** Sends single requests to one server. `Answer` is what the caller trusts that server to send. */
export class HttpClient {
  readonly host: string;
  readonly #apiKey: string | undefined;
  readonly #timeout: number | undefined;
  readonly #closing = new AbortController();

  constructor({ host, apiKey, timeout }: ClientOptions) {
    this.host = host;
    this.#apiKey = apiKey;
    this.#timeout = timeout;
  }

  get<Answer = unknown>(path: string, options?: RequestOptions): Promise<Answer> {
    return this.request({ ...options, path });
  }

  post<Answer = unknown>(path: string, body?: unknown, options?: RequestOptions): Promise<Answer> {
    return this.request({ ...options, method: "POST", path, body });
  }

  put<Answer = unknown>(path: string, body: unknown): Promise<Answer> {
    return this.request({ method: "PUT", path, body });
  }

  patch<Answer = unknown>(path: string, body: unknown): Promise<Answer> {
    return this.request({ method: "PATCH", path, body });
  }

  delete<Answer = unknown>(path: string, options?: RequestOptions): Promise<Answer> {
    return this.request({ ...options, method: "DELETE", path });
  }

  async request<Answer = unknown>(request: HttpRequest): Promise<Answer> {
    // Without the slash, "@example.com" as a path would send the key to another host.
    if (!request.path.startsWith("/")) {
      throw new TypeError(`"${request.path}" must begin with "/".`);
    }

    const headers = new Headers(request.headers);
    if (this.#apiKey) headers.set("X-Session-API-Key", this.#apiKey);
    let body: BodyInit | undefined;
    if (request.body instanceof FormData || request.body instanceof URLSearchParams) {
      body = request.body;
    } else if (request.body !== undefined) {
      if (!headers.has("Content-Type")) headers.set("Content-Type", "application/json");
      body = JSON.stringify(request.body);
    }

    const timeout = this.#timeout ?? request.timeout ?? DEFAULT_TIMEOUT_MS;
    const timeLimit = new AbortController();
    const timer = setTimeout(() => timeLimit.abort(), timeout);
    const signals = [timeLimit.signal, this.#closing.signal];
    const signal = AbortSignal.any(request.signal ? [...signals, request.signal] : signals);
    try {
      const answer = await fetch(this.host + withQuery(request.path, request.params), {
        method: request.method ?? "GET",
        headers,
        body,
        signal,
        credentials: request.credentials,
        // The key and what else is sent are for this server only.
        redirect: "error",
      });
      // The platform may keep a blob on disk.
      const isFile = answer.ok && request.responseType === "blob";
      const response = isFile ? answer : limitAnswer(answer, this.host);
      if (!response.ok) throw new HttpError(response.status, await readRefusal(response));
      return (await readAnswer(response, request.responseType)) as Answer;
    } catch (error) {
      // Platforms differ in what an aborted request fails with.
      if (timeLimit.signal.aborted) {
        throw new DOMException(`Request timeout after ${timeout} ms`, "TimeoutError");
      }
      if (signal.aborted) throw new DOMException("The request was cancelled.", "AbortError");
      throw error;
    } finally {
      clearTimeout(timer);
    }
  }

  /** Aborts what still runs. */
  close(): void {
    this.#closing.abort();
  }
}

function withQuery(path: string, params: RequestOptions["params"] = {}): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(params)) {
    for (const item of [value ?? []].flat()) query.append(name, String(item));
  }
  return query.size > 0 ? `${path}?${query}` : path;
}

/** The same answer, which fails as soon as it is too long. */
function limitAnswer(answer: Response, host: string): Response {
  // Browsers give "No Content" an empty body, but let nobody else make such an answer.
  if (!answer.body || answer.status === 204) return answer;
  let size = 0;
  const counter = new TransformStream<Uint8Array, Uint8Array>({
    transform(chunk, controller) {
      size += chunk.byteLength;
      if (size > MAX_ANSWER_BYTES) {
        throw new Error(`The backend at ${host} sent more than 100 MB, which is too much to read.`);
      }
      controller.enqueue(chunk);
    },
  });
  return new Response(answer.body.pipeThrough(counter), answer);
}

async function readAnswer(response: Response, type: RequestOptions["responseType"]) {
  if (type) return response[type]();
  const text = await response.text();
  if (text === "") return undefined;
  return isJson(response) ? parseAnswer(text) : text;
}

/** A text of some megabytes can hold enough values to end the page that reads them. */
function parseAnswer(text: string): unknown {
  if (text.length > MAX_ANSWER_VALUES && countValues(text) > MAX_ANSWER_VALUES) {
    throw new Error("The backend's answer has too many parts.");
  }
  return JSON.parse(text);
}

function countValues(json: string): number {
  let count = 0;
  let isInText = false;
  for (let place = 0; place < json.length; place += 1) {
    const character = json.charAt(place);
    if (character === "\\") place += 1;
    else if (character === '"') isInText = !isInText;
    else if (!isInText && "[{,".includes(character)) count += 1;
  }
  return count;
}

async function readRefusal(response: Response): Promise<unknown> {
  const text = await response.text();
  if (text === "") return null;
  try {
    return parseAnswer(text);
  } catch {
    return text;
  }
}

function isJson(response: Response): boolean {
  return /[/+]json\b/i.test(response.headers.get("Content-Type") ?? "");
}
