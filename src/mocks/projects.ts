/*
 * Answers the requests about projects, their conversations, artifacts and memory files from an
 * array in memory. Each handler first passes the feature check, and those under one project then
 * get the stored entry that the id in the address finds. They receive that entry itself and not a
 * copy, so what they assign to it is seen by later requests.
 */
import {
  compactId,
  type CreateProjectRequest,
  type Project,
  type ProjectArtifact,
} from "@velquin/agent-server-client";
import { http, HttpResponse } from "msw";
import { randomUUID } from "#/utils/data/random-uuid.ts";
import { isMockFeatureEnabled } from "./experimental-features.ts";
import {
  createProjectConversation,
  FIXTURE_PROJECT,
  FIXTURE_TIME,
  type StoredProject,
} from "./project-fixtures.ts";
import { refuse } from "./refuse.ts";

let projects: StoredProject[] = [FIXTURE_PROJECT];

/**
 * Both sides are compacted, so two spellings that compactId makes alike count as the same id.
 */
const isSame = (one: string, other: string) => compactId(one) === compactId(other);

/**
 * One type serves all routes. A handler may read only the parameters that its own path names, as
 * the others are undefined at run time.
 */
type Params = { projectId: string; conversationId: string; action: string; name: string };
type Answer<Parameters> = (info: {
  params: Parameters;
  request: Request;
}) => Response | Promise<Response>;

/**
 * The flag is read at each request and not when the handlers are set up, so a switch needs no new
 * handlers.
 */
const whileProjectsAreOn =
  (answer: Answer<Params>): Answer<Params> =>
  (info) =>
    isMockFeatureEnabled("projects") ? answer(info) : refuse(404, "Projects are turned off");

/**
 * The feature check wraps the search, so while projects are off even an unknown id gets "Projects
 * are turned off" and not "Project not found".
 */
const withProject = (
  answer: (
    project: StoredProject,
    info: Parameters<Answer<Params>>[0],
  ) => Response | Promise<Response>,
) =>
  whileProjectsAreOn((info) => {
    const found = projects.find(({ project }) => isSame(project.id, info.params.projectId));
    return found ? answer(found, info) : refuse(404, "Project not found");
  });

const succeed = () => HttpResponse.json({ success: true });
/**
 * A response with status 204 may have no body; the constructor throws if it gets one.
 */
const noContent = () => new HttpResponse(null, { status: 204 });

/** JSON leaves out what is undefined. */
const listArtifact = (artifact: ProjectArtifact) => ({ ...artifact, text: undefined });

const PATH = "*/api/projects/:projectId";

export const projectHandlers = [
  http.get<Params>(
    "*/api/projects",
    whileProjectsAreOn(() =>
      HttpResponse.json({ projects: projects.map(({ project }) => project) }),
    ),
  ),
  http.post<Params>(
    "*/api/projects",
    whileProjectsAreOn(async ({ request }) => {
      const body = (await request.json()) as CreateProjectRequest;
      const { name, description = "", coordinator, worker_agent_profile_id = null } = body;
      // Drawn first, because the project and its coordinator conversation must carry the same id.
      const coordinatorId = coordinator ? randomUUID() : null;
      const project: Project = {
        id: randomUUID(),
        name,
        description,
        coordinator_conversation_id: coordinatorId,
        worker_agent_profile_id,
        created_at: FIXTURE_TIME,
        updated_at: FIXTURE_TIME,
      };
      projects.push({
        project,
        coordinator:
          coordinatorId === null
            ? null
            : createProjectConversation({
                conversation_id: coordinatorId,
                title: coordinator?.title ?? name,
                execution_status: "idle",
                turn: null,
              }),
        conversations: [],
        artifacts: [],
        memory: [],
      });
      return HttpResponse.json(project, { status: 201 });
    }),
  ),
  http.get<Params>(
    PATH,
    withProject(({ project }) => HttpResponse.json(project)),
  ),
  http.patch<Params>(
    PATH,
    withProject(async (stored, { request }) => {
      const changes = (await request.json()) as Partial<Project>;
      // The id comes last, so a body that holds one cannot change it. Fields that the body leaves
      // out keep their values.
      stored.project = { ...stored.project, ...changes, id: stored.project.id };
      return HttpResponse.json(stored.project);
    }),
  ),
  http.delete<Params>(
    PATH,
    withProject((stored) => {
      // Compares the objects themselves, which works because `stored` came out of this very array.
      projects = projects.filter((other) => other !== stored);
      return succeed();
    }),
  ),
  http.get<Params>(
    `${PATH}/conversations`,
    withProject(({ project, coordinator, conversations }) =>
      HttpResponse.json({ project_id: project.id, coordinator, conversations }),
    ),
  ),
  http.delete<Params>(
    `${PATH}/conversations/:conversationId`,
    withProject((stored, { params }) => {
      // An id that fits none leaves the list as it was and still succeeds. The coordinator is kept
      // outside this list and is not touched.
      stored.conversations = stored.conversations.filter(
        ({ conversation_id }) => !isSame(conversation_id, params.conversationId),
      );
      return succeed();
    }),
  ),
  http.post<Params>(
    `${PATH}/conversations/:conversationId/:action`,
    withProject(({ conversations }, { params }) => {
      // The coordinator is not searched, so its id ends in the 404 below.
      const conversation = conversations.find(({ conversation_id }) =>
        isSame(conversation_id, params.conversationId),
      );
      // The route takes any word as its action, so all but these two are turned away here.
      if (!conversation || !["resolve", "reopen"].includes(params.action)) {
        return refuse(404, "Conversation not in project");
      }
      const isResolved = params.action === "resolve";
      // Changes the conversation in place. Reopening does not bring back an earlier attention: one
      // that was "asking" is "idle" after resolve and reopen, while its `turn` and `ask` stay as
      // they were.
      Object.assign(conversation, {
        resolved: isResolved ? "user" : null,
        resolve_note: null,
        attention: isResolved ? "resolved" : "idle",
      });
      return noContent();
    }),
  ),
  http.get<Params>(
    `${PATH}/artifacts`,
    withProject(({ artifacts }) => HttpResponse.json({ artifacts: artifacts.map(listArtifact) })),
  ),
  http.post<Params>(
    `${PATH}/artifacts`,
    withProject(async (stored, { request }) => {
      const file = (await request.formData()).get("file");
      // The form gives null for a missing field and a string for a plain one; neither is a File.
      if (!(file instanceof File)) return refuse(400, "No file");
      const artifact: StoredProject["artifacts"][number] = {
        name: file.name,
        size: file.size,
        source: "user",
        conversation_id: null,
        created_at: FIXTURE_TIME,
        updated_at: new Date().toISOString(),
        text: await file.text(),
      };
      // A name is unique within a project: a second upload of "install.md" drops the first and
      // goes to the end of the list. The text has been awaited by now, so the list is read and
      // replaced in one step.
      stored.artifacts = [...stored.artifacts.filter(({ name }) => name !== file.name), artifact];
      return HttpResponse.json(listArtifact(artifact), { status: 201 });
    }),
  ),
  http.get<Params>(
    `${PATH}/artifacts/:name`,
    withProject(({ artifacts }, { params }) => {
      const artifact = artifacts.find(({ name }) => name === params.name);
      // Sends the bare text, whereas a memory file goes out as JSON with its metadata.
      return artifact ? HttpResponse.text(artifact.text) : refuse(404, "Artifact not found");
    }),
  ),
  http.delete<Params>(
    `${PATH}/artifacts/:name`,
    withProject((stored, { params }) => {
      stored.artifacts = stored.artifacts.filter(({ name }) => name !== params.name);
      return succeed();
    }),
  ),
  http.get<Params>(
    `${PATH}/memory`,
    withProject(({ memory }) =>
      HttpResponse.json({ files: memory.map((file) => ({ ...file, content: undefined })) }),
    ),
  ),
  http.get<Params>(
    `${PATH}/memory/:name`,
    withProject(({ memory }, { params }) => {
      const file = memory.find(({ name }) => name === params.name);
      return file ? HttpResponse.json(file) : refuse(404, "Memory file not found");
    }),
  ),
];
