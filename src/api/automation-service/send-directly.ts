/*
 * Posts with `fetch` itself, so that the caller gets the status next to the answer. The kind of
 * backend decides on host and key header. The body is read up to a limit and parsed before a
 * failed status is thrown, so the `HttpError` carries what the backend said.
 */
import { HttpError } from "@velquin/agent-server-client";
import { normalizeHost, NoBackendAvailableError } from "#/api/agent-server-config.ts";
import { type ActiveBackend, isNoBackend } from "#/api/backend-registry/backend.ts";
import { readBytesUpTo } from "#/utils/data/read-bytes-up-to.ts";
import {
  AUTOMATION_BASE_PATH,
  type AutomationQuery,
  buildAutomationRequestHeaders,
  withQuery,
} from "./request-automation.ts";

/** It tells what has become of the request, and little else. */
const MAX_ANSWER_BYTES = 10_000_000;

type DirectRequest = { path: string; query?: AutomationQuery; type: string; body: BodyInit };

/**
 * Posts what the clients can't: bytes, and requests whose status tells something. It goes straight to
 * the backend's host, also to a cloud's.
 */
export async function sendDirectly(
  { backend, orgId }: ActiveBackend,
  { path, query, type, body }: DirectRequest,
): Promise<{ status: number; answer: unknown }> {
  if (isNoBackend(backend)) throw new NoBackendAvailableError();
  const key = backend.apiKey.trim();
  const isCloud = backend.kind === "cloud";
  const host = isCloud ? backend.host.replace(/\/+$/, "") : normalizeHost(backend.host);
  // A redirect fails instead of being followed. A blank key adds no header.
  const response = await fetch(withQuery(host + AUTOMATION_BASE_PATH + path, query), {
    method: "POST",
    headers: {
      ...(await buildAutomationRequestHeaders()),
      "Content-Type": type,
      ...(key && (isCloud ? { Authorization: `Bearer ${key}` } : { "X-Session-API-Key": key })),
      ...(isCloud && orgId && { "X-Org-Id": orgId }),
    },
    body,
    redirect: "error",
  });
  const bytes = await readBytesUpTo(MAX_ANSWER_BYTES, response);
  // This comes before the look at the status, so an oversized error answer is reported by its
  // size. An empty answer passes.
  if (!bytes) throw new Error(`The backend at ${host} sent more than can be read.`);
  const text = new TextDecoder().decode(bytes);
  if (!response.ok) throw new HttpError(response.status, parse(text));
  return { status: response.status, answer: parse(text) };
}

function parse(text: string): unknown {
  try {
    // Text that isn't JSON is returned as it is; an empty answer therefore becomes "".
    return JSON.parse(text);
  } catch {
    return text;
  }
}
