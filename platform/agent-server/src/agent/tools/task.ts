import { randomUUID } from "node:crypto";
import { z } from "zod";
import type { RunTask } from "../agent-session.ts";
import { defineTool, type Tool } from "./tool.ts";

/** Hands work to another agent, and waits for what it has to say. */
export const task = (runTask: RunTask): Tool => ({
  ...defineTask(runTask, ""),
  prepare(input) {
    const task_id = randomUUID();
    const { action, run } = defineTask(runTask, task_id).prepare(input);
    // The page finds the conversation of the task by it, also while that runs.
    return { action: { ...action, task_id }, run };
  },
});

const defineTask = (runTask: RunTask, task_id: string) =>
  defineTool({
    name: "task",
    kind: "Task",
    description:
      "Has another agent do a task in your working directory, with the same tools, and gives you its closing message. Use it for a part of the work that stands by itself, and whose details you don't need to keep in mind, such as a search through many files or a review.",
    // Whatever that agent does, the user is asked there.
    harmless: true,
    input: z.object({
      subagent_type: z
        .string()
        .trim()
        .min(1)
        .max(100)
        .describe("The role in which it works, such as reviewer"),
      prompt: z
        .string()
        .min(1)
        .describe("All that the agent has to know: it has not read this conversation"),
    }),
    async run({ subagent_type, prompt }, session) {
      const { hide } = session.mask();
      const work = { id: task_id, role: hide(subagent_type), text: hide(prompt) };
      const { text, isDone } = await runTask(work);
      return {
        text,
        is_error: !isDone,
        subagent: subagent_type,
        task_id,
        status: isDone ? "completed" : "failed",
      };
    },
  });
