/*
 * Takes route lists of the agent server, binds them to the settings of the current organisation
 * and fits them to the cloud by replacing paths and reshaping JSON answers. The LLM profile routes
 * serve twice, in one shape for a user and in another for an organisation. Routes under an
 * organisation's path also pass a check of the member's permissions or role before they change
 * anything. The settings are looked up anew for each request, so the handlers must run within an
 * organisation's memory.
 */
import { z } from "zod";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { readBody } from "../../server-kit/src/http/read-body.ts";
import { ApiError, type Route } from "../../server-kit/src/http/route.ts";
import { removeItem } from "../../server-kit/src/json/items.ts";
import { concealSecrets } from "../../server-kit/src/secrets/sealed-secrets.ts";
import type { SecretBox } from "../../server-kit/src/secrets/secret-box.ts";
import { agentProfileRoutes } from "../../agent-server/src/settings/agent-profile-routes.ts";
import { llmProfileRoutes } from "../../agent-server/src/settings/llm-profile-routes.ts";
import { metaProfileRoutes } from "../../agent-server/src/settings/meta-profile-routes.ts";
import { providerConnectionRoutes } from "../../agent-server/src/settings/provider-connection-routes.ts";
import type { CloudState } from "./cloud-state.ts";
import { currentOrganization, currentSettings } from "./organization-memory.ts";

const ORGANIZATION = "/api/organizations/:org";

/** The agent server's profiles and connections, under the cloud's paths and in its answers. */
export function profileRoutes(state: CloudState, secrets: SecretBox): Route[] {
  // A function, so that the model settings are read when an answer is shaped, after the handler
  // has applied a profile.
  const currentLlm = () => concealSecrets(currentSettings.read().agent_settings.llm, null, secrets);
  const llmProfiles = llmProfileRoutes(currentSettings, secrets, {
    keepsSecrets: true,
  }).filter(
    // A cloud tries no model out.
    ({ path }) => !path.endsWith("/validate"),
  );
  // A profile's config goes out as llm. Where llm_applied is present, llm holds the settings now
  // in force, as the later spread wins.
  const ofOrganization = changeAnswers(llmProfiles, ({ config, llm_applied, ...answer }) => ({
    ...answer,
    ...(config !== undefined && { llm: config }),
    ...(llm_applied !== undefined && { llm: currentLlm() }),
  }));
  // Here config keeps its name, and llm_applied gives way to the name of the model now in use.
  const ofUser = changeAnswers(llmProfiles, ({ llm_applied, ...answer }) => ({
    ...answer,
    ...(llm_applied !== undefined && { model: currentLlm().model }),
  }));
  const connections = changeAnswers(providerConnectionRoutes(currentSettings, secrets), (answer) =>
    Array.isArray(answer) ? { connections: answer } : answer,
  );

  return [
    ...move(ofUser, "/api/profiles", "/api/v1/settings/profiles"),
    ...agentProfileRoutes(currentSettings, secrets, false),
    ...[
      ...move(ofOrganization, "/api/profiles", `${ORGANIZATION}/profiles`),
      ...move(
        metaProfileRoutes(currentSettings),
        "/api/meta-profiles",
        `${ORGANIZATION}/meta-profiles`,
      ),
      ...move(connections, "/api/llm/provider-connections", `${ORGANIZATION}/provider-connections`),
      ...connectionChanges(secrets),
    ].map((route) => forEditors(route, state)),
  ];
}

/**
 * Replaces the first occurrence of the old prefix; a route without it keeps its path.
 */
function move(routes: Route[], from: string, to: string): Route[] {
  return routes.map((route) => ({ ...route, path: route.path.replace(from, to) }));
}

function changeAnswers(
  routes: Route[],
  change: (answer: Record<string, unknown>) => Record<string, unknown>,
): Route[] {
  return routes.map((route) => ({
    ...route,
    async handle(request) {
      const answer = await route.handle(request);
      // Answers without a json field pass unchanged. Object() turns a null into an empty object,
      // so that the change can take it apart, and leaves an array an array.
      return "json" in answer ? { ...answer, json: change(Object(answer.json)) } : answer;
    },
  }));
}

/** Whoever belongs to an organisation may read its settings; only some may change them. */
function forEditors(route: Route, state: CloudState): Route {
  if (route.method === "GET") return route;
  return {
    ...route,
    handle(request) {
      const { role, permissions } = state.me[currentOrganization().id] ?? {};
      // A list of permissions decides alone where there is one: an empty list gives false and
      // refuses. Only without a list does the role count.
      if (permissions?.includes("edit_org_settings") ?? role !== "member") {
        return route.handle(request);
      }
      throw new ApiError(403, "You may not change the settings of this organization.");
    },
  };
}

/**
 * A field left out keeps its stored value. Names that are blank after trimming are refused, while
 * null may clear base_url.
 */
const ConnectionChange = z.object({
  display_name: z.string().trim().min(1).optional(),
  provider: z.string().trim().min(1).optional(),
  base_url: z.string().trim().nullable().optional(),
  api_key: z.string().trim().optional(),
});

function connectionChanges(secrets: SecretBox): Route[] {
  const path = `${ORGANIZATION}/provider-connections/:id`;
  return [
    jsonRoute("PATCH", path, async (request) => {
      const { api_key, ...change } = await readBody(request, ConnectionChange);
      return currentSettings.update(({ provider_connections }) => {
        const connection = provider_connections.find(({ id }) => id === request.params.id);
        // Thrown inside the update, this drops the draft, so the stored settings stay as they
        // were.
        if (!connection) throw new ApiError(404, "Not found");
        // A missing or blank api_key adds nothing here, and the sealed one stays in place.
        Object.assign(connection, change, api_key && { api_key: secrets.seal(api_key) });
        const { api_key: _, ...shown } = connection;
        return { ...shown, api_key_set: true };
      });
    }),
    jsonRoute("DELETE", path, ({ params }) => {
      const wasThere = currentSettings.update(({ provider_connections }) =>
        removeItem(provider_connections, "id", params.id ?? ""),
      );
      if (!wasThere) throw new ApiError(404, "Not found");
      return { success: true };
    }),
  ];
}
