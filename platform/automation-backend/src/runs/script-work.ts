import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import type { BashCommandState } from "@velquin/agent-server-client";
import { orNull } from "./agent-server.ts";
import { EVENT_FILE, type Ending, POLL_MS, type Task, type Work } from "./work.ts";

const RUNNING = "Running the script";
const BUNDLE_FILE = "bundle.tar.gz";
/** Of all files in a bundle together: a small archive may hold any number of zeros. */
const MAX_UNPACKED_BYTES = 1_000_000_000;

/** The names of the files are the user's, and stay out of the text of the command. */
const UNPACK = `
{ gzip -dcf ${BUNDLE_FILE} | head -c ${MAX_UNPACKED_BYTES} | tar -xof -; } || {
  echo "The bundle can't be unpacked. It has to be a tar archive with at most 1 GB in it." >&2
  find . -mindepth 1 -delete
  exit 1
}
rm ${BUNDLE_FILE}
if [ -n "$AUTOMATION_SETUP_SCRIPT" ]; then
  chmod u+x -- "./$AUTOMATION_SETUP_SCRIPT" && "./$AUTOMATION_SETUP_SCRIPT" || {
    code=$?
    echo "The setup script has failed." >&2
    exit $code
  }
fi
`;

type Options = {
  bundle: Uint8Array | null;
  /** In seconds; the agent server sees to it when nobody else does. */
  timeout: number;
  /** What the script is told about its surroundings. */
  environment: Record<string, string>;
};

/** Runs the automation's script on the agent server, as a command that has the id of the run. */
export function scriptWork(
  { run, automation, server, folder, readEvent, note }: Task,
  { bundle, timeout, environment }: Options,
): Work {
  const { commands, files, reach } = server;
  const id = run.id;

  const find = (signal: AbortSignal): Promise<BashCommandState | null> =>
    reach(() => orNull(commands.getCommand(id)), signal);

  async function begin(signal: AbortSignal): Promise<BashCommandState> {
    if (!bundle) {
      throw new Error("The bundle of this automation is missing. Upload it anew.");
    }
    if (!automation.entrypoint?.trim()) {
      throw new Error("This automation has no entrypoint, so nothing of it can be run.");
    }
    const upload = (name: string, content: BlobPart) =>
      reach(() => files.fileUpload(new Blob([content]), join(folder, name)), signal);
    await upload(BUNDLE_FILE, new Uint8Array(bundle));
    if (run.hasEvent) await upload(EVENT_FILE, await readEvent());
    const command = {
      command_id: id,
      command: `${UNPACK}${automation.entrypoint}`,
      cwd: folder,
      timeout,
      environment: {
        ...environment,
        AUTOMATION_SETUP_SCRIPT: automation.setup_script_path?.trim() ?? "",
      },
      with_secrets: true,
    };
    // First, since a quick script may report its end before the answer is here.
    await note({ commandId: id, details: { phase: RUNNING } });
    return reach(() => commands.startCommand(command), signal);
  }

  async function judge({ status, exit_code }: BashCommandState, signal: AbortSignal) {
    if (status === "running") return null;
    if (status === "lost") {
      return failed("The agent server has ended in the middle of the script. Run it again.");
    }
    if (exit_code === -1) return failed("The script was stopped.");
    if (exit_code === 0) return { status: "COMPLETED" } satisfies Ending;
    const reason = await readLastWords(signal);
    return failed(`Process exited with code ${exit_code}${reason && `: ${reason}`}`);
  }

  /** Programs say last why they have failed. */
  async function readLastWords(signal: AbortSignal): Promise<string> {
    let last = "";
    let page_id: string | undefined;
    do {
      const query = { kind__eq: "BashOutput", command_id__eq: id, page_id };
      const page = await reach(() => commands.searchEvents(query), signal);
      last = (last + page.items.map(({ stderr }) => stderr ?? "").join("")).slice(-1000);
      page_id = page.next_page_id ?? undefined;
    } while (page_id);
    return last.trim().split("\n").at(-1)?.trim() ?? "";
  }

  return {
    async perform(signal) {
      let state = (await find(signal)) ?? (await begin(signal));
      for (;;) {
        const ending = await judge(state, signal);
        if (ending) return ending;
        await sleep(POLL_MS, undefined, { signal });
        state = (await find(signal)) ?? state;
      }
    },

    async stop(signal) {
      await reach(() => orNull(commands.stopCommand(id)), signal);
    },
  };
}

const failed = (error: string): Ending => ({ status: "FAILED", error });
