/*
 * Serves the projects over HTTP: the projects themselves, their conversations, their files and
 * their notes. Handlers check the input, find the project by the id in the path and leave the work
 * to the projects store or the teams, whose errors become the answer. Conversations are changed
 * here through their tags alone. All routes pass through one wrapper at the end, which refuses
 * them while projects are turned off.
 */
import { z } from "zod";
import { answerWithFile } from "../../../server-kit/src/http/answer-with-file.ts";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../../server-kit/src/http/route.ts";
import { saveUpload } from "../../../server-kit/src/http/save-upload.ts";
import { withoutTags } from "../conversations/board-tags.ts";
import type { Conversation } from "../conversations/conversation.ts";
import type { ConversationStore } from "../conversations/conversation-store.ts";
import type { SettingsForConversations } from "../settings/settings-store.ts";
import { describeMember } from "./describe-member.ts";
import { type Projects, toArtifact, toMemoryFile } from "./open-projects.ts";
import type { Teams } from "./open-teams.ts";

/**
 * Trimmed before it is measured, so a name of nothing but spaces is refused.
 */
const name = z.string().trim().min(1).max(256);
const description = z.string().trim().max(4096);

/**
 * The result is copied onto the stored project, so it matters that z.object drops keys it doesn't
 * name: of {"id": "x", "name": "A"} just the name is left. A field that isn't sent keeps its old
 * value.
 */
const Changes = z.object({ name: name.optional(), description: description.optional() });
/**
 * Without a coordinator the project is created alone, with no conversation.
 */
const NewProject = z.object({
  name,
  description: description.optional(),
  coordinator: z
    .object({
      working_dir: z.string().min(1),
      title: z.string().trim().default(""),
      confirmation_policy: z.discriminatedUnion("kind", [
        z.object({ kind: z.literal("NeverConfirm") }),
        z.object({ kind: z.literal("AlwaysConfirm") }),
        z.object({
          kind: z.literal("ConfirmRisky"),
          threshold: z.literal("HIGH").default("HIGH"),
          confirm_unknown: z.boolean().default(true),
        }),
      ]),
      security_analyzer: z.looseObject({ kind: z.string() }).optional(),
      max_iterations: z.number().int().positive(),
    })
    .optional(),
  worker_agent_profile_id: z.string().optional(),
});

type Options = {
  projects: Projects;
  teams: Teams;
  store: ConversationStore;
  settings: SettingsForConversations;
};

export function projectRoutes({ projects, teams, store, settings }: Options): Route[] {
  const find = ({ params }: ApiRequest) => projects.find(params.id ?? "");

  // Undefined for a conversation that is unknown, belongs to another project or is the
  // coordinator, which membersOf leaves out. So the coordinator can be neither settled nor let go
  // through these routes.
  function findMember(request: ApiRequest): Conversation | undefined {
    const wanted = store.find(request.params.conversation_id ?? "");
    return teams.membersOf(find(request)).find((member) => member === wanted);
  }

  /** The user's word on whether anything is left to do there. */
  function settle(step: "resolve" | "reopen", change: Record<string, string>): Route {
    return {
      method: "POST",
      path: `/api/projects/:id/conversations/:conversation_id/${step}`,
      handle(request) {
        const member = findMember(request);
        if (!member) throw new ApiError(404, "Conversation not in project");
        const { tags } = member.record.info;
        // Both tags go before the change is applied. Resolving {resolved: "auto", resolvenote:
        // "x"} leaves {resolved: "user"} without the old note, and reopening, with its empty
        // change, leaves neither.
        const others = withoutTags(tags, (key) => key === "resolved" || key === "resolvenote");
        member.change({ info: { tags: { ...others, ...change } } });
        return { status: 204 };
      },
    };
  }

  const routes: Route[] = [
    jsonRoute("GET", "/api/projects", () => ({ projects: projects.list().map(teams.toAnswer) })),
    jsonRoute(
      "POST",
      "/api/projects",
      async (request) => teams.create(await readBody(request, NewProject)),
      201,
    ),
    jsonRoute("GET", "/api/projects/:id", (request) => teams.toAnswer(find(request))),
    jsonRoute("PATCH", "/api/projects/:id", async (request) => {
      // Read before the change begins, because the function given to change runs synchronously and
      // can't wait for a body.
      const changes = await readBody(request, Changes);
      return projects.change(request.params.id ?? "", (project) => {
        Object.assign(project, changes, { updated_at: new Date().toISOString() });
        return teams.toAnswer(project);
      });
    }),
    jsonRoute("DELETE", "/api/projects/:id", async (request) => {
      await teams.remove(find(request));
      return { success: true };
    }),

    jsonRoute("GET", "/api/projects/:id/conversations", (request) => {
      const project = find(request);
      // Null when there is none or it was deleted, and the answer then says null as well.
      const coordinator = teams.coordinatorOf(project);
      return {
        project_id: project.id,
        coordinator: coordinator && describeMember(coordinator),
        conversations: teams.membersOf(project).map(describeMember),
      };
    }),
    jsonRoute("DELETE", "/api/projects/:id/conversations/:conversation_id", (request) => {
      const member = findMember(request);
      // A conversation that isn't a member counts as done, so the same request can be repeated.
      if (member) teams.letGo(member);
      return { success: true };
    }),
    settle("resolve", { resolved: "user" }),
    settle("reopen", {}),

    jsonRoute("GET", "/api/projects/:id/artifacts", (request) => ({
      artifacts: find(request).artifacts.map(toArtifact),
    })),
    jsonRoute(
      "POST",
      "/api/projects/:id/artifacts",
      async (request) => {
        const author = { source: "user", conversation_id: null } as const;
        // An unknown project fails here with 404, before any of the upload is written.
        const file = await projects.saveArtifact(find(request).id, author, async (target) => {
          // A refusal of the upload becomes a plain 400. Other errors, such as those of the disk,
          // pass unchanged to saveArtifact, which removes the partial content and words the
          // answer.
          const name = await saveUpload(request.body, request.headers, target).catch((error) => {
            throw error instanceof ApiError ? new ApiError(400, "No file") : error;
          });
          // Thrown inside the callback, so that saveArtifact deletes what was already written.
          if (!name) throw new ApiError(400, "No file");
          return name;
        });
        return toArtifact(file);
      },
      201,
    ),
    {
      method: "GET",
      path: "/api/projects/:id/artifacts/:name",
      async handle({ params, headers }) {
        const { id = "", name: file = "" } = params;
        const answer = await answerWithFile(file, await projects.openArtifact(id, file), headers);
        // Anybody may have written it: no browser may take it for a page of this server.
        const protection = {
          "Content-Type": "application/octet-stream",
          "Content-Disposition": "attachment",
          "X-Content-Type-Options": "nosniff",
        };
        // The protection is spread last, so that its values win over the same headers in the
        // answer.
        return { ...answer, headers: { ...answer.headers, ...protection } };
      },
    },
    jsonRoute("DELETE", "/api/projects/:id/artifacts/:name", async ({ params }) => {
      // A name that the project doesn't have is no error: removeArtifact returns without a change.
      await projects.removeArtifact(params.id ?? "", params.name ?? "");
      return { success: true };
    }),

    jsonRoute("GET", "/api/projects/:id/memory", (request) => ({
      files: find(request).memory.map(toMemoryFile),
    })),
    jsonRoute("GET", "/api/projects/:id/memory/:path*", ({ params }) => {
      // The path may span several segments, since a note can be called "api/errors.md".
      const { file, text } = projects.readMemory(params.id ?? "", params.path ?? "");
      return { ...toMemoryFile(file), content: text };
    }),
  ];

  return routes.map((route) => ({
    ...route,
    handle(request) {
      // Asked on each request, not once when the routes are built, so the setting takes effect
      // without a restart. It comes before the handler, so nothing is read or changed while
      // projects are off.
      if (!settings.hasProjects()) throw new ApiError(404, "Projects are turned off");
      return route.handle(request);
    },
  }));
}
