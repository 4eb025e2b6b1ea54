import type { IncomingHttpHeaders } from "node:http";
import type { Readable } from "node:stream";

export type ApiRequest = {
  method: string;
  path: string;
  /** The `:name` segments of the route's path, percent-decoded. */
  params: Record<string, string>;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  /** The parsed JSON body; null when there is none. Refuses other bodies with 400. */
  json(): Promise<unknown>;
  /** The unread body, for uploads. */
  body: Readable;
  /** Fires when the client has gone. */
  signal: AbortSignal;
};

export type ApiAnswer =
  | { status?: number; headers?: Record<string, string>; json: unknown }
  | {
      status?: number;
      headers: Record<string, string>;
      body: string | Uint8Array | Readable;
    }
  | { status: 204; headers?: Record<string, string> };

export type Route = {
  method: "GET" | "POST" | "PUT" | "PATCH" | "DELETE";
  /** Such as "/api/conversations/:id"; a last segment ":name*" takes the rest of the path. */
  path: string;
  /**
   * Who may call it besides the holder of the session key: "anyone", or the holder of the cookie of
   * a workspace session.
   */
  openTo?: "anyone" | "workspace-session";
  handle(request: ApiRequest): Promise<ApiAnswer> | ApiAnswer;
};

/** A refusal that the caller gets to see: `detail` is a sentence that a user can act on. */
export class ApiError extends Error {
  readonly status: number;
  readonly answer: unknown;

  constructor(status: number, detail: string, answer: unknown = { detail }) {
    super(detail);
    this.name = "ApiError";
    this.status = status;
    this.answer = answer;
  }
}
