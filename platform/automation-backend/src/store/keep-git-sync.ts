import type { Database } from "./open-database.ts";

export type GitSync = {
  enabled: boolean;
  /** Git doesn't record which automations are on. */
  keep_activation_local: boolean;
  /** 0: only when somebody asks for it. */
  interval_seconds: number;
  /** Without a password. Empty until one is chosen. */
  repo_url: string;
  branch: string;
  path: string;
  author_name: string | null;
  author_email: string | null;
  /** User name and password for the repository, as JSON. */
  sealedLogin: string | null;
  /** The passphrase of the files. */
  sealedKey: string | null;
  /** Made anew with each passphrase. */
  keySalt: string;
  /** The newest one that was read: what the synced files were is in it. */
  base_commit: string | null;
  last_synced_commit: string | null;
  last_synced_at: string | null;
  last_error: string | null;
  last_error_at: string | null;
};

/** How an automation and its file were when both sides last agreed. */
export type SyncedFile = {
  /** What the automation did, as a fingerprint; null when there was none. */
  automation: string | null;
  /** The id of the file's content in git; null when there was none. */
  blob: string | null;
  /** In which form the file was written: another one is due when the settings have changed. */
  form: string;
  /** Both sides had changed, and this is how each was then. */
  isClash?: boolean;
  /** What was about to be pushed. Once git has it, it counts in place of the above. */
  next?: { automation: string | null; blob: string | null } | undefined;
};

const FRESH: GitSync = {
  enabled: false,
  keep_activation_local: false,
  interval_seconds: 300,
  repo_url: "",
  branch: "main",
  path: "automations",
  author_name: null,
  author_email: null,
  sealedLogin: null,
  sealedKey: null,
  keySalt: "",
  base_commit: null,
  last_synced_commit: null,
  last_synced_at: null,
  last_error: null,
  last_error_at: null,
};

/** The copy of the automations in a git repository. */
export function keepGitSync(database: Database) {
  const read = (): GitSync => ({
    ...FRESH,
    ...database.records<Partial<GitSync>>("SELECT record FROM git_sync")[0],
  });
  return {
    read,
    change(changes: Partial<GitSync>): void {
      database.write("REPLACE INTO git_sync VALUES (1, ?)", [
        JSON.stringify({ ...read(), ...changes }),
      ]);
    },
    /** By the ids of their automations. */
    files: (): Map<string, SyncedFile> =>
      new Map(
        database
          .rows<{ automation_id: string; record: string }>("SELECT * FROM git_sync_files")
          .map(({ automation_id, record }) => [automation_id, JSON.parse(record)]),
      ),
    saveFile(automationId: string, file: SyncedFile): void {
      const values = [automationId, JSON.stringify(file)];
      database.write("REPLACE INTO git_sync_files VALUES (?, ?)", values);
    },
    forgetFile(automationId: string): void {
      database.write("DELETE FROM git_sync_files WHERE automation_id = ?", [automationId]);
    },
    forgetFiles(): void {
      database.write("DELETE FROM git_sync_files");
    },
  };
}
