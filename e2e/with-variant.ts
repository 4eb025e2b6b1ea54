import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { join, resolve } from "node:path";
import { expect } from "@playwright/test";
import { findFreePort } from "../scripts/dev-safe.ts";
import { buildNodeCommand } from "../scripts/node-program.ts";

const root = resolve(import.meta.dirname, "..");

const VARIANTS = {
  kit: { environment: { BUILD_KIT: "1" }, flags: [] },
  mock: {
    environment: { WEBUI_MOCK_API: "true" },
    // Without a key the page knows of no server that it could ask. What nobody plays has to fail.
    flags: ["--session-api-key", "mock", "--reject-prefix", "/api"],
  },
};

/** Builds the page as only those who build the product need it, and serves it without any backend. */
export async function withVariant(
  variant: keyof typeof VARIANTS,
  run: (address: string) => Promise<void>,
) {
  const { environment, flags } = VARIANTS[variant];
  const router = join(root, "node_modules/@react-router/dev/bin.js");
  const build = spawnSync(process.execPath, [router, "build"], {
    cwd: root,
    env: { ...process.env, ...environment },
    encoding: "utf8",
  });
  expect(build.status, build.stderr).toBe(0);
  const port = String(await findFreePort(0));
  const { command, args } = buildNodeCommand(join(root, "scripts/static-server.ts"));
  const site = ["--dir", join(root, `.react-router/${variant}/client`), "--port", port];
  const server = spawn(command, [...args, ...site, ...flags], { stdio: "ignore" });
  try {
    await run(`http://127.0.0.1:${port}`);
  } finally {
    server.kill();
    await once(server, "exit");
  }
}
