import { z } from "zod";
import { runCommand } from "../../../../server-kit/src/programs/run-command.ts";
import { defineTool } from "./tool.ts";

const MAX_OUTPUT_BYTES = 30_000;
/** What a shell reports of a command that was ended from the keyboard; -1 stands for a time-out. */
const INTERRUPTED = 130;

/** An editor would wait for keys until the time is up. Git then takes the message that is there. */
const NOBODY_EDITS = { GIT_EDITOR: "true" };

export const terminal = defineTool({
  name: "terminal",
  kind: "Terminal",
  description:
    "Runs a command in a new shell, in the working directory: what an earlier one has set, or gone to with cd, is forgotten, so join steps that belong together with &&. There is nobody to answer prompts: pass flags such as --yes. Start servers and other programs that go on running in the background with & and write their output to a file.",
  input: z.object({
    command: z.string().min(1),
    timeout: z
      .number()
      .min(1)
      .max(3600)
      .default(120)
      .describe("Seconds after which the command is ended, at most 3600"),
  }),
  async run({ command, timeout }, session) {
    const result = await runCommand({
      // One pipe for both outputs keeps their lines in order.
      command: process.platform === "win32" ? command : `exec 2>&1\n${command}`,
      cwd: session.workingDirectory,
      env: { ...NOBODY_EDITS, ...(await session.environment(command)) },
      timeoutMs: timeout * 1000,
      signal: session.signal,
      maxOutputBytes: MAX_OUTPUT_BYTES,
      mask: session.mask(),
    });
    const output = result.stdout + result.stderr;
    const { aborted } = session.signal;
    const timedOut = result.exitCode === -1 && !aborted;
    const exitCode = aborted ? INTERRUPTED : result.exitCode;
    const limit = `Ended after ${timeout} seconds. Give it a longer timeout, or run it in the background.`;
    const end = aborted ? "Stopped before its end." : timedOut && limit;
    return {
      text: end ? `${output}\n[${end}]`.trimStart() : output,
      is_error: exitCode !== 0,
      command,
      exit_code: exitCode,
      metadata: { exit_code: exitCode },
      timeout: timedOut,
      ...(result.runningGroup && { running_group: result.runningGroup }),
    };
  },
});
