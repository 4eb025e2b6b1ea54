import { z } from "zod";
import { isRecord } from "../../../server-kit/src/json/is-record.ts";

const Fields = z.record(z.string(), z.unknown());

/** What a test wants the answers to say. A null takes a field out of them. */
export const Overlay = z.object({
  server_info: Fields.nullish(),
  /** By feature key. */
  experimental: z.record(z.string(), z.boolean().nullable()).nullish(),
  /** By conversation id. */
  conversations: z.record(z.string(), Fields).nullish(),
  balance: Fields.nullish(),
  /** By number. */
  pull_requests: z.record(z.string(), Fields).nullish(),
});
export type Overlay = z.infer<typeof Overlay>;

const PULL_REQUEST = /^\/api\/git\/repositories\/([^/]+\/[^/]+)\/pull-requests\/(\d+)$/;

/** The answer that a test has set for something that this server would have to ask others for. */
export function answerByItself(path: string, overlay: Overlay): unknown {
  if (path === "/api/llm/balance") return overlay.balance ?? null;
  const [, repository, number = ""] = PULL_REQUEST.exec(path) ?? [];
  const pullRequest = overlay.pull_requests?.[number];
  if (!pullRequest) return null;
  const url = `https://github.com/${repository}/pull/${number}`;
  const usual = { title: "A change", url, state: "open", draft: false, checks: "none" };
  return layOver({ repository, number: Number(number), ...usual }, pullRequest);
}

/** The answer of a route, with what the test has set in place of what stands there. */
export function layOverAnswer(path: string, json: unknown, overlay: Overlay): unknown {
  if (path === "/server_info" && isRecord(json)) return layOver(json, overlay.server_info ?? {});
  if (path === "/api/settings/experimental" && Array.isArray(json)) {
    return layOverFeatures(json, overlay.experimental ?? {});
  }
  if (path.startsWith("/api/conversations")) return layOverConversations(json, overlay);
  return json;
}

function layOver(answer: Record<string, unknown>, fields: Record<string, unknown>) {
  const entries = Object.entries({ ...answer, ...fields });
  return Object.fromEntries(entries.filter(([name]) => fields[name] !== null));
}

function layOverFeatures(features: { key: string }[], switches: Record<string, boolean | null>) {
  const known = new Map<string, object>(features.map((feature) => [feature.key, feature]));
  for (const [key, enabled] of Object.entries(switches)) {
    if (enabled === null) known.delete(key);
    else known.set(key, { key, label: key, description: "", ...known.get(key), enabled });
  }
  return [...known.values()];
}

/** A conversation, a list of them, or a page. */
function layOverConversations(json: unknown, overlay: Overlay): unknown {
  if (Array.isArray(json)) return json.map((item) => layOverConversations(item, overlay));
  if (!isRecord(json)) return json;
  if (Array.isArray(json.items)) {
    return { ...json, items: layOverConversations(json.items, overlay) };
  }
  return layOver(json, overlay.conversations?.[String(json.id)] ?? {});
}
