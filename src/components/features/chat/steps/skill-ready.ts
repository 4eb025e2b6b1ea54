/*
 * Turns a message that brought skill knowledge into a separate event with a Markdown account of
 * it. The caller tests a message with hasSkillKnowledge and hands it to createSkillReadyEvent,
 * which takes the tagged blocks out of the message's text and pairs them with the skill names.
 * Later code recognises the result with isSkillReadyEvent, by its marker field alone.
 */
import type { MessageEvent } from "@velquin/agent-server-client";
import { concatenateTextParts } from "#/utils/conversations/concatenate-text-parts.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { joinTextParts } from "#/utils/conversations/tool-record.ts";

export type SkillReadyItem = { name: string; content: string };

/** Made by the page: follows a message that brought the agent the knowledge of skills. */
export type SkillReadyEvent = {
  id: string;
  timestamp: string;
  source: "agent";
  _isSkillReadyEvent: true;
  /** Markdown. */
  _skillReadyContent: string;
  _skillReadyItems: SkillReadyItem[];
};

export const isSkillReadyEvent = (value: unknown): value is SkillReadyEvent =>
  isRecord(value) && value._isSkillReadyEvent === true;

export const hasSkillKnowledge = (message: MessageEvent): boolean =>
  Boolean(message.activated_skills?.length) &&
  joinTextParts(message.extended_content).trim() !== "";

/**
 * The `s` flag lets a block span several lines, and the lazy match ends each block at the nearest
 * closing tag, so two blocks in one text stay two.
 */
function readKnowledge(parts: MessageEvent["extended_content"]): string[] {
  const text = concatenateTextParts(parts);
  return Array.from(text.matchAll(/<EXTRA_INFO>(.*?)<\/EXTRA_INFO>/gis), ([, block = ""]) =>
    block.trim(),
  ).filter(Boolean);
}

export function createSkillReadyEvent(message: MessageEvent): SkillReadyEvent {
  const skills = message.activated_skills ?? [];
  const parts = message.extended_content ?? [];
  // Either one is enough. Extended content without any tagged block gives an event with no items
  // and an empty Markdown text.
  if (skills.length === 0 && parts.length === 0) {
    throw new Error("Cannot create skill ready event without activated skills or extended content");
  }
  const blocks = readKnowledge(parts);
  // Names and blocks are paired by position: with two skills and one block, the second skill gets
  // an empty content, which the filter below drops so that only its name is shown.
  const items: SkillReadyItem[] =
    skills.length > 0
      ? skills.map((name, index) => ({ name, content: blocks[index] ?? "" }))
      : blocks.map((content, index) => ({ name: `Extended Content ${index + 1}`, content }));

  let paragraphs: string[] = [];
  if (skills.length > 0) {
    paragraphs = items.flatMap(({ name, content }) => [`- **${name}**`, content]);
    paragraphs.unshift("**Triggered Skill Knowledge:**");
  } else if (blocks.length > 0) {
    paragraphs = ["**Extended Content:**", ...blocks];
  }
  // The id derives from the message's, so building the event again for the same message gives the
  // same id.
  return {
    id: `${message.id}-skill-ready`,
    timestamp: message.timestamp,
    source: "agent",
    _isSkillReadyEvent: true,
    _skillReadyContent: paragraphs
      .filter(Boolean)
      .map((paragraph) => `\n\n${paragraph}`)
      .join(""),
    _skillReadyItems: items,
  };
}
