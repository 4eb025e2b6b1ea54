/*
 * Lets clients change a conversation's secrets, MCP servers, model routes and external agent's
 * model or effort. The changing routes share one helper, which finds the conversation, checks the
 * body and answers with what the change returns, or with a plain success. Each handler refuses bad
 * input before it calls `conversation.change`, so a failed request changes nothing. Credentials
 * are sealed before they enter the record.
 */
import type { ModelRouter } from "@velquin/agent-server-client";
import { z } from "zod";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError, type Route } from "../../../server-kit/src/http/route.ts";
import { concealSecrets, sealSecrets } from "../../../server-kit/src/secrets/sealed-secrets.ts";
import { McpServerSetup } from "../mcp/mcp-server-setup.ts";
import { secretFields } from "../settings/secret-fields.ts";
import type { Conversation } from "./conversation.ts";
import type { ConversationContext } from "./conversation-context.ts";
import type { ConversationStore } from "./conversation-store.ts";
import { sealValues, Secrets } from "./conversation-secrets.ts";
import { currentRoute } from "./current-route.ts";
import { findConversation } from "./find-conversation.ts";
import { launch } from "./new-record.ts";

/**
 * The star stands for the name of the server, since the servers come as an object with their names
 * as keys.
 */
const MCP_SECRETS = secretFields.mcpServer.map((field) => `*.${field}`);

/**
 * The refinement only tests each server against the stricter form; the object goes on as the
 * client sent it, with fields that the form doesn't know.
 */
const McpServers = z.record(
  z.string(),
  z.looseObject({}).refine((server) => McpServerSetup.safeParse(server).success, {
    message: "An MCP server needs a command, or an address that begins with http.",
  }),
);

const NewRoute = z.object({
  route_name: z.string().trim().nullish(),
  profile_name: z.string().trim().nullish(),
});
/**
 * A body without a selection means a return to automatic choice.
 */
const Switch = z.object({
  selection: z
    .object({ mode: z.enum(["auto", "manual"]), manual_route_name: z.string().nullish() })
    .default({ mode: "auto" }),
});

/** What the user can change about a conversation while it goes on. */
export function configurationRoutes(
  store: ConversationStore,
  context: ConversationContext,
): Route[] {
  /** A route that changes the conversation and needs a body of this form. */
  const change = <Schema extends z.ZodType>(
    method: "POST" | "PATCH",
    path: string,
    schema: Schema,
    apply: (conversation: Conversation, body: z.output<Schema>) => ModelRouter | void,
  ): Route =>
    jsonRoute(method, `/api/conversations/:id/${path}`, async (request) => {
      const conversation = findConversation(store, request);
      const body = await readBody(request, schema);
      return apply(conversation, body) ?? { success: true };
    });

  return [
    change("POST", "secrets", z.looseObject({}).nullable(), (conversation, body) => {
      const added = Secrets.safeParse(body?.secrets ?? {});
      if (!added.success) throw new ApiError(400, z.prettifyError(added.error));
      if (Object.keys(added.data).length === 0) throw new ApiError(400, "Secret required");
      // New values come last: a secret of the same name is replaced, and the others stay.
      const secrets = { ...conversation.record.secrets, ...sealValues(added.data, context) };
      conversation.change({ secrets });
    }),

    change("POST", "mcp", z.looseObject({}).nullable(), (conversation, body) => {
      const servers = McpServers.safeParse(body?.mcp_servers ?? {});
      if (!servers.success) throw new ApiError(400, z.prettifyError(servers.error));
      const names = Object.keys(servers.data);
      if (names.length === 0) throw new ApiError(400, "MCP server required");
      const { secrets, settings } = context;
      const { info, mcpServers } = conversation.record;
      // Where the client sends back a placeholder, the credential is taken from what is stored.
      // The conversation's own servers are spread last, so they win over those of the same name in
      // the settings.
      const added = sealSecrets(servers.data, {
        fields: MCP_SECRETS,
        stored: { ...settings.mcpServers(names), ...mcpServers },
        secrets,
        // The path of the missing field begins with the server's name, as in the patterns above.
        onMissing([server]) {
          const reason = `The credential of the MCP server "${server}" is only a placeholder, and none is saved.`;
          throw new ApiError(400, `${reason} Enter it again.`);
        },
      });
      // The servers are kept twice: sealed in `mcpServers`, and with their secrets concealed in
      // `info`, which describes the conversation to clients.
      const mcp_config = { ...info.agent.mcp_config, ...concealSecrets(added, null, secrets) };
      conversation.change({
        mcpServers: { ...mcpServers, ...added },
        info: { agent: { ...info.agent, mcp_config } },
      });
    }),

    jsonRoute("GET", "/api/conversations/:id/model_router", (request) => {
      return findConversation(store, request).record.router;
    }),
    change(
      "POST",
      "model_router/routes",
      NewRoute,
      (conversation, { route_name, profile_name }) => {
        if (!profile_name) throw new ApiError(400, "Profile name required");
        const { router } = conversation.record;
        // `||` rather than `??`, because a route name of blanks is trimmed to an empty string and
        // should fall back to the profile's name as well.
        const name = route_name || profile_name;
        // Names must be unique, since a manual selection picks its route by name. Adding the
        // profile "small" twice without route names fails the second time.
        if (router.routes.some((route) => route.name === name)) {
          throw new ApiError(400, "Conversation cannot add this model router route");
        }
        const model = context.settings.modelName(profile_name);
        const routes = [...router.routes, { name, profile_name, model }];
        conversation.change({ router: { ...router, routes } });
        // Read again from the record, because `router` above still holds the routes from before
        // the change.
        return conversation.record.router;
      },
    ),
    change("PATCH", "model_router", Switch, (conversation, { selection }) => {
      const { info, request, ...record } = conversation.record;
      const router = { ...record.router, selection };
      const route = currentRoute(router);
      // In manual mode a missing route is an error, so the fallback below is reached only in
      // automatic mode.
      if (selection.mode === "manual" && !route) {
        throw new ApiError(400, `The conversation has no route "${selection.manual_route_name}".`);
      }
      // A route gives its model, or the name of its profile when the model is unknown. Without a
      // route, the original start request is launched anew to learn which model it would get.
      const llm = route
        ? { model: route.model ?? route.profile_name }
        : launch(request, context).agent.llm;
      conversation.change({
        router,
        info: { agent: { ...info.agent, llm } },
      });
      return conversation.record.router;
    }),

    change("POST", "switch_acp_model", z.object({ model: z.string() }), (conversation, body) => {
      const { available_models = [] } = conversation.record.info;
      // A model outside the list is stored all the same, but with an undefined name.
      const name = available_models.find(({ model_id }) => model_id === body.model)?.name;
      conversation.change({ info: { current_model_id: body.model, current_model_name: name } });
    }),
    change("POST", "switch_acp_effort", z.object({ effort: z.string() }), (conversation, body) => {
      conversation.change({ info: { current_effort: body.effort } });
    }),
  ];
}
