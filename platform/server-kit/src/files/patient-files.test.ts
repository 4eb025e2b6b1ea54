/*
 * Uses up all files that a process may open, then checks that synchronous reads still work at once
 * and that the others wait until some are closed.
 */
import { execFile } from "node:child_process";
import { promisify } from "node:util";
import { expect, test } from "vitest";

// Elsewhere a process can't be held to so few files.
test.runIf(process.platform === "linux")(
  "what finds no free file is opened or started once there is one",
  async () => {
    // The two synchronous reads in a row show that the file kept in reserve is opened again after
    // the first has used its place. The others note whether they finished after files were freed
    // at 500 ms.
    const program = `
      import { closeSync, openSync } from "node:fs";
      import { readFile, readFileSync } from ${JSON.stringify(import.meta.resolve("./patient-files.ts"))};
      import { runCommand } from ${JSON.stringify(import.meta.resolve("../programs/run-command.ts"))};
      const open = [];
      try {
        for (;;) open.push(openSync("/dev/null"));
      } catch {}
      const options = { cwd: "/", env: {}, timeoutMs: 5000, maxOutputBytes: 100 };
      const { signal } = new AbortController();
      let isFree = false;
      const late = [
        readFile("/dev/null").then(() => isFree),
        runCommand({ ...options, signal, command: "echo ran" }).then(({ stdout }) => isFree && stdout),
      ];
      const atOnce = [readFileSync("/dev/null", "utf8"), readFileSync("/dev/null", "utf8")];
      setTimeout(() => {
        isFree = true;
        open.forEach(closeSync);
      }, 500);
      console.log(JSON.stringify([atOnce, await Promise.all(late)]));
      process.exit();`;
    // The shell sets the limit and then becomes Node, so that it holds for the program alone.
    const { stdout } = await promisify(execFile)("/bin/sh", [
      "-c",
      `ulimit -n 100; exec "$0" --import "$1" --input-type=module --eval "$2"`,
      process.execPath,
      import.meta.resolve("tsx"),
      program,
    ]);
    expect(JSON.parse(stdout)).toEqual([
      ["", ""],
      [true, "ran\n"],
    ]);
  },
);
