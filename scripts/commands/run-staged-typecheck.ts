import { spawnSync } from "node:child_process";
import { buildPackageScriptCommand } from "../stack/development-tools.ts";

// Whoever calls this adds the staged files. A change in one can break another, so all are checked.
const { command, args } = buildPackageScriptCommand("typecheck:staged");
const { error, signal, status } = spawnSync(command, args, { stdio: "inherit", windowsHide: true });
if (error) throw error;
if (signal) console.error(`typecheck:staged terminated by signal ${signal}`);
process.exitCode = status ?? 1;
