import { mkdir, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import type { ConversationInfo, StartConversationRequest } from "@velquin/agent-server-client";
import { z } from "zod";
import { orNull } from "./agent-server.ts";
import { cloneRepository } from "./clone-repository.ts";
import { locateRepository } from "./locate-repository.ts";
import { readFailure, readOutcome } from "./read-outcome.ts";
import { EVENT_FILE, type Ending, POLL_MS, type Task, type Work } from "./work.ts";

const WORKING = "Agent is working on the task";
const ASKING = "Agent is waiting for your approval";

const Rules = z.object({
  max_iterations: z.number().int().positive().catch(500),
  max_budget_per_run: z.number().positive().optional().catch(undefined),
  hook_config: z.record(z.string(), z.any()).nullish().catch(null),
});

/** Has an agent work on the automation's task, in a conversation that has the id of the run. */
export function conversationWork({ run, automation, server, folder, readEvent, note }: Task): Work {
  const { conversations, reach } = server;
  const id = run.id;

  const find = (signal: AbortSignal): Promise<ConversationInfo | null> =>
    reach(async () => (await conversations.getConversations([id]))[0] ?? null, signal);

  /** Clones what the agent is to work on. Gives the folder in which it begins. */
  async function prepare(signal: AbortSignal): Promise<string> {
    // Half of it may be there from an attempt that was cut short.
    await rm(folder, { recursive: true, force: true });
    await mkdir(folder, { recursive: true });
    if (run.hasEvent) await writeFile(join(folder, EVENT_FILE), await readEvent());
    const readSecret = (name: string) =>
      reach(() => orNull(server.settings.getSecret(name)), signal);
    const names: string[] = [];
    for (const { ref, ...wanted } of automation.preset_metadata?.repos ?? []) {
      const repository = await locateRepository(wanted, readSecret);
      const isTaken = names.includes(repository.name);
      const name = isTaken ? `${repository.name}-${names.length + 1}` : repository.name;
      await cloneRepository(repository, { ref, directory: join(folder, name), signal });
      names.push(name);
    }
    return names.length === 1 ? join(folder, ...names) : folder;
  }

  /** The server begins it once, and has it go on when it has died over it. */
  async function begin(workingDir: string, signal: AbortSignal): Promise<ConversationInfo> {
    const [{ active_agent_profile_id }, settings, { secrets }, home] = await reach(
      () =>
        Promise.all([
          server.profiles.listAgentProfiles(),
          server.settings.getSettings(),
          server.settings.listSecrets(),
          server.files.getHome(),
        ]),
      signal,
    );
    const profileId = automation.agent_profile_id ?? active_agent_profile_id;
    if (!profileId) throw new Error("No agent is chosen. Choose one in the settings.");
    const rules = Rules.parse(settings.conversation_settings);
    const own = await reach(() => server.hooks.loadHooks({ project_dir: home.home }), signal);
    const hooks = rules.hook_config ?? own.hook_config;
    const plugins = automation.preset_metadata?.plugins ?? [];
    const request: StartConversationRequest = {
      agent_profile_id: profileId,
      ...(automation.model && {
        agent_launch_additions: { selected_llm_profile_ref: automation.model },
      }),
      workspace: { kind: "LocalWorkspace", working_dir: workingDir },
      client_tools: [],
      confirmation_policy: { kind: "NeverConfirm" },
      max_iterations: rules.max_iterations,
      ...(rules.max_budget_per_run && { max_budget_per_run: rules.max_budget_per_run }),
      stuck_detection: true,
      autotitle: false,
      worktree: false,
      tags: {
        automationtrigger: run.details?.startedBy ?? "manual",
        automationid: automation.id,
        automationname: automation.name,
        automationrunid: id,
      },
      conversation_id: id,
      initial_message: {
        role: "user",
        content: [{ type: "text", text: taskText() }],
        run: true,
      },
      ...(plugins.length > 0 && {
        plugins: plugins.map(({ source, ref, repo_path }) => ({
          source,
          ...(ref && { ref }),
          ...(repo_path && { repo_path }),
        })),
      }),
      ...(hooks && { hook_config: hooks }),
      secrets: Object.fromEntries(
        secrets.map(({ name, description }) => [
          name,
          {
            kind: "LookupSecret",
            url: `/api/settings/secrets/${encodeURIComponent(name)}`,
            description: description ?? "",
          },
        ]),
      ),
    };
    return reach(() => conversations.createConversation(request), signal);
  }

  /** In the list of conversations a user looks for what he has named himself, also after he has cancelled it. */
  const giveTitle = () =>
    // If it fails, the next look tries again.
    conversations.updateConversation(id, { title: automation.name }).catch(() => null);

  /** What the event says stays in a file: whoever has sent it is not the user. */
  function taskText(): string {
    const prompt = automation.prompt ?? "";
    if (!run.hasEvent) return prompt;
    return `${prompt}\n\nThe event that has started this is in ${join(folder, EVENT_FILE)}.`;
  }

  /** Null while the agent is still at work. */
  async function judge(info: ConversationInfo, signal: AbortSignal): Promise<Ending | null> {
    const readEvents = async () => {
      const newest = { limit: 100, sort_order: "TIMESTAMP_DESC" } as const;
      return (await reach(() => server.eventsOf(id).search(newest), signal)).items;
    };
    switch (info.execution_status) {
      case "finished":
        return readOutcome(await readEvents());
      case "error":
      case "stuck":
        return readFailure(await readEvents());
      case "idle":
      case "paused": {
        // The server has died over it, and lets it go on now; else the user wants it so.
        const now = await begin(info.workspace.working_dir, signal);
        if (now.execution_status !== info.execution_status) return null;
        const error =
          now.execution_status === "paused"
            ? "You have stopped its conversation."
            : "You have refused what the agent wanted to do.";
        return { status: "CANCELLED", error };
      }
      default:
        return null;
    }
  }

  return {
    async perform(signal) {
      let info = await find(signal);
      if (!info && run.conversationId === null) {
        info = await begin(await prepare(signal), signal);
      }
      let told = "";
      for (;;) {
        if (info) {
          if (!info.title) await giveTitle();
          const phase = info.execution_status === "waiting_for_confirmation" ? ASKING : WORKING;
          const cost = costOf(info);
          if (told !== `${phase} ${cost}`) {
            await note({ conversationId: id, cost, details: { phase } });
            told = `${phase} ${cost}`;
          }
          const ending = await judge(info, signal);
          if (ending) return { cost, ...ending };
        } else if (server.knowsAll()) {
          return {
            status: "CANCELLED",
            conversationId: null,
            error: "You have deleted its conversation.",
          };
        }
        await sleep(POLL_MS, undefined, { signal });
        info = await find(signal);
      }
    },

    async stop(signal) {
      await reach(() => orNull(conversations.interruptConversation(id)), signal);
    },
  };
}

const costOf = ({ stats }: ConversationInfo): number =>
  Object.values(stats?.usage_to_metrics ?? {}).reduce(
    (sum, { accumulated_cost }) => sum + accumulated_cost,
    0,
  );
