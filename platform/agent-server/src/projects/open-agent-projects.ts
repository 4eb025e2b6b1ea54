/*
 * Gives the agent of a conversation its view of the project: files, notes, the other
 * conversations, the board's pull requests and, for the coordinator, a team to lead. A
 * conversation finds its project through its "project" tag, and nearly every call looks both up
 * again, so that work on a project that is gone fails instead of going on with old data. Storage
 * is left to the projects and orders to the teams. When a conversation ends, its outcome is
 * reported to the coordinator.
 */
import { writeFile } from "../../../server-kit/src/files/patient-files.ts";
import type { Logger } from "../../../server-kit/src/http/logger.ts";
import type { AgentProject } from "../agent/agent-project.ts";
import type { Conversation } from "../conversations/conversation.ts";
import type { ConversationContext } from "../conversations/conversation-context.ts";
import type { ConversationStore } from "../conversations/conversation-store.ts";
import type { SettingsForConversations } from "../settings/settings-store.ts";
import { describeMember, readPullRequests, writePullRequests } from "./describe-member.ts";
import { type Projects, type StoredProject, toArtifact, toMemoryFile } from "./open-projects.ts";
import type { Teams } from "./open-teams.ts";

type Options = {
  projects: Projects;
  teams: Teams;
  store: ConversationStore;
  settings: SettingsForConversations;
  log: Logger;
};

const MAX_PULL_REQUESTS = 50;

type Place = { project: StoredProject; conversation: Conversation };

/** What projects are to the agents that work in them. */
export function openAgentProjects({
  projects,
  teams,
  store,
  settings,
  log,
}: Options): ConversationContext["projects"] {
  // Null has several causes: an unknown conversation, one without a project tag, projects turned
  // off in the settings, or a tag whose project has been deleted.
  function findPlace(conversationId: string): Place | null {
    const conversation = store.find(conversationId);
    const id = conversation?.record.info.tags.project;
    if (!conversation || !id || !settings.hasProjects()) return null;
    const project = projects.list().find((candidate) => candidate.id === id);
    return project ? { project, conversation } : null;
  }

  async function report(conversationId: string): Promise<void> {
    const place = findPlace(conversationId);
    if (place) await teams.report(place.project, place.conversation);
  }

  return {
    of(conversationId): AgentProject | null {
      const start = findPlace(conversationId);
      if (!start) return null;
      /** As it is now: the user may change or delete the project while the agent works. */
      const place = (): Place => {
        const now = findPlace(conversationId);
        if (!now) throw new Error("This conversation no longer belongs to a project.");
        return now;
      };
      const author = { source: "agent", conversation_id: conversationId } as const;
      // Settled once for this object, as are the name, the goal and the team below. The methods
      // that use the project go through place() and throw when it no longer applies.
      const isCoordinator = teams.coordinatorOf(start.project) === start.conversation;

      return {
        name: start.project.name,
        goal: start.project.description,
        files: () => place().project.artifacts.map(toArtifact),
        async saveFile(name, file) {
          await projects.saveArtifact(place().project.id, author, async (target) => {
            // With autoClose off, the end of the stream leaves the file open for whoever opened
            // it.
            const content = file.createReadStream({ autoClose: false });
            // The flag "wx" fails if the target exists, so no content is ever overwritten.
            await writeFile(target, content, { flag: "wx", mode: 0o600 });
            return name;
          });
        },
        openFile: (name) => projects.openArtifact(place().project.id, name),
        memory: () => place().project.memory.map(toMemoryFile),
        recall: (path) => projects.readMemory(place().project.id, path).text,
        remember(path, edit) {
          projects.editMemory(place().project.id, { ...author, name: path }, edit);
        },
        conversations: () => teams.membersOf(place().project).map(describeMember),
        reportPullRequest(pullRequest) {
          const { conversation } = place();
          const { tags } = conversation.record.info;
          const known = readPullRequests(tags.prs);
          // Compared as written, so "a/b#1" and "A/b#1" count as two. A known one returns before
          // the limit is checked, and so raises no error on a full board.
          const isKnown = known.some(
            (other) => writePullRequests([other]) === writePullRequests([pullRequest]),
          );
          if (isKnown) return;
          // The page asks GitHub for the state of each.
          if (known.length >= MAX_PULL_REQUESTS) {
            throw new Error(`The board already shows ${MAX_PULL_REQUESTS} of this conversation.`);
          }
          const prs = writePullRequests([...known, pullRequest]);
          // The other tags are handed over along with the new one, the project tag among them.
          conversation.change({ info: { tags: { ...tags, prs } } });
        },
        team: isCoordinator ? teams.lead(start.project, start.conversation) : null,
      };
    },

    onEnd(conversationId) {
      // Nobody waits for the report, so a failure has to be caught here or it would become an
      // unhandled rejection.
      void report(conversationId).catch((error: unknown) => {
        log.error(`The coordinator can't be told of ${conversationId}: ${String(error)}`);
      });
    },
  };
}
