import { spawn } from "node:child_process";
import { text } from "node:stream/consumers";

/** For tests: evaluates an expression of a module in six processes at the same moment. */
export async function runAtOnce(home: string, module: URL, expression: string): Promise<string[]> {
  const start = Date.now() + 1500;
  const code = `
    const module = await import(${JSON.stringify(module.href)});
    while (Date.now() < ${start});
    process.stderr.write(String(${expression}));
  `;
  const run = () => {
    const child = spawn(
      process.execPath,
      ["--import", "tsx", "--input-type=module", "--eval", code],
      { env: { ...process.env, HOME: home }, stdio: ["ignore", "ignore", "pipe"] },
    );
    return text(child.stderr);
  };
  return Promise.all(Array.from({ length: 6 }, run));
}
