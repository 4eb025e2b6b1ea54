/*
 * Runs the plugin routes through the client against a test server, and searches what the agent is
 * told to see whether a skill has arrived. openWithPlugin writes a "greeter" plugin that isn't
 * installed yet and hands out a writer for changing its files. Each call of toldAgent starts a
 * conversation of its own, so it shows the plugins as they are at that moment. The last test needs
 * no server and calls the list route alone.
 */
import { mkdir, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { PluginsClient } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { routeCaller } from "../../../server-kit/src/http/call-route.ts";
import { eventually, openTestServer } from "../open-test-server.ts";
import { pluginListRoute } from "./plugin-list-route.ts";

/**
 * What the client throws for a 422; only a part of its text has to match.
 */
const refusal = (reason: string) => ({
  status: 422,
  response: { detail: expect.stringContaining(reason) },
});

async function openWithPlugin() {
  const server = await openTestServer();
  const folder = join(server.directory, "greeter");
  const write = async (path: string, text: string) => {
    await mkdir(dirname(join(folder, path)), { recursive: true });
    await writeFile(join(folder, path), text);
  };
  await write("plugin.json", JSON.stringify({ name: "greeter", version: "1.0.0" }));
  await write("skills/greet/SKILL.md", "---\nname: greet\ndescription: Says hello\n---\nHello");
  /** What the agent of a new conversation is told. */
  const toldAgent = async (plugins?: { source: string }[]): Promise<string> => {
    const { id } = await server.start({ plugins });
    await server.say(id, "Hello");
    const { durable } = await server.watch(id);
    // Events come in over time, so this asks again until the system prompt is among them. They are
    // returned as one JSON string for searching.
    return eventually(() => {
      const events = JSON.stringify(durable());
      expect(events).toContain("SystemPromptEvent");
      return events;
    });
  };
  const plugins = new PluginsClient({ host: server.host, apiKey: "the key" });
  return { server, folder, write, plugins, toldAgent };
}

test("a plugin serves new conversations from its install until it is switched off", async () => {
  const { server, folder, write, plugins, toldAgent } = await openWithPlugin();
  const installed = await plugins.installPlugin({ source: folder });
  expect(installed).toMatchObject({
    name: "greeter",
    enabled: true,
    version: "1.0.0",
    source: folder,
    resolved_ref: null,
    skills: [{ name: "greet", description: "Says hello" }],
    files: ["plugin.json", "skills/greet/SKILL.md"],
  });
  const file = `${installed.install_path}/skills/greet/SKILL.md`;
  const read = await server.ask("GET", `/api/file/download?path=${encodeURIComponent(file)}`);
  expect(await read.text()).toContain("Hello");
  // The route doesn't force, so a second install under the same name is refused.
  await expect(plugins.installPlugin({ source: folder })).rejects.toMatchObject({ status: 409 });
  expect(await toldAgent()).toContain("greet: Says hello");
  const known = await server.ask("POST", "/api/skills", {
    body: JSON.stringify({ load_user: true }),
  });
  expect(await known.json()).toMatchObject({ skills: [{ name: "greet" }] });

  // Changes the original and not the copy. That a start below still says hello shows that the copy
  // is served until the refresh.
  await write("skills/greet/SKILL.md", "---\nname: greet\ndescription: Says goodbye\n---\n");
  await plugins.setPluginEnabled("greeter", false);
  expect(await toldAgent()).not.toContain("greet: Says");
  // Naming the source at the start reaches the installed copy even while it is switched off.
  expect(await toldAgent([{ source: folder }])).toContain("greet: Says hello");

  // The refresh takes up the new text and leaves the plugin off.
  expect(await plugins.refreshPlugin("greeter")).toMatchObject({
    enabled: false,
    skills: [{ description: "Says goodbye" }],
  });
  expect(await plugins.listInstalledPlugins()).toMatchObject({ plugins: [{ name: "greeter" }] });
  await plugins.uninstallPlugin("greeter");
  expect(await plugins.listInstalledPlugins()).toEqual({ plugins: [] });
  // With the copy gone, the start falls back on loading from the source, and this folder is
  // refused there.
  await expect(server.start({ plugins: [{ source: folder }] })).rejects.toMatchObject(
    refusal("has to be"),
  );
});

test("a plugin takes no skill of the user's own away", async () => {
  const { server, folder, plugins, toldAgent } = await openWithPlugin();
  // The directory of the test server is the user's home as well, so this is a skill of the user's
  // own under the name that the plugin uses.
  const own = join(server.directory, ".velquin/skills/greet");
  await mkdir(own, { recursive: true });
  await writeFile(join(own, "SKILL.md"), "---\nname: greet\ndescription: Says good day\n---\n");
  await plugins.installPlugin({ source: folder });
  expect(await toldAgent()).toContain("greet: Says good day");
});

test("what can't be a plugin is refused, with the reason", async () => {
  const { folder, write, plugins } = await openWithPlugin();
  // The first is valid JSON with a name that would lead out of the folder, the second no JSON at
  // all. Each overwrites the manifest before it.
  for (const [manifest, reason] of [
    ['{"name": "../../x"}', "no usable name"],
    ["{", "JSON"],
  ] as const) {
    await write("plugin.json", manifest);
    const install = plugins.installPlugin({ source: folder });
    await expect(install).rejects.toMatchObject(refusal(reason));
  }
  // Here the source itself is refused, whatever the folder holds.
  const command = plugins.installPlugin({ source: "ext::id" });
  await expect(command).rejects.toMatchObject(refusal("can't be used"));
});

test("the user's own plugins serve as they are", async () => {
  const { server, plugins, toldAgent } = await openWithPlugin();
  const path = join(server.directory, ".agents/plugins/notes");
  await mkdir(join(path, "skills"), { recursive: true });
  // There is no plugin.json, so the plugin is named after its folder, and a single .md file makes
  // the skill "note".
  await writeFile(join(path, "skills/note.md"), "Write it down");
  expect(await plugins.getPlugins({ load_user: true, load_project: false })).toMatchObject({
    plugins: [{ name: "notes", path, files: ["skills/note.md"] }],
  });
  expect(await toldAgent()).toContain("- note");
});

test("lists the plugins that the extensions package knows of", async () => {
  // The package in the repository itself. The plugins have to match in number and order, so one
  // added there needs an entry here.
  const extensionsPath = join(import.meta.dirname, "../../../extensions");
  const route = pluginListRoute(extensionsPath, () => [{ name: "release-notes" }]);
  const answer = await routeCaller([route])("GET", "/api/plugins/marketplace");
  expect(answer).toMatchObject({
    json: {
      plugins: [
        { name: "disk-space", installed: false },
        {
          name: "release-notes",
          source: "github:Velquin/extensions",
          repo_path: "plugins/release-notes",
          installed: true,
          path: join(extensionsPath, "plugins/release-notes"),
          skills: [{ name: "release-notes" }],
          files: ["plugin.json", "skills/release-notes/SKILL.md"],
        },
        { source: "github:velquin-samples/database-migrations", installed: false },
      ],
    },
  });
});
