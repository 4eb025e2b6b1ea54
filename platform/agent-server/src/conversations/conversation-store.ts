/*
 * Keeps conversations as folders on disk, one for each, and holds a lease on those it has loaded,
 * so that several servers can share a directory. At the start it loads what it can lease and
 * clears away half-made and half-deleted folders; a timer then renews the leases and looks for
 * newcomers. New conversations are prepared in a draft folder and get their real name by a rename,
 * and deletion renames the folder before emptying it, so a crash leaves a name that tells what to
 * do. The index holds what is loaded, and a second map those that can't be read.
 */
import { randomUUID } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync, statSync } from "node:fs";
import { mkdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { setImmediate as nextTurn } from "node:timers/promises";
import {
  type BrokenConversation,
  compactId,
  type ConversationInfo,
} from "@velquin/agent-server-client";
import { openOwnerLeases, RENEWAL_MS } from "../../../server-kit/src/files/owner-leases.ts";
import { writeFileSync } from "../../../server-kit/src/files/patient-files.ts";
import { makePrivate, makePrivateFolder } from "../../../server-kit/src/files/private-folder.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { locatePath } from "../workspace/locate-path.ts";
import {
  addWorktree,
  NEW_WORKTREE_FILE,
  removeWorktree,
  undoWorktree,
  type Worktree,
} from "./add-worktree.ts";
import { projectOfChild } from "./board-tags.ts";
import { Conversation, EVENTS_FILE } from "./conversation.ts";
import type { ConversationContext } from "./conversation-context.ts";
import { openConversationIndex } from "./conversation-index.ts";
import {
  type ConversationRecord,
  readRecord,
  type StartRequest,
  writeRecord,
} from "./conversation-record.ts";
import { copyRecord } from "./copy-record.ts";
import { newRecord } from "./new-record.ts";
import { withSkills } from "./with-skills.ts";

type Options = {
  /** One folder for each conversation. */
  directory: string;
  worktrees: string;
  /** Where relative working directories start. */
  home: string;
  /** False when whoever runs this server wants every conversation in a container. */
  mayWorkOnHost: boolean;
  context: ConversationContext;
};

type NewConversation = { title?: string | null } & Pick<
  Partial<ConversationRecord>,
  "firstMessage" | "hasOwnPolicy"
>;

/** Begin the names of folders that are not finished, and of those that are half deleted. */
const STARTING = ".starting-";
const DELETED = ".unfinished-";

const RENEWED_AT_ONCE = 50;

export type ConversationStore = ReturnType<typeof openConversationStore>;

export function openConversationStore({
  directory,
  worktrees,
  home,
  mayWorkOnHost,
  context,
}: Options) {
  const leases = openOwnerLeases();
  const conversations = openConversationIndex();
  // Draft folders still being prepared. They are not in the index yet, so renewLeases has to go
  // through them separately.
  const drafts = new Set<string>();
  // By compact id. An entry keeps findNewcomers from trying the same folder again at each look,
  // until it is removed.
  const broken = new Map<string, BrokenConversation>();
  /** The ids of those that are being deleted. */
  const leaving = new Set<string>();
  // Aborted by close: it ends a round of renewals early and is handed to addWorktree as its
  // signal.
  const closing = new AbortController();
  makePrivateFolder(directory);

  const open = (folder: string, record: ConversationRecord) =>
    new Conversation(folder, record, context, conversations.moveToFront);

  function load(id: string): Conversation | null {
    const folder = join(directory, id);
    // A folder without a lease is skipped and not noted as broken, so each later look tries it
    // again.
    if (!leases.take(folder)) return null;
    makePrivate(folder);
    // Tells how far the loading came: "metadata" until the record has been read, "state" if making
    // the conversation from it fails.
    let reason: BrokenConversation["reason"] = "metadata";
    try {
      const record = readRecord(folder);
      reason = "state";
      // No run outlives its server, but a question does: its answer begins another run. A program that
      // has asked is gone, and so is whoever waits for a task.
      const { execution_status: status, agent } = record.info;
      // An agent of kind "Agent" that waits for confirmation and is no task keeps its status; one
      // of kind "ACPAgent" in the same state is paused. A first message still in the record means
      // that its run never took over.
      const wasRunning =
        record.firstMessage !== undefined ||
        status === "running" ||
        (status === "waiting_for_confirmation" && (agent.kind === "ACPAgent" || record.isTask));
      if (wasRunning) {
        record.info.execution_status = "paused";
        record.wasCutShort = true;
      }
      return open(folder, record);
    } catch (error) {
      context.log.warn(`The conversation in ${folder} can't be read: ${String(error)}`);
      broken.set(compactId(id), describeBroken(folder, id, reason));
      leases.release(folder);
      return null;
    }
  }

  const findNewcomers = (): string[] =>
    readdirSync(directory, { withFileTypes: true })
      .filter((entry) => entry.isDirectory() && !entry.name.startsWith("."))
      .map(({ name }) => name)
      .filter((name) => {
        // Folder names and ids are compared in compact form. Those in `leaving` still have their
        // real name while they close, and would otherwise be loaded again.
        const id = compactId(name);
        return !conversations.find(id) && !broken.has(id) && !leaving.has(id);
      });

  /** Also finds what another server has left behind or given free since the last look. */
  const loadNewcomers = (): void =>
    conversations.add(findNewcomers().flatMap((name) => load(name) ?? []));

  /** Else whoever starts a second server on the same folder looks for them in vain. */
  function tellOfOtherServers(): void {
    // One entry for each folder, so owners a, a, b give two warnings, with the counts 2 and 1.
    // Folders without an owner drop out.
    const owners = findNewcomers().flatMap((name) => leases.ownerOf(join(directory, name)) ?? []);
    for (const owner of new Set(owners)) {
      const count = owners.filter((other) => other === owner).length;
      context.log.warn(
        `Another agent server (${owner}) holds ${count} of the conversations in ${directory}. They are listed here once it has ended.`,
      );
    }
  }

  /** Pauses on the way, so that thousands of conversations hold up no request. */
  async function renewLeases(): Promise<void> {
    for (const draft of drafts) leases.renew(draft);
    let count = 0;
    for (const conversation of conversations.all()) {
      // After the 50th, the 100th and so on, other work gets its turn.
      if (++count % RENEWED_AT_ONCE === 0) await nextTurn();
      if (closing.signal.aborted) return;
      // It may have been removed during the pause, after the loop had already picked it; its lease
      // must not be renewed then.
      if (conversations.find(conversation.record.info.id) !== conversation) continue;
      if (leases.renew(conversation.folder)) {
        void conversation.closeUnused();
      } else {
        const { id } = conversation.record.info;
        context.log.warn(`Another server has taken over the conversation ${id}.`);
        // Out of the index at once, so that no request finds it here any more. Its folder counts
        // as a newcomer again and is loaded if its lease can be taken later.
        conversations.remove(conversation);
        void conversation.abandon();
      }
    }
  }

  /** What `prepare` notes in the draft is undone when this server dies over it. */
  async function add(
    id: string,
    prepare: (draft: string) => Promise<ConversationRecord>,
    events = "",
  ): Promise<Conversation> {
    const folder = join(directory, id);
    const draft = join(directory, STARTING + id);
    // The draft is checked too, since a start with the same id may still be waiting in prepare and
    // is not in the index yet.
    if (conversations.find(id) || existsSync(folder) || existsSync(draft)) {
      throw new ApiError(409, `There is a conversation ${id} already.`);
    }
    mkdirSync(draft, { mode: 0o700 });
    leases.take(draft);
    // Preparing can take longer than a lease lasts, so renewLeases keeps this one alive meanwhile.
    drafts.add(draft);
    try {
      const record = await prepare(draft);
      writeFileSync(join(draft, EVENTS_FILE), events, { mode: 0o600 });
      writeRecord(draft, record);
      // Comes after both files are written, so that a folder with a real name is complete. From
      // here to conversations.add nothing may be awaited: loadNewcomers could run in between and
      // load the same folder a second time.
      renameSync(draft, folder);
      // The note is for undoing a start that failed, and this one has succeeded. With force it
      // doesn't matter if there was none.
      rmSync(join(folder, NEW_WORKTREE_FILE), { force: true });
      const conversation = open(folder, record);
      conversations.add([conversation]);
      return conversation;
    } catch (error) {
      // On a full disk the others need the room at once.
      rmSync(draft, { recursive: true, force: true });
      throw error;
    } finally {
      drafts.delete(draft);
    }
  }

  async function prepareWorkspace(
    request: StartRequest,
    id: string,
    notes: string,
  ): Promise<{ workingDirectory: string; worktree?: Worktree }> {
    if (!mayWorkOnHost) {
      throw new ApiError(
        501,
        "This server has no containers, but VQ_CONVERSATION_RUNTIME wants every conversation in one.",
      );
    }
    const directory = locatePath(home, request.workspace.working_dir);
    // A directory that doesn't exist yet can't be the base of a worktree, so the request falls
    // through to the plain directory made below.
    if (request.worktree && existsSync(directory)) {
      const { branch_prefix = "velquin/", ...base } = request.worktree_options ?? {};
      // One with changes has outlived its conversation.
      const name = existsSync(join(worktrees, id)) ? `${id}-${randomUUID()}` : id;
      const path = join(worktrees, name);
      // With the default prefix and the id abc this gives velquin/abc; if the folder abc exists
      // already, both path and branch end in a random id as well.
      const branch = branch_prefix + name;
      return addWorktree(directory, { path, branch, notes, signal: closing.signal, ...base });
    }
    try {
      await mkdir(directory, { recursive: true });
    } catch (error) {
      throw new ApiError(400, `The working directory can't be made: ${String(error)}`);
    }
    return { workingDirectory: directory };
  }

  function describe(conversation: Conversation): ConversationInfo {
    // Worked out from the index at each call, so children that were added or removed since are
    // taken into account.
    const children = [...conversations.childrenOf(conversation.record.info.id)];
    return {
      ...conversation.info,
      sub_conversation_ids: children.map(({ record }) => record.info.id),
    };
  }

  async function finishDeletion(
    remains: string,
    { worktree, info }: Partial<ConversationRecord> = {},
  ): Promise<void> {
    // A worktree is kept while another conversation works in it. The one being deleted must have
    // left the index before, or it would find itself here.
    const isShared = [...conversations.all()].some(
      (other) => other.record.info.workspace.working_dir === info?.workspace.working_dir,
    );
    // The worktree goes first: if that fails, the remains still hold the record, and clearRemains
    // can try again at the next start.
    if (worktree && !isShared) await removeWorktree(worktree);
    await rm(remains, { recursive: true });
  }

  /** What servers have left behind that died over a start or a deletion. */
  async function clearRemains(): Promise<void> {
    for (const name of readdirSync(directory)) {
      const remains = join(directory, name);
      try {
        // The lease tells a dead server's draft from one that a living server is still preparing.
        if (name.startsWith(STARTING) && leases.take(remains)) {
          await undoWorktree(remains, worktrees);
          await rm(remains, { recursive: true });
        }
        if (name.startsWith(DELETED) && leases.take(remains)) {
          await finishDeletion(remains, readLeftRecord(remains));
        }
      } catch (error) {
        // Caught for each folder, so that one that resists doesn't keep the rest from being
        // cleared.
        context.log.error(`${remains} can't be cleared away: ${String(error)}`);
      }
    }
  }

  // The order matters: what is still a newcomer after loading belongs to somebody else, which
  // tellOfOtherServers relies on, and finishDeletion needs a filled index to see who shares a
  // worktree.
  loadNewcomers();
  tellOfOtherServers();
  const cleared = clearRemains();
  const lookAfterAll = async () => {
    // Nobody awaits the timer's promise, and an unhandled rejection ends a Node process by
    // default.
    try {
      await renewLeases();
      if (!closing.signal.aborted) loadNewcomers();
    } catch (error) {
      context.log.error(`The conversations can't be looked after: ${String(error)}`);
    }
  };
  const timer = setInterval(() => void lookAfterAll(), RENEWAL_MS);

  return {
    all: conversations.all,
    newestFirst: conversations.newestFirst,
    broken: (): BrokenConversation[] => [...broken.values()],
    find: conversations.find,
    describe,

    async create(
      request: StartRequest,
      { title = null, ...given }: NewConversation = {},
    ): Promise<Conversation> {
      // A missing or empty id is replaced by a random one.
      const id = ("conversation_id" in request && request.conversation_id) || randomUUID();
      // The same one may have been begun before a crash.
      await cleared;
      return add(id, async (draft) => {
        const start = withSkills(request, await context.plugins.loadEnabledSkills());
        const { info, ...record } = newRecord(start, id, context);
        const { workingDirectory, ...place } = await prepareWorkspace(request, id, draft);
        // The record keeps the directory that was really prepared, which for a worktree differs
        // from the one in the request.
        const workspace = { working_dir: workingDirectory };
        const parent = conversations.find(info.parent_conversation_id ?? "");
        // What projectOfChild gives replaces tags of the same name that came with the request.
        const tags = { ...info.tags, ...projectOfChild(info.tags, parent?.record.info.tags) };
        return {
          ...record,
          ...place,
          ...given,
          info: { ...info, title, workspace, tags },
        };
      });
    },

    /** One whose record was made after another one's. */
    begin: (record: ConversationRecord): Promise<Conversation> =>
      add(record.info.id, async () => record),

    /** A second conversation that begins with the first one's events up to this one. */
    async fork(source: Conversation, eventId: string, title?: string): Promise<Conversation> {
      if (context.projects.of(source.record.info.id)) {
        throw new ApiError(409, "A conversation of a project can't be branched.");
      }
      const { feed } = await source.open();
      const last = feed.numberOf(eventId);
      // Compared with undefined because 0 is a valid place, that of the first event.
      if (last === undefined) throw new ApiError(404, "There is no such event to go on from.");
      const id = randomUUID();
      const { info, ...copy } = copyRecord(source.record, id);
      const record: ConversationRecord = {
        ...copy,
        // The agent's own session also holds what came later, and goes on in the other one.
        ...(source.record.externalSession && {
          externalSession: { id: null, toldUntil: eventId, cost: 0 },
        }),
        info: { ...info, ...(title && { title }) },
      };
      // The chosen event is included: with `last` at 4, slice(0, 5) takes five events. Each
      // becomes one line of JSON.
      const events = feed.events.slice(0, last + 1).map((event) => `${JSON.stringify(event)}\n`);
      return add(id, async () => record, events.join(""));
    },

    /** False when there is none. Its children stay, and so does the folder it worked in. */
    async remove(id: string): Promise<boolean> {
      const key = compactId(id);
      const conversation = conversations.find(id);
      // A broken conversation is not in the index, but its folder name is kept in `broken`, so it
      // can be deleted as well.
      const name = conversation?.record.info.id ?? broken.get(key)?.id;
      if (name === undefined) return false;
      // Has to be set before the index forgets the conversation: the folder keeps its real name
      // until close is done, and loadNewcomers may run during that wait.
      leaving.add(key);
      if (conversation) conversations.remove(conversation);
      broken.delete(key);
      // Half of a deleted conversation must not come back after a crash.
      const remains = join(directory, DELETED + name);
      try {
        await conversation?.close();
        renameSync(join(directory, name), remains);
      } finally {
        // After the rename the leading dot hides the folder from findNewcomers. If closing failed,
        // the folder still has its name and can be found again.
        leaving.delete(key);
      }
      await finishDeletion(remains, conversation?.record);
      return true;
    },

    async close(): Promise<void> {
      clearInterval(timer);
      closing.abort();
      // The leases are given back only when all have closed, so that no other server takes a
      // folder that is still being written to.
      await Promise.all([...conversations.all()].map((conversation) => conversation.close()));
      for (const { folder } of conversations.all()) leases.release(folder);
    },
  };
}

/** Of a conversation that is half deleted; undefined when it went first. */
function readLeftRecord(folder: string): ConversationRecord | undefined {
  try {
    return readRecord(folder);
  } catch {
    return undefined;
  }
}

function describeBroken(
  folder: string,
  id: string,
  reason: BrokenConversation["reason"],
): BrokenConversation {
  // The record is no help here, so the folder's own times stand in for those of the conversation,
  // and the other fields get empty values.
  const { birthtime, mtime } = statSync(folder);
  return {
    id,
    reason,
    title: null,
    created_at: birthtime.toISOString(),
    updated_at: mtime.toISOString(),
    execution_status: "error",
    sandbox_status: null,
    agent: { kind: "Agent", llm: { model: "" }, mcp_config: {} },
    workspace: { working_dir: "" },
    tags: {},
    max_budget_per_run: null,
    parent_conversation_id: null,
    sub_conversation_ids: [],
    launched_agent_profile: null,
    secret_registry: { secret_sources: {} },
  };
}
