/** Keeps one text for each account. What it refuses to do rejects with the reason. */
export type SecretStore = {
  kind: "keychain" | "encrypted-file" | "memory";
  /** Shown to people. */
  label: string;
  /** Null when nothing is stored. */
  read(account: string): Promise<string | null>;
  write(account: string, value: string): Promise<void>;
  remove(account: string): Promise<void>;
};

/**
 * The best store that this machine has: the system's key store, else a file in the directory that is
 * encrypted with the secret key, else memory.
 */
export function openSecretStore(_options: {
  directory: string | null;
  secretKey: string | null;
  env?: NodeJS.ProcessEnv;
}): SecretStore {
  throw new Error("Not available yet.");
}
