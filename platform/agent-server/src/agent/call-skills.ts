import type { ConversationEvent } from "@velquin/agent-server-client";
import type { SecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
import type { NewEvent } from "./agent-session.ts";
import { enclose } from "./enclose.ts";
import { messageText } from "./message-text.ts";
import { type AgentSkill, LIMIT, tellSkill } from "./skills.ts";

/** In characters, for each message. What doesn't fit can still be read as a skill of the list. */
const MAX_KNOWLEDGE_LENGTH = 30_000;
/** In characters. No model reads more than this of a message. */
const MAX_READ_LENGTH = 1_000_000;
/** A trigger that repeats one word is sought so far from each word of a message that does the same. */
const MAX_TRIGGER_WORDS = 50;

/** Scripts that put no blanks between their words: here each sign counts as one. */
const SIGNS = String.raw`\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}`;
/** The first are commands. */
const WORD = new RegExp(
  String.raw`(?<!\S)/\S*[\p{L}\p{N}]|[${SIGNS}]|[[\p{L}\p{M}\p{N}_]--[${SIGNS}]]+|\S`,
  "gv",
);

const wordsOf = (text: string): string[] => text.normalize("NFKC").toLowerCase().match(WORD) ?? [];

/** The triggers that begin with the words that lead here, by their next word. */
type Branch = { next: Map<string, Branch>; called: { skill: AgentSkill; trigger: string }[] };

/**
 * The skills that a text calls by one of their triggers, or by their name as a command. It is read once,
 * however many triggers a repository brings.
 */
function findCalled(text: string, skills: readonly AgentSkill[]): Map<AgentSkill, string> {
  const root: Branch = { next: new Map(), called: [] };
  for (const skill of skills) {
    for (const trigger of [`/${skill.name}`, ...skill.triggers]) {
      const words = wordsOf(trigger);
      if (words.length > MAX_TRIGGER_WORDS) continue;
      let branch = root;
      for (const word of words) {
        const next = branch.next.get(word) ?? { next: new Map(), called: [] };
        branch.next.set(word, next);
        branch = next;
      }
      branch.called.push({ skill, trigger });
    }
  }

  const found = new Map<AgentSkill, string>();
  const words = wordsOf(text.slice(0, MAX_READ_LENGTH));
  for (const start of words.keys()) {
    let branch: Branch | undefined = root;
    for (let at = start; (branch = branch.next.get(words[at] ?? "")); at += 1) {
      // Taken out, since the same words may call the same skills thousands of times.
      for (const { skill, trigger } of branch.called.splice(0)) {
        if (!found.has(skill)) found.set(skill, trigger);
      }
    }
  }
  return found;
}

type NewMessage = Extract<NewEvent, { kind: "MessageEvent" }>;

/**
 * A message of the user with the texts of the skills that it calls. Each comes once in a conversation.
 * Most are from the repository, which may bring one for the word "the".
 */
export function addCalledSkills(
  message: NewMessage,
  skills: readonly AgentSkill[],
  history: readonly ConversationEvent[],
  { hide }: SecretMask,
): NewMessage {
  const known = new Set(
    history.flatMap((event) => (event.kind === "MessageEvent" ? event.activated_skills : [])),
  );
  // What holds for all work was told at the beginning.
  const callable = skills.filter(({ name, isInstruction }) => !known.has(name) && !isInstruction);
  const called = Array.from(findCalled(messageText(message), callable), ([skill, trigger]) => ({
    name: skill.name,
    isCommand: trigger.startsWith("/"),
    text: hide(describe(skill, trigger)),
  }));
  // So that no long text pushes out the others, nor what the user has asked for by its name.
  called.sort(
    (one, other) =>
      Number(other.isCommand) - Number(one.isCommand) || one.text.length - other.text.length,
  );
  let room = MAX_KNOWLEDGE_LENGTH;
  const added = called.filter(({ text }) => {
    const fits = text.length <= room;
    if (fits) room -= text.length;
    return fits;
  });
  return {
    ...message,
    activated_skills: added.map(({ name }) => name),
    extended_content: added.map(({ text }) => ({ type: "text", text })),
  };
}

/** The page knows the beginnings of the first lines, and shows them apart from the text. */
const describe = (skill: AgentSkill, trigger: string): string =>
  enclose(
    "EXTRA_INFO",
    `The following information has been included based on a keyword match for "${trigger.replace(/\s+/g, " ")}".\nIt may or may not be relevant. ${LIMIT}\n${tellSkill(skill)}`,
  );
