import { getDefaultEnvironment } from "@modelcontextprotocol/client/stdio";
import type { NoteDraft } from "../../../server-kit/src/files/draft-notes.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { openSecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
import type { SettingsForConversations } from "../settings/settings-store.ts";
import { type AppProgram, startAppProgram } from "./start-app-program.ts";

/** The page gives a view 15 s to load, and then offers to try again. */
const READY_WITHIN_MS = 10_000;

export type AppToRun = {
  name: string;
  /** Holds its files. */
  folder: string;
  command: string[];
  /** The names of the secrets that the user has granted. */
  secretRefs: string[];
};

/** At most one program for each app. One that has ended by itself comes back when it is needed. */
export function runAppPrograms(
  settings: Pick<SettingsForConversations, "secret" | "secretValues">,
  noteDraft: NoteDraft,
) {
  const programs = new Map<string, AppProgram>();

  function start({ name, folder, command, secretRefs }: AppToRun): AppProgram {
    const known = programs.get(name);
    if (known && !known.hasEnded()) return known;
    void known?.end();
    const secrets = secretRefs.flatMap((ref) => {
      const value = settings.secret(ref);
      return value === null ? [] : [[ref, value]];
    });
    // The rest of this server's environment may hold keys of the user that he hasn't granted.
    const environment = { ...getDefaultEnvironment(), ...Object.fromEntries(secrets) };
    const mask = openSecretMask(settings.secretValues());
    const program = startAppProgram({ name, command, cwd: folder, environment, mask }, noteDraft);
    programs.set(name, program);
    return program;
  }

  async function stop(name: string): Promise<void> {
    const program = programs.get(name);
    programs.delete(name);
    await program?.end();
  }

  return {
    start,
    stop,
    /** Starts it if need be, and waits until it listens. */
    async wake(app: AppToRun): Promise<void> {
      const program = start(app);
      if (await program.whenReady(READY_WITHIN_MS)) return;
      throw new ApiError(503, `The app's own program does not answer: ${program.state()}`);
    },
    stateOf: (name: string) => programs.get(name)?.state() ?? "stopped",
    socketOf: (name: string) => programs.get(name)?.socket() ?? null,
    async close(): Promise<void> {
      await Promise.all([...programs.keys()].map(stop));
    },
  };
}
