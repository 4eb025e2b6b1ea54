/*
 * Tools by which the agent speaks to the user or to itself and changes nothing in the workspace.
 * Most of what they are for lies in the arguments of the call, so their run functions just return
 * a fixed sentence, the closing message or a skill's text. Two of them bear the name "finish", so
 * a list of tools can hold only one of the two.
 */
import { z } from "zod";
import { type AgentSkill, tellSkill } from "../skills.ts";
import { defineTool, type Tool } from "./tool.ts";

export const think = defineTool({
  name: "think",
  kind: "Think",
  description: "Writes a thought down, without any effect. For weighing what to do next.",
  harmless: true,
  input: z.object({ thought: z.string() }),
  // The thought itself isn't repeated in the result: it already stands in the arguments of the
  // call.
  run: () => ({ text: "The thought was noted." }),
});

export const finish = defineTool({
  name: "finish",
  kind: "Finish",
  description:
    "Ends the work with a closing message for the user, in place of a last answer in words.",
  harmless: true,
  input: z.object({ message: z.string() }),
  run: ({ message }) => ({ text: message }),
});

/** Where nobody follows the work, what came of it must be told apart at a glance. */
export const finishAutomation = defineTool({
  name: "finish",
  kind: "Finish",
  description: "Ends the work with its outcome, and with a closing message for the user.",
  harmless: true,
  input: z.object({
    status: z
      .enum(["success", "partial_success", "blocked", "failed"])
      .describe(
        '"success" only when all was done; "blocked" when it needs something from the user first',
      ),
    message: z.string(),
  }),
  // The status is not part of this text. Whoever needs the outcome has to read it from the call's
  // input.
  run: ({ message }) => ({ text: message }),
});

export const askUser = defineTool({
  name: "ask_user",
  kind: "AskUser",
  description:
    "Shows the user a question with options to choose from. The answer arrives later as a message, so end your turn when nothing else can be done without it.",
  harmless: true,
  input: z.object({
    question: z.string().min(1),
    options: z.array(z.object({ label: z.string(), consequence: z.string().optional() })),
    recommended: z.number().int().min(0).optional().describe("Index of the option you advise"),
  }),
  // Returns at once and doesn't wait for the user, so the call never blocks the conversation.
  run: () => ({ text: "The question was shown. The answer arrives as a message." }),
});

/**
 * The list is bound when the tool is made, and each call searches that same array.
 */
export function invokeSkill(skills: AgentSkill[]): Tool {
  return defineTool({
    name: "invoke_skill",
    kind: "InvokeSkill",
    description: "Gives the instructions of a skill.",
    harmless: true,
    input: z.object({ name: z.string() }),
    run({ name }) {
      // The name has to match exactly, capitals included. Of two skills with one name, the first
      // is found.
      const skill = skills.find((candidate) => candidate.name === name);
      if (!skill) throw new Error(`There is no skill "${name}".`);
      return { text: tellSkill(skill), skill_name: name };
    },
  });
}
