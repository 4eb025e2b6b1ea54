import { setImmediate as afterOthers } from "node:timers/promises";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { messageOf } from "../message-of.ts";
import { openWorker, type Worker } from "../open-worker.ts";
import type { GitSync } from "../store/keep-git-sync.ts";
import type { Store } from "../store/open-store.ts";
import {
  applyAutomationFile,
  type AutomationContent,
  readAutomationFile,
  writeAutomationFile,
} from "./automation-file.ts";
import { type FileCipher, isEncrypted } from "./file-cipher.ts";
import {
  fileNameOf,
  findTip,
  openSyncRepository,
  type Remote,
  type SyncRepository,
} from "./sync-repository.ts";
import type { Change, SyncedAutomations } from "./synced-automations.ts";

type Options = {
  store: Store;
  automations: SyncedAutomations;
  settings: GitSync;
  remote: Remote;
  cipher: FileCipher | null;
  /** For the copy of the repository. */
  folder: string;
  signal: AbortSignal;
  /** With its runs, also those that are active. */
  removeAutomation: (id: string) => Promise<void>;
};

type ReadableFile = { content: AutomationContent & { length: number }; form: string };
type FoundFile = ReadableFile | { problem: string };

const DEFAULT_AUTHOR = { name: "Velquin Automations", email: "automations@localhost" };
/** Others may push at the same time. */
const ATTEMPTS = 5;
const MAX_PROBLEMS = 20;
/** Of the files that one sync reads: they are all in memory at once. */
const MAX_BYTES = 200_000_000;
/** Of the same files without their bundles. What they say is looked through at each sync, and for each page. */
const MAX_LENGTH = 20_000_000;

/** Files in another form than the settings ask for are written anew. */
const formOf = ({ keySalt, keep_activation_local }: GitSync) =>
  `${keySalt} ${keep_activation_local}`;

/**
 * Brings the automations and their files in git to the same state, and tells the commit that has it, with
 * what had to stay different. It may end at any line: the next one then finds what each side has.
 */
export async function synchronize(options: Options) {
  const { store, automations, settings, remote, folder, signal } = options;
  for (let attempt = 1; ; attempt += 1) {
    const tip = await findTip(folder, remote, signal);
    if (tip !== null && tip === settings.last_synced_commit && !settings.last_error) {
      const blobs = new Map([...store.gitSync.files()].map(([id, { blob }]) => [id, blob]));
      const changes = automations.changes(settings, blobs, formOf(settings));
      if (changes.length === 0) return { commit: tip, problems: [] };
    }
    try {
      return await synchronizeWith(tip, options);
    } catch (error) {
      signal.throwIfAborted();
      if (attempt === ATTEMPTS || (await findTip(folder, remote, signal)) === tip) throw error;
    }
  }
}

async function synchronizeWith(newest: string | null, options: Options) {
  const { store, automations, settings, remote, folder, signal } = options;
  const form = formOf(settings);
  const repository = await openSyncRepository(folder, remote, signal);
  const tip = newest && (await repository.fetch(newest));
  const { base_commit: base } = store.gitSync.read();
  const isContinued = tip && base && (await repository.holds(tip, base));
  signal.throwIfAborted();
  store.atOnce(() => {
    // Another repository, or another past: what is missing there was never deleted by anybody.
    if (!isContinued) store.gitSync.forgetFiles();
    store.gitSync.change({ base_commit: tip });
  });

  const found = tip
    ? await repository.list(tip)
    : new Map<string, { blob: string; size: number }>();
  const blobs = new Map([...found].map(([id, { blob }]) => [id, blob]));
  const changes = automations.changes(settings, blobs, form);
  const toRead = changes.filter(({ step }) => step === "take" || step === "compare");
  // A small repository may have one large content under many names.
  const bytes = toRead.reduce((sum, { id }) => sum + (found.get(id)?.size ?? 0), 0);
  const tooLarge = (limit: number, what: string) =>
    new ApiError(
      409,
      `Nothing was synced: the changed automations in ${remote.address} have more than ${limit / 1_000_000} MB together${what}.`,
    );
  if (bytes > MAX_BYTES) throw tooLarge(MAX_BYTES, "");
  // All are read before anything changes: with a wrong key nothing may.
  const files = new Map<string, FoundFile>();
  const yaml = openWorker(new URL("./yaml-worker.js", import.meta.url));
  let length = 0;
  try {
    for (const { id, blob } of toRead) {
      signal.throwIfAborted();
      if (blob === null) continue;
      const file = await readFile(id, blob, { ...options, repository, yaml });
      files.set(id, file);
      if (!("problem" in file)) length += file.content.length;
      if (length > MAX_LENGTH) throw tooLarge(MAX_LENGTH, ", without their bundles");
    }
  } finally {
    yaml.end();
  }
  signal.throwIfAborted();

  const problems: string[] = [];
  const toWrite: Change[] = [];
  for (const change of changes) {
    // A bundle takes a while to write down.
    await afterOthers();
    const { id, step } = change;
    const file = files.get(id) ?? null;
    if (step === "write") toWrite.push(change);
    else if (step === "forget") store.gitSync.forgetFile(id);
    else if (file && "problem" in file) {
      problems.push(file.problem);
      // Once it is deleted or mended there, git gets this side's, or this side the mended one.
      const known = store.gitSync.files().get(id);
      if (known) store.gitSync.saveFile(id, { ...known, blob: null, form: "", next: undefined });
    } else if (step === "take") await take(change, file, options);
    else problems.push(...settle(change, file, options));
  }
  const commit = toWrite.length > 0 ? await write() : tip;
  return { commit, problems: problems.slice(0, MAX_PROBLEMS) };

  async function write(): Promise<string> {
    const texts = new Map<string, string | null>();
    for (const { id, automation } of toWrite) {
      const text = automation && writeAutomationFile(automations.contentOf(automation, settings));
      const { cipher } = options;
      texts.set(id, text && cipher ? await cipher.encrypt(fileNameOf(id), text) : text);
    }
    const made = await repository.commit(tip, texts, {
      name: settings.author_name || DEFAULT_AUTHOR.name,
      email: settings.author_email || DEFAULT_AUTHOR.email,
    });
    signal.throwIfAborted();
    const written = toWrite.map(({ id, fingerprint }) => {
      return { id, next: { automation: fingerprint, blob: made.blobs.get(id) ?? null } };
    });
    store.atOnce(() => {
      const known = store.gitSync.files();
      for (const { id, next } of written) {
        const before = known.get(id) ?? { automation: null, blob: null, form: "" };
        store.gitSync.saveFile(id, { ...before, next });
      }
    });
    await repository.push(made.id);
    store.atOnce(() => {
      for (const { id, next } of written) {
        if (next.blob === null) store.gitSync.forgetFile(id);
        else store.gitSync.saveFile(id, { ...next, form });
      }
      store.gitSync.change({ base_commit: made.id });
    });
    return made.id;
  }
}

async function readFile(
  id: string,
  blob: string,
  { repository, yaml, ...options }: Options & { repository: SyncRepository; yaml: Worker },
): Promise<FoundFile> {
  const name = fileNameOf(id);
  const path = [options.remote.path, name].filter(Boolean).join("/");
  const found = await repository.read(blob).catch(() => null);
  if (found === null) return { problem: `${path} is no file, or too large, and was left alone.` };
  const isPlain = !isEncrypted(found);
  const text = isPlain ? found : await decrypt(name, found, options.cipher);
  try {
    const form = isPlain && options.cipher ? "" : formOf(options.settings);
    return { content: await readAutomationFile(text, yaml), form };
  } catch (error) {
    return { problem: `${path} can't be read, and was left alone: ${messageOf(error)}` };
  }
}

/** Fails for a file of another key: nothing may be written beside it that its owners can't read. */
async function decrypt(name: string, found: string, cipher: FileCipher | null): Promise<string> {
  const text = cipher && (await cipher.decrypt(name, found));
  if (text !== null) return text;
  throw new ApiError(
    409,
    cipher
      ? `Nothing was synced: ${name} in git was encrypted with another key. Enter that one.`
      : "Nothing was synced: the files in git are encrypted. Enter their encryption key.",
  );
}

/** Does here what was done in git, unless somebody has changed the automation in the meantime. */
async function take(change: Change, file: ReadableFile | null, options: Options): Promise<void> {
  const { id, blob } = change;
  const { store, automations, settings } = options;
  const current = store.automations.find(id);
  if ((current && automations.fingerprint(current)) !== change.fingerprint) return;
  if (!file) {
    await options.removeAutomation(id);
    store.gitSync.forgetFile(id);
    return;
  }
  const { bundle, ...content } = file.content;
  const keepBundle = (found: Uint8Array) =>
    current?.tarball_path !== undefined && automations.hasBundle(current, found)
      ? current.tarball_path
      : store.bundles.add(String(content.fields.name), found);
  store.atOnce(() => {
    const path = bundle ? keepBundle(bundle) : undefined;
    const enabled = settings.keep_activation_local ? undefined : content.enabled;
    const taken = applyAutomationFile(id, current, { ...content, bundle, enabled }, path);
    store.automations.save(taken);
    const automation = automations.fingerprint(taken);
    store.gitSync.saveFile(id, { automation, blob, form: file.form });
  });
}

/** Both sides have changed. Unless they did the same, each keeps its own, which is told. */
function settle(change: Change, file: ReadableFile | null, options: Options): string[] {
  const { id, automation, fingerprint, blob } = change;
  const { store, automations, settings } = options;
  const name = `"${automation?.name ?? String(file?.content.fields.name)}"`;
  if (automation && file) {
    const wanted = automations.fingerprintOfFile(file.content, automation);
    if (automations.isSame(fingerprint, wanted, settings)) {
      store.gitSync.saveFile(id, { automation: fingerprint, blob, form: file.form });
      return [];
    }
  }
  store.gitSync.saveFile(id, { automation: fingerprint, blob, form: "", isClash: true });
  if (!file) return [`${name} was deleted in git and changed here. ${HOW_TO_DECIDE}`];
  if (!automation) return [`${name} was deleted here and changed in git. ${HOW_TO_DECIDE}`];
  return [
    `${name} was changed both here and in git (${fileNameOf(id)}), so each side keeps its own. To have the same on both, delete it on the side that shall give way.`,
  ];
}

const HOW_TO_DECIDE =
  "It stays so until somebody deletes it on the other side, too, or changes it there again, which brings it back.";
