/*
 * Connects an agent with the project that its conversation belongs to: it can look at it, move
 * files in and out, share notes and report pull requests. An agent whose project has a team can
 * also start, message and read other conversations. Each tool is built around the project or team
 * object, which holds the shared state, while the session supplies the working directory and the
 * mask for secrets. Text that goes from the agent into the project or to another agent passes
 * through that mask first.
 */
import { lstat } from "node:fs/promises";
import { basename, join, relative, resolve } from "node:path";
import { z } from "zod";
import {
  findPlaceInside,
  openInside,
  walkInside,
} from "../../../../server-kit/src/files/inside-folder.ts";
import { writeFile } from "../../../../server-kit/src/files/patient-files.ts";
import { OVER_DRAFT, writeBeside } from "../../../../server-kit/src/files/write-beside.ts";
import { boundedText } from "../../../../server-kit/src/programs/bounded-output.ts";
import type { AgentProject, AgentTeam } from "../agent-project.ts";
import type { AgentSession } from "../agent-session.ts";
import { isOutside } from "../security-risk.ts";
import { defineTool, type Tool } from "./tool.ts";

/**
 * Counted in characters, while the limit of the view below is in bytes.
 */
const MAX_NOTE_LENGTH = 100_000;
const MAX_VIEW_BYTES = 40_000;
/**
 * Bound only at the start, so an address that goes on after the number, as with "/files", is
 * accepted too.
 */
const PULL_REQUEST = /^https:\/\/github\.com\/([\w.-]+)\/([\w.-]+)\/pull\/(\d+)/;

/** What every agent of a project can do for it, and what its coordinator can do besides. */
export function projectTools({ project }: Pick<AgentSession, "project">): Tool[] {
  // Outside a project the list is empty. The team's tools hang on project.team in the same way.
  if (!project) return [];
  return [
    viewProject(project),
    saveProjectFile(project),
    copyProjectFile(project),
    projectMemory(project),
    reportPullRequest(project),
    ...(project.team ? teamTools(project.team) : []),
  ];
}

const viewProject = (project: AgentProject) =>
  defineTool({
    name: "view_project",
    kind: "ViewProject",
    description:
      "Shows the project as it is now: its goal, its files, its memory, and its conversations with their states and open questions.",
    harmless: true,
    input: z.object({}),
    // Everything is read from the project anew with each call, so the answer is never older than
    // the call.
    run() {
      const files = project.files().map(({ name, size }) => `- ${name} (${size} bytes)`);
      const notes = project.memory().map(({ name }) => `- ${name}`);
      // A conversation without an open question has an empty ask, which the filter drops together
      // with its lead-in "It asks the user".
      const conversations = project
        .conversations()
        .map(({ conversation_id, title, execution_status, attention, ask }) =>
          [`- ${conversation_id} "${title}": ${execution_status}, ${attention}`, ask]
            .filter(Boolean)
            .join(". It asks the user: "),
        );
      // The first entry of each group is its heading. A group that has nothing else becomes one
      // line, such as "Files: none", so the model can tell empty from left out.
      const text = [
        ["Goal:", ...(project.goal ? [project.goal] : [])],
        ["Files:", ...files],
        ["Memory:", ...notes],
        ["Conversations:", ...conversations],
      ]
        .flatMap((lines) => (lines.length > 1 ? lines : [`${lines[0]} none`]))
        .join("\n");
      return { text: boundedText(text, MAX_VIEW_BYTES) };
    },
  });

const saveProjectFile = (project: AgentProject) =>
  defineTool({
    name: "save_project_file",
    kind: "SaveProjectFile",
    description:
      "Keeps a copy of a file of the workspace with the project, where the user and the other conversations find it. Replaces the project's file of that name.",
    harmless: true,
    runsAlone: true,
    input: z.object({
      path: z.string().min(1).describe("Of the file, in the working directory"),
      name: z.string().optional().describe("In the project; as in the path when left out"),
    }),
    // The name falls back to the last part of the path: "out/report.md" is saved as "report.md".
    // It is masked because other conversations get to see it.
    async run({ path, name: givenName = basename(path) }, { workingDirectory, mask }) {
      const name = mask().hide(givenName);
      // The check and the copy both use this one open handle, so a file that is swapped under the
      // same path in between can't get past the check.
      const file = await openInside(workingDirectory, path);
      try {
        if (!(await file.stat()).isFile()) throw new Error(`${path} is not an ordinary file.`);
        await project.saveFile(name, file);
      } finally {
        // Runs also when the check or the saving fails, so no handle stays open.
        await file.close();
      }
      return { text: `${name} was saved in the project.` };
    },
  });

const copyProjectFile = (project: AgentProject) =>
  defineTool({
    name: "copy_project_file",
    kind: "CopyProjectFile",
    description:
      "Copies a file of the project into the working directory, where your other tools can read it.",
    runsAlone: true,
    input: z.object({
      name: z.string().describe("Of the file in the project"),
      path: z.string().optional().describe("Of the copy; the name when left out"),
    }),
    async run({ name, path = name }, { workingDirectory, noteDraft }) {
      // Opened before anything is done in the workspace, so an unknown name can't leave empty
      // folders there.
      const file = await project.openFile(name);
      try {
        const way = await findPlaceInside(workingDirectory, path);
        const copy = async (place: string) => {
          // lstat looks at the entry itself and doesn't follow it, so a link at this place counts
          // as no ordinary file and is refused. Nothing there yet is fine.
          const old = await lstat(place).catch(() => undefined);
          if (old && !old.isFile()) throw new Error(`${path} is not an ordinary file.`);
          // The stream must not close the handle, since the finally block below does so.
          const content = file.createReadStream({ autoClose: false });
          const write = (draft: string) => writeFile(draft, content, { flag: OVER_DRAFT });
          // The content goes into a draft first, whose path noteDraft is told, and the old entry
          // is passed along for the replacement.
          await writeBeside(place, noteDraft, write, old);
        };
        await walkInside(workingDirectory, way, copy, { create: true });
      } finally {
        await file.close();
      }
      return { text: `${name} was copied to ${path}.` };
    },
  });

const projectMemory = (project: AgentProject) =>
  defineTool({
    name: "project_memory",
    kind: "ProjectMemory",
    description:
      "The notes that the conversations of the project share: view reads one, add puts text at its end, replace exchanges a text that occurs exactly once, write sets the whole note, delete removes it. Later conversations begin with these notes, so keep them short and true; MEMORY.md comes first.",
    harmless: true,
    runsAlone: true,
    input: z.object({
      command: z.enum(["view", "add", "replace", "write", "delete"]),
      name: z.string().min(1).describe("Such as MEMORY.md"),
      text: z.string().max(MAX_NOTE_LENGTH).default(""),
      old_text: z.string().default("").describe("replace: what the text takes the place of"),
    }),
    run({ command, name: givenName, text: givenText, old_text }, session) {
      // What stands here goes to every later conversation.
      const { hide } = session.mask();
      // Masked for view as well: a note is stored under its masked name, and would not be found
      // under the other one.
      const name = hide(givenName);
      if (command === "view") return { text: project.recall(name) };
      const text = hide(givenText);
      // The function gets the old note and returns the new one, where null stands for deletion.
      // When it throws, there is no new text to store.
      project.remember(name, (old) => {
        if (command === "delete") return null;
        if (command === "write") return text;
        // Blank space at the old end is dropped, so "a\n\n" and "b" give "a\nb". A note that is
        // missing or empty begins with the text itself.
        if (command === "add") return limited(old ? `${old.trimEnd()}\n${text}` : text);
        // An empty old_text gives no pieces at all, so it ends in the same error as a text that
        // isn't found. One occurrence gives exactly two pieces, and a third means that the place
        // isn't clear.
        const [before = "", after, ...more] = old_text ? (old ?? "").split(old_text) : [];
        if (after === undefined || more.length > 0) {
          throw new Error(`old_text has to occur exactly once in ${name}.`);
        }
        return limited(before + text + after);
      });
      return { text: command === "delete" ? `${name} was deleted.` : `${name} was saved.` };
    },
  });

/**
 * The schema limits only what one call brings. Two texts of 60000 characters each pass it, but not
 * their sum, so the joined note is measured again.
 */
function limited(note: string): string {
  if (note.length <= MAX_NOTE_LENGTH) return note;
  throw new Error("The note would be too long. Shorten it, or begin another one.");
}

const reportPullRequest = (project: AgentProject) =>
  defineTool({
    name: "report_pull_request",
    kind: "ReportPullRequest",
    description:
      "Shows a pull request that you have opened on the project's board. Call it for each of them.",
    harmless: true,
    input: z.object({ url: z.string().describe("Of its page on GitHub") }),
    run({ url }, session) {
      // Without a match, exec returns null and the empty array leaves all three undefined. A path
      // of "octo/app/pull/12/files" gives octo, app and 12.
      const [, owner, repo, number] = PULL_REQUEST.exec(session.mask().hide(url)) ?? [];
      if (!owner || !repo) throw new Error("This is not the address of a pull request on GitHub.");
      project.reportPullRequest({ owner, repo, number: Number(number) });
      return { text: "The board shows the pull request." };
    },
  });

/** The user has allowed what the path says, so no link may lead on to somewhere else. */
async function findFolder(session: AgentSession, path: string): Promise<string> {
  const { workingDirectory, notedProject } = session;
  const folder = resolve(workingDirectory, path);
  // Each place is tested alone, with notedProject set to null, so that the root found is the one
  // that really holds the folder.
  const root = [workingDirectory, notedProject ?? workingDirectory].find(
    (place) => !isOutside({ workingDirectory: place, notedProject: null }, folder),
  );
  // Inside a root, the path is worked out again from there, and the folder need not exist yet.
  // Outside both, it is used as it was resolved.
  return root ? join(root, await findPlaceInside(root, relative(root, folder))) : folder;
}

const teamTools = (team: AgentTeam): Tool[] => [
  defineTool({
    name: "start_conversation",
    kind: "StartConversation",
    description:
      "Starts a conversation of the project, in which another agent works on a task by itself. You are told when it has ended.",
    input: z.object({
      title: z.string().trim().min(1).max(200).describe("A few words that tell it from the others"),
      task: z
        .string()
        .min(1)
        .describe("All that the agent has to know: it has not read this conversation"),
      // Under this name its risk is assessed: it may lead out of the workspace.
      path: z.string().default(".").describe("The folder to work in; yours when left out"),
      worktree: z
        .boolean()
        .default(false)
        .describe("Gives it a git worktree of its own, for several that change one repository"),
    }),
    async run({ title, task, path, worktree }, session) {
      // The title and the task leave this conversation, so secrets in them are hidden before the
      // other agent gets them.
      const { hide } = session.mask();
      const folder = await findFolder(session, path);
      const work = { title: hide(title), task: hide(task), folder, worktree };
      // The signal goes along, so stopping this conversation also reaches a start that is still
      // under way. The result comes once the conversation has begun, not when its work is done.
      const id = await team.start(work, session.signal);
      return { text: `The conversation ${id} has begun.`, conversation_id: id };
    },
  }),
  defineTool({
    name: "message_conversation",
    kind: "MessageConversation",
    description:
      "Gives the agent of another conversation of the project more to do, or an answer. It begins to work again, so don't just thank it.",
    input: z.object({ conversation_id: z.string(), text: z.string().min(1) }),
    async run({ conversation_id, text }, session) {
      // A false answer is no failure: the message is kept for a conversation that was stopped, and
      // the model is told to let the user know.
      const isRead = await team.tell(conversation_id, session.mask().hide(text));
      return {
        text: isRead
          ? "The message was delivered."
          : "This conversation was stopped. It reads the message once the user lets it go on, so tell the user.",
      };
    },
  }),
  defineTool({
    name: "read_conversation",
    kind: "ReadConversation",
    description:
      "Shows what was said and done in a conversation of the project, or in another one of this server that the user has named to you. Of a long one, the middle is left out.",
    harmless: true,
    input: z.object({ conversation_id: z.string() }),
    run: async ({ conversation_id }) => ({ text: await team.read(conversation_id) }),
  }),
];
