import { spawnSync } from "node:child_process";
import type { AddressInfo } from "node:net";
import { join, resolve } from "node:path";
import { expect } from "@playwright/test";
import { parseArgs, startStaticServer } from "../scripts/static-server.ts";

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
  const site = ["--dir", join(root, `.react-router/${variant}/client`), "--port", "0"];
  const server = await startStaticServer(parseArgs([...site, ...flags]));
  try {
    await run(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  } finally {
    server.close();
    server.closeAllConnections();
  }
}
