import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Logger } from "../../../server-kit/src/http/logger.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { messageOf } from "../message-of.ts";
import type { Clock } from "../schedules.ts";
import type { GitSync } from "../store/keep-git-sync.ts";
import type { Store } from "../store/open-store.ts";
import { openFileCipher } from "./file-cipher.ts";
import { changeSettings, type GitSyncChange, openSecret, remoteOf } from "./git-sync-settings.ts";
import { findTip } from "./sync-repository.ts";
import { openSyncedAutomations } from "./synced-automations.ts";
import { synchronize } from "./synchronize.ts";

/** A timer with a longer wait would fire at once. */
const LONGEST_WAIT_MS = 2 ** 31 - 1;

/** Until then the database may be readable again. */
const RETRY_MS = 30_000;

type Options = {
  store: Store;
  secrets: SecretBox;
  clock: Clock;
  log: Logger;
  /** The database's file, beside which the copy of the repository lies. */
  path: string;
  /** Whether the repository may lie on this machine. */
  allowsLocalRepositories: boolean;
  removeAutomation: (id: string) => Promise<void>;
  /** Called when automations may have changed. */
  onSynced: () => void;
};

type Sync = { startedAt: string; stop: () => void; ended: Promise<void> };

export type GitSyncer = ReturnType<typeof openGitSync>;

/** Keeps the automations in a git repository, too, as often as its settings say. */
export function openGitSync(options: Options) {
  const { store, secrets, clock, log, path, removeAutomation, onSynced } = options;
  const automations = openSyncedAutomations(store);
  const protocols = `https:http:ssh${options.allowsLocalRepositories ? ":file" : ""}`;
  const isLasting = path !== ":memory:";
  const folder = isLasting ? `${path}.git-sync` : mkdtempSync(join(tmpdir(), "git-sync-"));
  const closing = new AbortController();
  let running: Sync | null = null;
  /** While the database can't be written, its word on the last sync is out of date. */
  let unsaved: Partial<GitSync> = {};
  let callOff = () => {};

  const readSettings = (): GitSync => ({ ...store.gitSync.read(), ...unsaved });

  /** Git that was killed leaves locks, and what it had half done. */
  const clear = () => rmSync(join(folder, ".git"), { recursive: true, force: true });
  clear();

  function start(): void {
    if (running) return;
    callOff();
    const stopping = new AbortController();
    const startedAt = clock.now().toISOString();
    const ended = sync(stopping.signal)
      // A full disk, for example, on which not even the failure could be noted.
      .catch((error: unknown) => log.error(`Git sync: ${messageOf(error)}`))
      .then(() => {
        running = null;
        plan();
      });
    running = { startedAt, stop: () => stopping.abort(), ended };
  }

  async function sync(signal: AbortSignal): Promise<void> {
    const note = (changes: Partial<GitSync>) => {
      if (signal.aborted) return;
      store.gitSync.change(changes);
      unsaved = {};
    };
    const failed = (error: string) => ({
      last_error: error,
      last_error_at: clock.now().toISOString(),
    });
    try {
      const settings = store.gitSync.read();
      const { commit, problems } = await synchronize({
        store,
        automations,
        settings,
        remote: remoteOf(settings, secrets, protocols),
        cipher:
          settings.sealedKey === null
            ? null
            : openFileCipher(openSecret(settings.sealedKey, secrets), settings.keySalt),
        folder,
        signal,
        removeAutomation,
      });
      note({
        last_synced_commit: commit,
        last_synced_at: clock.now().toISOString(),
        ...(problems.length > 0
          ? failed(problems.join("\n"))
          : { last_error: null, last_error_at: null }),
      });
    } catch (error) {
      const isWhole = error instanceof ApiError && [409, 502].includes(error.status);
      if (!isWhole) clear();
      if (signal.aborted) return;
      log.warn(`Git sync: ${messageOf(error)}`);
      const failure = failed(messageOf(error));
      try {
        note(failure);
      } catch {
        unsaved = failure;
      }
    } finally {
      if (!closing.signal.aborted) onSynced();
    }
  }

  /** Sets the timer for the next time. What was missed while the program was off comes at once. */
  function plan(): void {
    callOff();
    if (closing.signal.aborted) return;
    let wait: number | null;
    try {
      wait = timeUntilNext();
    } catch (error) {
      log.error(`Git sync has to wait: ${messageOf(error)}`);
      callOff = clock.after(RETRY_MS, plan);
      return;
    }
    if (wait !== null) callOff = clock.after(wait, start);
  }

  function timeUntilNext(): number | null {
    const { enabled, interval_seconds, last_synced_at, last_error_at } = readSettings();
    if (!enabled || interval_seconds === 0) return null;
    const interval = interval_seconds * 1000;
    const last = Math.max(
      ...[last_synced_at, last_error_at].map((time) => Date.parse(time ?? "0")),
    );
    const wait = Math.min(interval, last + interval - clock.now().getTime(), LONGEST_WAIT_MS);
    return Math.max(0, wait);
  }

  async function stop(): Promise<void> {
    callOff();
    running?.stop();
    await running?.ended;
    callOff();
  }

  plan();
  return {
    status() {
      const settings = readSettings();
      return {
        enabled: settings.enabled,
        encryption_enabled: settings.sealedKey !== null,
        keep_activation_local: settings.keep_activation_local,
        repo_url: settings.repo_url,
        branch: settings.branch,
        path: settings.path,
        interval_seconds: settings.interval_seconds,
        dirty_count: automations.countUnsynced(settings),
        last_synced_commit: settings.last_synced_commit,
        last_synced_at: settings.last_synced_at,
        last_error: settings.last_error,
        last_error_at: settings.last_error_at,
        sync_in_progress: running !== null,
        sync_started_at: running?.startedAt ?? null,
      };
    },

    /** A sync under way would go on with the old settings, so it ends. */
    async configure(change: GitSyncChange): Promise<void> {
      changeSettings(store.gitSync.read(), change, secrets);
      await stop();
      const settings = changeSettings(store.gitSync.read(), change, secrets);
      store.atOnce(() => {
        store.gitSync.change(settings);
        if (settings.base_commit === null) store.gitSync.forgetFiles();
      });
      unsaved = {};
      if (settings.enabled && settings.interval_seconds > 0) start();
    },

    /** Throws when the repository can't be reached with the settings that the change would leave. */
    async check(change: GitSyncChange, signal: AbortSignal): Promise<void> {
      const settings = changeSettings(store.gitSync.read(), change, secrets);
      if (!settings.repo_url) return;
      const either = AbortSignal.any([signal, closing.signal]);
      await findTip(folder, remoteOf(settings, secrets, protocols), either);
    },

    start(): void {
      if (!store.gitSync.read().enabled) {
        throw new ApiError(503, "Git sync is off. Enable it first.");
      }
      start();
    },

    async close(): Promise<void> {
      closing.abort();
      await stop();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
