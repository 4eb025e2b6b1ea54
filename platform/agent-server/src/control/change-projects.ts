import {
  ConversationClient,
  ConversationEventsClient,
  ProjectsClient,
} from "@velquin/agent-server-client";
import { messageText } from "../agent/message-text.ts";

type Access = { host: string; apiKey: string };
/** What was seen of a project before the server was killed. */
type Seen = {
  id: string;
  coordinator: string;
  /** The contents that each file may have: the one that was confirmed, and one that was under way. */
  files: Map<string, string[]>;
  members: Set<string>;
  notes: Set<string>;
};

const STARTED_AT_ONCE = 20;
/** So many lives of the server a project is worked on, then there is a new one. */
const LIVES = 5;

/** Has its coordinator start others, each of which writes a note. */
const ORDER = Array.from({ length: STARTED_AT_ONCE }, (_, index) => {
  const note = { command: "write", name: `${index}.md`, text: `Note ${index}` };
  const task = `call: project_memory ${JSON.stringify(note)}`;
  return `call: start_conversation ${JSON.stringify({ title: String(index), task })}`;
}).join("\n");

/**
 * Changes projects, and has their agents work, until the server is gone. Checks afterwards that nothing
 * is lost that was there before, and that nobody was left without a task.
 */
export function openProjectChanges() {
  const projects: Seen[] = [];
  let count = 0;
  let lives = 0;

  async function upload(client: ProjectsClient, { id, files }: Seen): Promise<void> {
    for (;;) {
      const name = `${count % 3}.txt`;
      const content = String((count += 1)).repeat(1000);
      files.set(name, [...(files.get(name) ?? [""]), content]);
      await client.uploadArtifact(id, new File([content], name));
      files.set(name, [content]);
    }
  }

  async function watch(client: ProjectsClient, { id, members, notes }: Seen): Promise<void> {
    for (;;) {
      const { conversations } = await client.listConversations(id);
      for (const { conversation_id } of conversations) members.add(conversation_id);
      for (const { name } of await client.listMemory(id)) notes.add(name);
    }
  }

  async function checkFiles(client: ProjectsClient, { id, files, notes }: Seen): Promise<void> {
    const names = (await client.listArtifacts(id)).map(({ name }) => name);
    for (const [name, contents] of files) {
      const content = names.includes(name) ? await client.readArtifactText(id, name) : "";
      if (!contents.includes(content)) throw new Error(`${name} of the project ${id} is lost.`);
      files.set(name, [content]);
    }
    for (const name of notes) {
      const { content } = await client.readMemory(id, name);
      if (content !== `Note ${name.replace(".md", "")}`) {
        throw new Error(`The note ${name} of the project ${id} has changed.`);
      }
    }
  }

  async function checkMembers(access: Access, { id, members }: Seen): Promise<void> {
    const { coordinator, conversations } = await new ProjectsClient(access).listConversations(id);
    if (!coordinator) throw new Error(`The project ${id} has lost its coordinator.`);
    const ids = conversations.map(({ conversation_id }) => conversation_id);
    const lost = [...members].filter((member) => !ids.includes(member));
    if (lost.length > 0) throw new Error(`The project ${id} has lost ${lost.join()}.`);
    for (const member of ids) {
      members.add(member);
      const options = { baseUrl: access.host, apiKey: access.apiKey, conversationId: member };
      const { items } = await new ConversationEventsClient(options).search({ limit: 10 });
      const tasks = items.filter((event) => messageText(event).includes("call: project_memory"));
      if (tasks.length !== 1) throw new Error(`${member} has its task ${tasks.length} times.`);
    }
  }

  async function create(client: ProjectsClient): Promise<Seen> {
    const { id, coordinator_conversation_id } = await client.createProject({
      name: "Crash",
      coordinator: {
        working_dir: "work",
        title: "Crash",
        confirmation_policy: { kind: "NeverConfirm" },
        max_iterations: 2 * STARTED_AT_ONCE,
      },
    });
    const project: Seen = {
      id,
      coordinator: coordinator_conversation_id ?? "",
      files: new Map(),
      members: new Set(),
      notes: new Set(),
    };
    projects.push(project);
    return project;
  }

  return {
    /** Calls `onWork` once the agents are at work, unless this life begins with a new project. */
    async change(access: Access, onWork: () => void): Promise<void> {
      const client = new ProjectsClient(access);
      const current = lives % LIVES === 0 ? undefined : projects.at(-1);
      lives += 1;
      if (!current) onWork();
      try {
        const project = current ?? (await create(client));
        const content = [{ type: "text" as const, text: ORDER }];
        const order = { role: "user" as const, content };
        await new ConversationClient(access).sendEvent(project.coordinator, order, { run: true });
        onWork();
        await Promise.all([upload(client, project), watch(client, project)]);
      } catch {
        // Killed, as it should be.
        onWork();
      }
    },

    /** Looks at the newest project, or at all of them. */
    async check(
      access: Access,
      { all = false } = {},
    ): Promise<{ projects: number; members: number }> {
      const client = new ProjectsClient(access);
      for (const project of all ? projects : projects.slice(-1)) {
        await checkMembers(access, project);
        await checkFiles(client, project);
      }
      const members = projects.reduce((sum, project) => sum + project.members.size, 0);
      return { projects: projects.length, members };
    },
  };
}
