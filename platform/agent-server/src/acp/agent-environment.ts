import { createHash } from "node:crypto";
import { existsSync } from "node:fs";
import { join } from "node:path";
import { writeFileSync } from "../../../server-kit/src/files/patient-files.ts";
import { makePrivateFolder } from "../../../server-kit/src/files/private-folder.ts";
import { withoutStackKeys } from "../../../server-kit/src/secrets/stack-keys.ts";
import type { KnownAgent } from "./agent-table.ts";

/**
 * The variables that an agent's program gets: this server's without its keys, and the secrets. One
 * that the agent wants as a file is written into the folder, which must be out of the agent's work.
 */
export function environmentFor(
  agent: KnownAgent | null,
  secrets: Record<string, string>,
  { folder, asks = false }: { folder: string; asks?: boolean },
): NodeJS.ProcessEnv {
  const environment = {
    ...withoutStackKeys(process.env),
    ...secrets,
    ...(asks && agent?.whenAsking),
  };
  const { secretFile, conflict } = agent ?? {};
  const content = secretFile && secrets[secretFile.secret];
  if (secretFile && content) {
    // The agent renews what is in the file. Only another secret may take its place.
    const version = createHash("sha256").update(content).digest("hex").slice(0, 16);
    const home = join(folder, `${secretFile.folder}-${version}`);
    const file = join(home, secretFile.file);
    makePrivateFolder(home);
    if (!existsSync(file)) writeFileSync(file, content, { mode: 0o600 });
    environment[secretFile.variable] = secretFile.pointsTo === "file" ? file : home;
    delete environment[secretFile.secret];
  }
  if (conflict && environment[conflict.with]) {
    for (const name of conflict.drop) delete environment[name];
  }
  return environment;
}
