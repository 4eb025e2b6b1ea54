/*
 * Checks when an agent must ask before it runs a command, and what the user's answer does. Most of
 * it goes through `follow`, which watches a conversation's events, waits for a question about a
 * given command and collects what commands have printed. The tests cover access to a secret key,
 * answers to outdated questions, a question carried over to another server, and when changed
 * settings take effect.
 */
import { cp } from "node:fs/promises";
import { SettingsClient } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { eventually, openTestServer } from "../open-test-server.ts";

/**
 * Under these rules the agent asks about risky commands, and also about those whose risk is
 * unknown.
 */
const asks = {
  confirmation_policy: { kind: "ConfirmRisky", threshold: "HIGH", confirm_unknown: true },
  security_analyzer: { kind: "LLMSecurityAnalyzer" },
} as const;

type Server = Awaited<ReturnType<typeof openTestServer>>;

/** Follows what an agent wants to do, and what comes of it. */
async function follow(server: Server, id: string) {
  const { durable, reaches } = await server.watch(id);
  const events = () => durable().map(({ event }) => event);
  return {
    reaches,
    /** Of the commands, by the words in them. */
    outputs: () =>
      events().flatMap((event) =>
        event.kind === "ObservationEvent"
          ? (JSON.stringify(event.observation.content).match(/(?<="text":")\w+/) ?? [""])
          : [],
      ),
    /** Waits for the question about this command, and gives its id. */
    isAskedAbout: (command: string): Promise<string> =>
      eventually(() => {
        // The action and the change of status must be the two latest events. Until they are, the
        // expectations fail and `eventually` tries again.
        const [action, status] = events().slice(-2);
        expect(status).toMatchObject({ value: "waiting_for_confirmation" });
        expect(action).toMatchObject({ action: { command } });
        return action?.id ?? "";
      }),
  };
}

test("where the user is asked, only a command that names the key to everything gets it", async () => {
  const server = await openTestServer();
  const name = "VELQUIN_AUTOMATION_API_KEY";
  const secret = { kind: "StaticSecret", value: "the-key-to-everything" } as const;
  // The same value is also stored under a second name, to show that the value itself is withheld
  // and not just the one variable.
  const secrets = { [name]: secret, COPY: secret };
  // The shell prints the length of the variable, 21 for this value, so the command proves that it
  // has the key without showing it.
  const naming = `echo \${#${name}}`;
  // `grep -c` counts the lines of the environment that hold the key: none where the user is asked,
  // and two where he isn't, one for each name.
  for (const [rules, seen] of [
    [asks, "0"],
    [{}, "2"],
  ] as const) {
    const { id } = await server.start(rules);
    await server.client.updateSecrets(id, { secrets });
    const { isAskedAbout, outputs, reaches } = await follow(server, id);
    await server.say(id, `run: env | grep -c the-key-to\nrun: ${naming}`);
    // Only the command that names the key raises a question; the one before it runs unasked, but
    // without the key.
    if (seen === "0") {
      await isAskedAbout(naming);
      await server.client.respondToConfirmation(id, { accept: true });
    }
    await reaches("finished");
    expect(outputs()).toEqual([seen, "21"]);
  }
});

test("an answer counts only for the question that it names", async () => {
  const server = await openTestServer();
  const { id } = await server.start(asks);
  const { isAskedAbout, reaches } = await follow(server, id);
  await server.say(id, "run: rm -f one\nrun: rm -f two");
  const first = { accept: true, action_id: await isAskedAbout("rm -f one") };
  await server.client.respondToConfirmation(id, first);
  const second = await isAskedAbout("rm -f two");
  // The second question is open by now, so accepting the first again must not let `rm -f two` run.
  const late = server.client.respondToConfirmation(id, first);
  await expect(late).rejects.toMatchObject({ status: 409 });
  await server.client.respondToConfirmation(id, { accept: true, action_id: second });
  await reaches("finished");
});

// Accepted, both commands run to the end. Refused, neither does: there is no output, and the agent
// goes idle.
test.each([
  [true, "finished", ["done", "next"]],
  [false, "idle", []],
])("a question outlives its server, and is answered with %s", async (accept, status, done) => {
  const first = await openTestServer();
  const { id } = await first.start(asks);
  await first.say(id, "run: rm -f one; echo done\nrun: echo next");
  await (await follow(first, id)).isAskedAbout("rm -f one; echo done");
  // The second server works on a copy, so it knows of the question only from the files, while the
  // first one is still running on its own folder.
  const directory = `${first.directory}-copy`;
  await cp(first.directory, directory, { recursive: true });

  const second = await openTestServer({ directory });
  expect(await second.client.getConversation(id)).toMatchObject({
    execution_status: "waiting_for_confirmation",
  });
  await second.client.respondToConfirmation(id, { accept });
  const { outputs, reaches } = await follow(second, id);
  await reaches(status);
  expect(outputs()).toEqual(done);
});

test("after a stop the settings say what the user is asked, unless the conversation had its own rules", async () => {
  const server = await openTestServer();
  const settings = new SettingsClient({ host: server.host, apiKey: "the key" });
  const change = (confirmation_mode: boolean, max_budget_per_run: number | null) =>
    settings.updateSettings({
      conversation_settings_diff: { confirmation_mode, max_budget_per_run },
    });
  const usual = await server.start();
  const own = await server.start({ ...asks, max_budget_per_run: 1 });
  // Has the agent work once and waits for its end before it reads the rules, so that they are
  // those the run has used.
  const rules = async ({ id }: { id: string }) => {
    await server.say(id, "Go on");
    await eventually(async () =>
      expect(await server.client.getConversation(id)).toMatchObject({
        execution_status: "finished",
      }),
    );
    const { confirmation_policy, max_budget_per_run } = await server.client.getConversation(id);
    return [confirmation_policy?.kind, max_budget_per_run];
  };
  await change(true, 5);
  // The settings have changed, but a conversation that hasn't been stopped keeps the rules it
  // began with.
  expect(await rules(usual)).toEqual(["NeverConfirm", null]);
  await server.client.interruptConversation(usual.id);
  expect(await rules(usual)).toEqual(["ConfirmRisky", 5]);

  await change(false, null);
  // Both are stopped, yet only the one without rules of its own follows the settings back; the
  // other keeps its policy and its budget of 1.
  for (const { id } of [usual, own]) await server.client.interruptConversation(id);
  expect(await rules(usual)).toEqual(["NeverConfirm", null]);
  expect(await rules(own)).toEqual(["ConfirmRisky", 1]);
});
