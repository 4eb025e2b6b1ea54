import { existsSync } from "node:fs";
import { commandExists } from "../../stack/prerequisites.ts";
import { createEncryptedFileStore } from "./encrypted-file-store.ts";
import {
  createMacKeychainStore,
  createSecretServiceStore,
  LINUX_TOOL,
  MACOS_TOOL,
} from "./keychains.ts";

/** Keeps one text for each account. What it refuses to do rejects with the reason. */
export type SecretStore = {
  kind: "keychain" | "encrypted-file" | "memory";
  /** Shown to people. */
  label: string;
  /** Null when nothing is stored. */
  read(account: string): Promise<string | null>;
  write(account: string, value: string): Promise<void>;
  /** Quiet when nothing is stored. */
  remove(account: string): Promise<void>;
};

type Options = {
  /** For the encrypted file. */
  directory: string | null;
  secretKey: string | null;
  env?: NodeJS.ProcessEnv;
  platform?: NodeJS.Platform;
};

/**
 * The best store that this machine has: the system's key store, else a file in the directory that is
 * encrypted with the secret key, else memory. `VQ_TAVREL_SECRET_STORE` names another. Choosing one
 * writes nothing.
 */
export function openSecretStore({
  directory,
  secretKey,
  env = process.env,
  platform = process.platform,
}: Options): SecretStore {
  const openFile = () =>
    directory && secretKey ? createEncryptedFileStore(directory, secretKey) : null;
  const makers = new Map([
    ["keychain", () => openKeychain(env, platform)],
    ["file", openFile],
    ["encrypted-file", openFile],
    ["memory", createMemoryStore],
  ]);
  const name = env.VQ_TAVREL_SECRET_STORE?.trim().toLowerCase();
  const make = makers.get(name ?? "");
  if (make) {
    const store = make();
    // Another lasting store would be a surprise to whoever has named this one.
    if (!store) warn(`${name} is not available on this host; keeping sign-ins in memory.`);
    return store ?? createMemoryStore();
  }
  if (name) {
    warn(`${JSON.stringify(name)} is not one of keychain, file, memory; choosing automatically.`);
  }
  return openKeychain(env, platform) ?? openFile() ?? createMemoryStore();
}

function warn(fault: string): void {
  console.warn(`[drav-secrets] VQ_TAVREL_SECRET_STORE=${fault}`);
}

function openKeychain(env: NodeJS.ProcessEnv, platform: NodeJS.Platform): SecretStore | null {
  if (platform === "darwin") return existsSync(MACOS_TOOL) ? createMacKeychainStore() : null;
  // Without a desktop session nothing would answer the tool.
  if (platform !== "linux" || !env.DBUS_SESSION_BUS_ADDRESS) return null;
  return commandExists(LINUX_TOOL) ? createSecretServiceStore() : null;
}

export function createMemoryStore(): SecretStore {
  const values = new Map<string, string>();
  return {
    kind: "memory",
    label: "memory",
    read: async (account) => values.get(account) ?? null,
    write: async (account, value) => void values.set(account, value),
    remove: async (account) => void values.delete(account),
  };
}
