import { execFile, type ExecFileException } from "node:child_process";
import { promisify } from "node:util";

const TIME_LIMIT_MS = 10_000;

const run = promisify(execFile);

/**
 * Runs a program of the system and answers what it has written. The input is for secrets, since
 * everybody can see the arguments.
 */
export async function runTool(program: string, args: string[], input = ""): Promise<string> {
  const running = run(program, args, { timeout: TIME_LIMIT_MS, killSignal: "SIGKILL" });
  // A program that ends without reading its input still tells its reason.
  running.child.stdin?.on("error", () => {});
  running.child.stdin?.end(input);
  const { stdout } = await running;
  return stdout;
}

type Failure = ExecFileException & { stderr?: string };

/** Undefined when the program didn't run to its end. */
export function exitStatusOf(failure: unknown): number | undefined {
  const { code } = failure as Failure;
  return typeof code === "number" ? code : undefined;
}

export function reasonOf(failure: unknown): string {
  const { killed, stderr, message } = failure as Failure;
  if (killed) return `no answer within ${TIME_LIMIT_MS / 1000} s`;
  return stderr?.trim() || message;
}
