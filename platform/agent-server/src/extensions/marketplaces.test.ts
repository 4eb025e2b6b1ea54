import { execFileSync } from "node:child_process";
import { existsSync, readdirSync } from "node:fs";
import { mkdir, readFile, rm, symlink, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { pathToFileURL } from "node:url";
import {
  MarketplacesClient,
  type McpServerEntry,
  SettingsClient,
} from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { openTestServer } from "../open-test-server.ts";
import { readMarketplace } from "./read-marketplace.ts";

const SERVER: McpServerEntry = {
  transport: "stdio",
  command: "npx",
  args: ["-y", "wiki", "more"],
};

async function openWithRepository() {
  const server = await openTestServer();
  const folder = join(server.directory, "acme-tools.git");
  const write = async (path: string, content: unknown) => {
    await mkdir(dirname(join(folder, path)), { recursive: true });
    await writeFile(
      join(folder, path),
      typeof content === "string" ? content : JSON.stringify(content),
    );
  };
  const commit = () => {
    const git = (...args: string[]) => execFileSync("git", args, { cwd: folder });
    git("init", "--quiet");
    git("add", "--all");
    git("-c", "user.name=Ada", "-c", "user.email=ada@example.com", "commit", "-qm", "Change");
  };
  await write("skills/greet/SKILL.md", "---\nname: greet\ncategory: Writing\n---\nSay hello.");
  await write("plugins/notes/plugin.json", { name: "notes", version: "1.0.0" });
  await write("plugins/notes/skills/note/SKILL.md", "Write it down.");
  const transport = { kind: "stdio", command: "npx", args: ["-y", "wiki"], serverName: "wiki" };
  // Nobody says what else may stand in there.
  const remote = { kind: "shttp", url: "https://wiki.example", args: 5 };
  const auth = { strategy: "none" };
  await write("integrations.json", [
    {
      id: "wiki",
      name: "Wiki",
      connectionOptions: [
        { id: "a", provider: "mcp", transport, auth },
        { id: "b", provider: "mcp", transport: remote, auth },
      ],
    },
  ]);
  const requires = { integrations: { wiki: { message: "x" }, other: { required: false } } };
  await write("automations.json", [{ id: "digest", name: "Digest", version: "1.0.0", requires }]);
  const options = { host: server.host, apiKey: "the key" };
  return {
    server,
    folder,
    write,
    commit,
    marketplaces: new MarketplacesClient(options),
    settings: new SettingsClient(options),
    request: {
      source: pathToFileURL(folder).href,
      ref: null,
      repo_path: null,
      trusted: false,
      token_secret: null,
    },
  };
}

test("the extensions package keeps its own rules", async () => {
  const { offers, problems } = await readMarketplace(
    join(import.meta.dirname, "../../../extensions"),
  );
  expect(problems).toEqual([]);
  const kinds = new Set(offers.map(({ kind }) => kind));
  expect([...kinds]).toEqual(["mcp", "skill", "plugin", "app", "automation"]);
});

const refusal = (status: number) => expect.objectContaining({ status });

test("installs what a repository offers, and code only once the user trusts it", async () => {
  const { server, write, commit, marketplaces, settings, request } = await openWithRepository();
  commit();
  const other = { transport: "stdio", command: "other", args: [] } as const;
  await settings.updateSettings({ agent_settings_diff: { mcp_config: { other } } });
  const added = await marketplaces.addMarketplace(request);
  expect(added).toMatchObject({ name: "acme-tools", scope: "personal", error_count: 0 });
  expect(added.resolved_ref).toMatch(/^\w{40}$/);
  await expect(marketplaces.addMarketplace(request)).rejects.toEqual(refusal(409));

  const states = async () => {
    const { entries } = await marketplaces.getCatalog();
    return Object.fromEntries(entries.map((entry) => [entry.id, entry.install_state]));
  };
  expect(await states()).toEqual({
    "mcp:wiki@acme-tools": "available",
    "skill:greet@acme-tools": "available",
    "plugin:notes@acme-tools": "available",
    "automation:digest@acme-tools": null,
  });
  const install = (kind: "skill" | "plugin", name: string, force = false) =>
    marketplaces.installEntry("acme-tools", { kind, name, force });
  const installServer = () =>
    marketplaces.installEntry("acme-tools", {
      kind: "mcp",
      name: "wiki",
      settings_key: "wiki",
      mcp_server: SERVER,
    });
  await install("skill", "greet");
  await expect(install("plugin", "notes")).rejects.toEqual(refusal(403));
  await expect(installServer()).rejects.toEqual(refusal(403));
  await marketplaces.updateMarketplace("acme-tools", { trusted: true });
  await install("plugin", "notes");
  await installServer();
  expect(await states()).toMatchObject({
    "mcp:wiki@acme-tools": "installed",
    "skill:greet@acme-tools": "installed",
    "plugin:notes@acme-tools": "installed",
  });
  expect((await settings.getSettings()).agent_settings).toMatchObject({
    mcp_config: { wiki: { command: "npx" } },
  });

  await write("skills/greet/SKILL.md", "Say goodbye.");
  await write("skills/new/SKILL.md", "New.");
  commit();
  // The user hasn't seen that one yet.
  await install("skill", "greet");
  const skill = join(server.directory, ".velquin/skills/greet/SKILL.md");
  expect(await readFile(skill, "utf8")).toContain("hello");
  expect(await marketplaces.refreshMarketplace("acme-tools")).toMatchObject({ trusted: true });
  expect(await states()).toMatchObject({ "skill:new@acme-tools": "available" });
  await install("skill", "greet");
  expect(await readFile(skill, "utf8")).toContain("goodbye");
  await marketplaces.removeMarketplace("acme-tools");
  expect(await states()).toEqual({});
  expect(existsSync(skill)).toBe(true);
});

test("replaces the user's own skill only when told to", async () => {
  const { server, folder, marketplaces, request } = await openWithRepository();
  const own = join(server.directory, ".agents/skills");
  await mkdir(own, { recursive: true });
  await writeFile(join(own, "greet.md"), "My own.");
  await marketplaces.addMarketplace({ ...request, source: folder, name: "here" });
  const { entries } = await marketplaces.getCatalog();
  expect(entries.find(({ name }) => name === "greet")).toMatchObject({
    install_state: "other_source",
    installed_from: join(own, "greet.md"),
  });
  const entry = { kind: "skill", name: "greet" } as const;
  const install = (force: boolean) => marketplaces.installEntry("here", { ...entry, force });
  await expect(install(false)).rejects.toEqual(refusal(409));
  await install(true);
  expect(readdirSync(own)).toEqual(["greet"]);
});

test("names what of a marketplace can't be read, and offers the rest", async () => {
  const { server, folder, write, marketplaces, request } = await openWithRepository();
  await write("skills/huge/SKILL.md", "x".repeat(50_000_000));
  await write("skills/other/SKILL.md", "---\nname: greet\n---\n");
  await write("skills/own.md/SKILL.md", "In the place of a file.");
  await write("plugins/away/plugin.json", { name: "../../x" });
  await write("plugins.json", "{");
  await write("integrations.json", [{ id: "broken" }, { name: "x" }]);
  await writeFile(join(server.directory, "SKILL.md"), "the user's key");
  await symlink(server.directory, join(folder, "skills/linked"));
  const added = await marketplaces.addMarketplace({ ...request, source: folder });
  expect(added.error_count).toBe(7);
  const { entries, errors } = await marketplaces.getCatalog();
  expect(entries.map(({ name }) => name)).toEqual(["greet", "notes", "digest"]);
  expect(errors.map(({ entry, message }) => [entry, message])).toEqual([
    ["broken", expect.stringContaining("name")],
    ["x", expect.stringContaining("id")],
    ["huge", expect.stringContaining("too large")],
    ["other", 'It calls itself "greet", and has to be called "other".'],
    ["own.md", expect.stringContaining("No skill can be called so")],
    ["away", expect.stringContaining("no usable name")],
    ["plugins.json", expect.stringContaining("JSON")],
  ]);
  await rm(folder, { recursive: true });
  await mkdir(folder);
  await write("README.md", "Nothing");
  await expect(
    marketplaces.addMarketplace({ ...request, source: folder, name: "other" }),
  ).rejects.toEqual(refusal(422));
});
