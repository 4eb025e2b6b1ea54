/*
 * Serves the routes by which a client lists, changes, deletes and looks into conversations. Routes
 * for one conversation look its id up in the current organisation's memory, apart from one fixed
 * id whose events are answered right here. What memory can't answer goes on to the runtime, with
 * path and body rewritten where the two sides differ. On the way, file paths are held to the
 * project directory, and names of saved MCP servers and secrets are swapped for their contents.
 */
import { posix } from "node:path";
import { z } from "zod";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { pageFrom } from "../../server-kit/src/http/page-from.ts";
import { readBody } from "../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../server-kit/src/http/route.ts";
import { mergePatch } from "../../server-kit/src/json/merge-patch.ts";
import { replaceSecrets } from "../../server-kit/src/secrets/sealed-secrets.ts";
import type { SecretBox } from "../../server-kit/src/secrets/secret-box.ts";
import type { CloudConversation } from "./cloud-conversation.ts";
import type { ConversationRecords } from "./conversation-records.ts";
import { currentOrganization, currentSettings } from "./organization-memory.ts";
import { paginationConversation, searchPaginationEvents } from "./pagination-conversation.ts";
import { refuse, type Runtime } from "./runtime.ts";

const BASE = "/api/v1/app-conversations";
const PROJECT = "/workspace/project";

/** Tags that only the cloud itself sets. */
const OWN_TAGS = ["acpserver", "archiveworkspacepath", "agentprofileid", "agentprofilerevision"];

/**
 * An absent field stays as it is, while null is a value of its own: it clears a repository field,
 * or removes the tag that carries it.
 */
const Change = z.object({
  title: z.string().optional(),
  public: z.boolean().optional(),
  tags: z.record(z.string(), z.string().nullable()).optional(),
  selected_repository: z.string().nullable().optional(),
  selected_branch: z.string().nullable().optional(),
  git_provider: z.string().nullable().optional(),
  git_provider_id: z.number().nullable().optional(),
});

const names = z.array(z.string()).default([]);
const AddedServers = z.object({
  mcp_servers: z.record(z.string(), z.unknown()).default({}),
  mcp_server_names: names,
});
const AddedSecrets = z.object({
  secrets: z.record(z.string(), z.unknown()).default({}),
  secret_names: names,
});

export function conversationRoutes(
  records: ConversationRecords,
  runtime: Runtime,
  secretBox: SecretBox,
): Route[] {
  async function changeConversation(request: ApiRequest) {
    const { title, tags, ...change } = await readBody(request, Change);
    const conversation = wantedConversation(request);
    // The check goes by key, so removing one of these tags with null is refused as well. It comes
    // before any change, so a request that mixes allowed and refused tags changes nothing.
    const refused = Object.keys(tags ?? {}).filter((tag) => OWN_TAGS.includes(tag));
    if (refused.length > 0) throw new ApiError(422, `Only the cloud sets ${refused.join(", ")}.`);
    if (title !== undefined) {
      // The runtime hears of the new title before memory changes. The deadline is dropped only
      // after that call, and tags and other fields follow later still.
      await runtime.conversations.updateConversation(conversation.id, { title }).catch(refuse);
      conversation.titleDeadline = null;
    }
    conversation.tags = mergePatch(conversation.tags, tags ?? {});
    // Only fields that the client sent are in change, as zod leaves out absent optional keys and
    // strips unknown ones. Title and tags were taken out above, because they need more than a
    // plain assignment.
    Object.assign(conversation, change);
    const [record] = await records.describe(currentOrganization(), [conversation.id]);
    return record;
  }

  async function deleteConversation(request: ApiRequest) {
    const { id } = wantedConversation(request);
    const answer = await runtime.pass(request, {
      method: "DELETE",
      path: `/api/conversations/${id}`,
    });
    // Gone already is as good.
    if ((answer.status ?? 200) >= 400 && answer.status !== 404) return answer;
    // Memory forgets the conversation only once the runtime has let go of it. After any other
    // failure the entry stays, so the client can ask again.
    currentOrganization().conversations.delete(id);
    return { json: { success: true } };
  }

  /** Lets the runtime answer a route of one conversation. */
  const pass = (
    method: "GET" | "POST",
    path: string,
    toRuntime: (request: ApiRequest, conversation: CloudConversation) => Promise<string> | string,
    toBody?: (request: ApiRequest) => Promise<unknown>,
  ): Route => ({
    method,
    path,
    // The lookup comes first, so an unknown id ends in a 404 before the body is read or the
    // runtime is asked. Without toBody the body stays undefined.
    async handle(request) {
      const conversation = wantedConversation(request);
      const body = await toBody?.(request);
      return runtime.pass(request, { method, path: await toRuntime(request, conversation), body });
    },
  });
  // For actions that have the same name on both sides. The JSON body goes on as it came, unless
  // toBody builds another one, as it does for mcp and secrets.
  const sameRoute = (action: string, toBody = (request: ApiRequest) => request.json()) =>
    pass(
      "POST",
      `${BASE}/:id/${action}`,
      (_, { id }) => `/api/conversations/${id}/${action}`,
      toBody,
    );

  return [
    jsonRoute("GET", `${BASE}/search`, async ({ query }) =>
      pageFrom(await records.list(currentOrganization()), query, 20),
    ),
    jsonRoute("GET", BASE, ({ query }) =>
      records.describe(currentOrganization(), query.getAll("ids")),
    ),
    jsonRoute("PATCH", `${BASE}/:id`, changeConversation),
    { method: "DELETE", path: `${BASE}/:id`, handle: deleteConversation },

    pass("GET", `${BASE}/:id/download`, (_, { id }) => `/api/conversations/${id}/trajectory`),
    pass("GET", `${BASE}/:id/file`, ({ query }, { id }) => {
      // The path is made relative and each name is encoded on its own, so the slashes between them
      // survive: /workspace/project/a b/c.txt becomes a%20b/c.txt.
      const names = posix.relative(PROJECT, insideProject(query.get("file_path"))).split("/");
      return `/api/conversations/${id}/workspace/${names.map(encodeURIComponent).join("/")}`;
    }),
    jsonRoute("GET", `${BASE}/:id/files`, async (request) => {
      wantedConversation(request);
      const { stdout } = await runtime.bash
        .executeCommand({
          command: "find . -name .git -prune -o -type f -print | sort",
          cwd: insideProject(request.query.get("path")),
          timeout: 30,
        })
        .catch(refuse);
      // Output ends with a line break, which leaves an empty last piece after the split; the
      // filter drops it. Names keep the ./ that find puts before them.
      return stdout.split("\n").filter(Boolean);
    }),
    ...["git/changes", "git/diff"].map((action) =>
      pass("GET", `${BASE}/:id/${action}`, ({ query }) => {
        // A missing path stands for the whole project. The runtime gets the absolute form, encoded
        // because it travels as a query value.
        const path = insideProject(query.get("path"));
        return `/api/${action}?path=${encodeURIComponent(path)}`;
      }),
    ),
    {
      method: "GET",
      path: "/api/v1/conversation/:id/events/search",
      handle(request) {
        const { params, query } = request;
        // Compared before the lookup, so this id needs no entry in the organisation's memory.
        if (params.id === paginationConversation.id) return { json: searchPaginationEvents(query) };
        const { id } = wantedConversation(request);
        return runtime.pass(request, { path: `/api/conversations/${id}/events/search?${query}` });
      },
    },
    {
      method: "GET",
      path: `${BASE}/:id/skills`,
      handle(request) {
        // Called only for its 404: the request to the runtime names the project directory, not the
        // conversation.
        wantedConversation(request);
        const body = { load_user: true, load_project: true, project_dir: PROJECT };
        return runtime.pass(request, { method: "POST", path: "/api/skills", body });
      },
    },
    sameRoute("switch_acp_model"),
    sameRoute("switch_acp_effort"),
    sameRoute("mcp", async (request) => {
      const { mcp_servers, mcp_server_names } = await readBody(request, AddedServers);
      const saved = currentSettings.read().agent_settings.mcp_config;
      // Saved servers are kept with sealed secrets, which are opened here for the runtime. A name
      // that isn't saved ends the request with a 404 before anything is sent.
      const chosen = mcp_server_names.map((name) => [
        name,
        replaceSecrets(required(saved[name], name), (text) => secretBox.open(text)),
      ]);
      // Saved entries are spread last, so they win over a server of the same name that the client
      // sent in full.
      return { mcp_servers: { ...mcp_servers, ...Object.fromEntries(chosen) } };
    }),
    sameRoute("secrets", async (request) => {
      const { secrets, secret_names } = await readBody(request, AddedSecrets);
      const saved = new Map(currentOrganization().secrets.map(({ name, value }) => [name, value]));
      const chosen = secret_names.map((name) => [
        name,
        { kind: "StaticSecret", value: required(saved.get(name), name) },
      ]);
      return { secrets: { ...secrets, ...Object.fromEntries(chosen) } };
    }),
  ];
}

function wantedConversation({ params }: ApiRequest): CloudConversation {
  const conversation = currentOrganization().conversations.get(params.id ?? "");
  if (!conversation) throw new ApiError(404, "Conversation not found");
  return conversation;
}

/** The sandbox holds more than the project, which is nobody's business here. */
function insideProject(path: string | null): string {
  // Resolving first takes the dots out, so the check sees where a path really leads: ../x becomes
  // /workspace/x and is refused. The slash in the prefix matters too, as /workspace/project-old
  // would otherwise pass for a part of the project.
  const absolute = posix.resolve(PROJECT, path ?? "");
  if (absolute === PROJECT || absolute.startsWith(`${PROJECT}/`)) return absolute;
  throw new ApiError(404, "Not found");
}

/**
 * Only undefined counts as missing, so an empty text or null is returned as it is.
 */
function required<Value>(value: Value | undefined, name: string): Value {
  if (value === undefined) throw new ApiError(404, `There is no "${name}".`);
  return value;
}
