import {
  compactId,
  ConversationClient,
  ConversationEventsClient,
  type CreateProjectRequest,
  type Project,
} from "@velquin/agent-server-client";
import * as z from "zod/mini";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { buildConversationPolicySettings } from "#/api/agent-server-adapter/run-settings.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { assertActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { updateConversationTags } from "#/api/conversation-service/update-conversation.ts";
import { resolveNewConversationWorkspace } from "#/api/conversation-workspace.ts";
import { ProjectsService } from "#/api/projects-service.ts";
import { openSettings } from "#/api/settings/settings-service.ts";
import { assertFolderIsOpen } from "#/api/workspaces-service/assert-folder-is-open.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { readStored, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import { TURNED_INTO_PROJECT_TAG_KEY } from "#/utils/conversations/conversation-tags.ts";
import { joinTextParts } from "#/utils/conversations/tool-record.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";
import { randomUUID } from "#/utils/data/random-uuid.ts";
import { runInTurn } from "#/utils/data/run-in-turn.ts";
import {
  buildTurnIntoProjectMessage,
  type ProjectSourceConversation,
} from "#/utils/projects/source-conversation.ts";

export type ProjectPlan = Pick<CreateProjectRequest, "description" | "worker_agent_profile_id"> & {
  name: string;
  /** Where the coordinator works; null for a folder of its own. */
  folder: string | null;
  /** The coordinator reads it first. */
  source: ProjectSourceConversation | null;
};

type ProjectStep = "project" | "message" | "tag";

/** `others` are the ids of the projects that were there before, `at` is a moment. */
const Attempt = z.object({ name: z.string(), others: z.array(z.string()), at: z.number() });
type Attempt = z.infer<typeof Attempt>;

type Progress = {
  project?: Project;
  /** A request to create it may have got through without an answer. */
  attempt?: Attempt;
  message?: "tried" | "sent";
  isTagged?: boolean;
};

/** Where the next page finds what this one has begun, if the user leaves it in the middle. */
const getAttemptKey = ({ id }: ProjectSourceConversation) =>
  `velquin-project-attempt:${compactId(id)}`;

/** One of that name that came later is the user's own, and stays as it is. */
const ATTEMPT_LASTS_MS = 60_000;

const isMadeBy = ({ name, others, at }: Attempt, project: Project): boolean =>
  project.name === name &&
  !others.includes(project.id) &&
  parseServerTimestamp(project.created_at).getTime() < at + ATTEMPT_LASTS_MS;

/** By its id: the title may have changed since. */
const isAbout = (message: string, { id }: ProjectSourceConversation) =>
  message.includes(compactId(id));

/**
 * The start of a project on this backend. It takes several requests: `run` does what is still missing,
 * so that whoever tries again after a failure doesn't get a second project. Nor does anybody who turns
 * the same conversation into one in another window, or after a reload in the middle.
 */
export function beginProject(environment: ActiveBackend) {
  const projects = connect(environment, ProjectsService);
  const workspaces = connect(environment, { resolveNewConversationWorkspace, assertFolderIsOpen });
  // Once there is a project, the rest goes where it is, also when the user has gone elsewhere.
  const server = getAgentServerClientOptions(environment.backend);
  let progress: Progress = {};
  let missing: ProjectStep | null = "project";

  /** What the user, or this page, has told a conversation first. */
  async function readFirstMessages(id: string): Promise<string[]> {
    const events = new ConversationEventsClient({
      baseUrl: server.host,
      apiKey: server.apiKey,
      conversationId: id,
    });
    const { items } = await events.search({ limit: 100, sort_order: "TIMESTAMP" });
    return items.flatMap((event) =>
      event.kind === "MessageEvent" && event.source === "user"
        ? joinTextParts(event.llm_message.content)
        : [],
    );
  }

  /** Another page has made one from the same source, which its coordinator heard of first. */
  async function findBegun(plan: ProjectPlan, listed: Project[]): Promise<Project | undefined> {
    const { name, description = "", worker_agent_profile_id = null, source } = plan;
    if (!source) return undefined;
    for (const project of listed) {
      const id = project.coordinator_conversation_id;
      const isAsPlanned =
        project.name === name &&
        project.description === description &&
        project.worker_agent_profile_id === worker_agent_profile_id;
      if (!id || !isAsPlanned) continue;
      // One whose history is broken must not stand in the way of a new one.
      const [first = ""] = await readFirstMessages(id).catch(() => []);
      if (isAbout(first, source)) return project;
    }
    return undefined;
  }

  /** Looks first at what has come of an earlier attempt. */
  async function findOrCreate(plan: ProjectPlan): Promise<Project> {
    const listed = await projects.listProjects();
    if (plan.source && !progress.project && !progress.attempt) {
      const attempt = readStored("localStorage", getAttemptKey(plan.source), Attempt);
      if (attempt) progress = { attempt, message: "tried" };
    }
    const { project, attempt } = progress;
    const made = listed.find((other) =>
      project ? other.id === project.id : attempt && isMadeBy(attempt, other),
    );
    if (made) {
      const { name, description = "" } = plan;
      const isAsPlanned = made.name === name && made.description === description;
      return isAsPlanned ? made : projects.updateProject(made.id, { name, description });
    }
    const begun = await findBegun(plan, listed);
    if (begun) {
      progress = { message: "tried" };
      return begun;
    }

    // One of an earlier attempt may have been deleted since.
    missing = "project";
    const { folder, source, ...request } = plan;
    const [{ workingDir }, settings] = await Promise.all([
      workspaces.resolveNewConversationWorkspace({
        conversationId: randomUUID(),
        workingDir: folder,
        inContainer: false,
      }),
      openSettings(environment).getSettings(),
    ]);
    if (folder) await workspaces.assertFolderIsOpen(workingDir);
    progress = {
      attempt: { name: plan.name, others: listed.map(({ id }) => id), at: Date.now() },
    };
    if (source) {
      writeBrowserStorage("localStorage", getAttemptKey(source), JSON.stringify(progress.attempt));
    }
    return projects.createProject({
      ...request,
      coordinator: {
        working_dir: workingDir,
        title: plan.name,
        ...buildConversationPolicySettings(settings),
      },
    });
  }

  async function tellCoordinator(
    { coordinator_conversation_id: id }: Project,
    source: ProjectSourceConversation,
  ): Promise<void> {
    if (!id) throw new Error(i18n.t(I18nKey.PROJECTS$NO_COORDINATOR));
    if (progress.message === "tried") {
      const messages = await readFirstMessages(id);
      if (messages.some((message) => isAbout(message, source))) return;
    }
    progress.message = "tried";
    const text = buildTurnIntoProjectMessage(source);
    const message = { role: "user" as const, content: [{ type: "text" as const, text }] };
    await new ConversationClient(server).sendEvent(id, message, { run: true });
  }

  async function doWhatIsMissing(plan: ProjectPlan): Promise<Project> {
    const project = await findOrCreate(plan);
    progress.project = project;
    const { source } = plan;
    if (source && progress.message !== "sent") {
      missing = "message";
      await tellCoordinator(project, source);
      progress.message = "sent";
    }
    if (source && !progress.isTagged) {
      missing = "tag";
      await updateConversationTags(
        source.id,
        (tags) => ({ ...tags, [TURNED_INTO_PROJECT_TAG_KEY]: project.id }),
        server,
      );
      progress.isTagged = true;
    }
    missing = null;
    if (source) writeBrowserStorage("localStorage", getAttemptKey(source), null);
    // Whoever has gone to another backend must not be led to a project that this one doesn't have.
    assertActiveEnvironment(environment);
    return project;
  }

  let running: Promise<Project> | null = null;
  return {
    /** What could not be done yet; null when only the user's way to the project is missing. */
    getMissingStep: () => missing,
    /** A second press while it runs changes nothing. */
    run(plan: ProjectPlan): Promise<Project> {
      running ??= (
        plan.source
          ? runInTurn(`project from ${plan.source.id}`, () => doWhatIsMissing(plan))
          : doWhatIsMissing(plan)
      ).finally(() => {
        running = null;
      });
      return running;
    },
  };
}

export type ProjectStart = ReturnType<typeof beginProject>;
