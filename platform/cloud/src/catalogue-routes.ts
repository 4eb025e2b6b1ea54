/*
 * Answers searches for models, providers and skills, and tells what the server offers. Each
 * request asks the runtime anew, and a failed call is handed to `refuse`. Model and provider
 * searches both start from `readModels`, which joins the cloud's own models to those of the
 * runtime, and end in `search`. Results come as a single page, so `next_page_id` is null.
 */
import type { Page } from "@velquin/agent-server-client";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import type { Route } from "../../server-kit/src/http/route.ts";
import type { CloudState } from "./cloud-state.ts";
import { refuse, type Runtime } from "./runtime.ts";

/** The one that a new user works with, at the cloud's expense. */
const DEFAULT_MODEL = "deepseek-v4-flash";

/** The product's own models, which only a cloud can reach. */
const OWN_MODELS = {
  "claude-sonnet-4-20250514": { verified: false },
  "claude-sonnet-4-5-20250929": { verified: true },
  "claude-haiku-4-5-20251001": { verified: false },
  "claude-opus-4-5-20251101": { verified: true },
  [DEFAULT_MODEL]: { verified: true },
  "glm-5.2": { verified: true },
};

/** These and what the runtime offers, as the cloud lets it be searched. */
export function catalogueRoutes(state: CloudState, runtime: Runtime): Route[] {
  async function readModels() {
    const [ids, verified] = await Promise.all([
      runtime.models.getModels(),
      runtime.models.getVerifiedModels(),
    ]).catch(refuse);
    const own = Object.entries(OWN_MODELS).map(([name, model]) => ({
      provider: "velquin",
      name,
      ...model,
      free: name === DEFAULT_MODEL,
      default: name === DEFAULT_MODEL,
    }));
    const others = ids.map((id) => {
      // Ids have the form provider/name and are split at the first slash, so a name may hold more
      // of them: `a/b/c` gives provider `a` and name `b/c`.
      const provider = id.slice(0, id.indexOf("/"));
      const name = id.slice(provider.length + 1);
      // The runtime lists verified names by provider, without the prefix. A provider missing from
      // that list has no verified models.
      const isVerified = verified[provider]?.includes(name) ?? false;
      return { provider, name, verified: isVerified, free: false, default: false };
    });
    // Own models come first. The provider search keeps this order, since a `Set` remembers
    // insertion order, so `velquin` leads there too.
    return [...own, ...others];
  }

  return [
    jsonRoute("GET", "/api/v1/config/models/search", async ({ query }) => {
      const provider = query.get("provider__eq");
      const models = await readModels();
      // The provider must match exactly, unlike the text query in `search`, which ignores case and
      // finds parts of names.
      return search(
        models.filter((model) => !provider || model.provider === provider),
        query,
      );
    }),
    jsonRoute("GET", "/api/v1/config/providers/search", async ({ query }) => {
      const models = await readModels();
      // A provider counts as verified as soon as one of its models is.
      const providers = [...new Set(models.map((model) => model.provider))].map((name) => ({
        name,
        verified: models.some((model) => model.provider === name && model.verified),
      }));
      return search(providers, query);
    }),
    jsonRoute("GET", "/api/v1/skills/search", async () => {
      const wanted = { load_public: true, load_user: true, load_project: false, load_org: false };
      const { skills } = await runtime.skills.getSkills(wanted).catch(refuse);
      return { items: skills, next_page_id: null };
    }),
    jsonRoute("GET", "/server_info", async () => {
      const info = await runtime.server.getServerInfo().catch(refuse);
      // Capabilities in the state replace the runtime's list as a whole, and even an empty list
      // does so, because `??` falls back only on null or undefined.
      return { ...info, capabilities: state.capabilities ?? info.capabilities };
    }),
  ];
}

function search<Item extends { name: string; verified: boolean }>(
  items: Item[],
  query: URLSearchParams,
): Page<Item> {
  const text = query.get("query")?.toLowerCase() ?? "";
  const verified = query.get("verified__eq");
  // Without `verified__eq` both kinds stay. The value `true` keeps the verified items, and another
  // value such as `false` keeps the unverified ones.
  const found = items
    .filter((item) => item.name.toLowerCase().includes(text))
    .filter((item) => !verified || item.verified === (verified === "true"));
  return { items: found, next_page_id: null };
}
