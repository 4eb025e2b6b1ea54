import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { mkdir, mkdtemp, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { withPluginSkills } from "../conversations/with-plugin-skills.ts";
import { loadPluginSkills, locatePlugin, type Plugin } from "./load-plugin-skills.ts";

let directory: string;
const repository = () => join(directory, "repository");
const { signal } = new AbortController();
const load = (plugin: Partial<Plugin> = {}) =>
  loadPluginSkills(
    { source: "github:ada/plugin", ...plugin },
    {
      signal,
      extensionsPath: join(repository(), "inner"),
      locate: () => ({ address: `file://${repository()}`, protocols: "file" }),
    },
  );
const git = (...args: string[]) => {
  const identity = ["-c", "user.name=Ada", "-c", "user.email=ada@example.com"];
  execFileSync("git", [...identity, ...args], { cwd: repository() });
};
const write = async (path: string, text: string) => {
  const file = join(repository(), path);
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, text);
};
const refusal = (reason: string) => ({ status: 422, message: expect.stringContaining(reason) });

beforeEach(async () => {
  directory = await mkdtemp(join(tmpdir(), "plugin-test-"));
  await writeFile(join(directory, "key.md"), "the user's key");
  await write("skills/greet/SKILL.md", "---\nname: greet\ntriggers: [hello]\n---\nSay hello.");
  await write("inner/skills/part.md", "Only a part");
  await write("skills/huge.md", "x".repeat(1_100_000));
  await symlink(join(directory, "key.md"), join(repository(), "skills/key.md"));
  await symlink(directory, join(repository(), "outside"));
  // Would run if anything were checked out.
  await write(".gitattributes", "* filter=lfs\n");
  git("init", "--quiet", "--initial-branch=main");
  git("-c", "filter.lfs.clean=cat", "-c", "filter.lfs.required=false", "add", "--all");
  git("commit", "--quiet", "--message", "First");
  git("tag", "v1");
  await write("skills/greet/SKILL.md", "Say goodbye.");
  git("-c", "filter.lfs.clean=cat", "-c", "filter.lfs.required=false", "commit", "-qam", "Second");
});
afterEach(() => rm(directory, { recursive: true }));

test("gives an agent the skills of the plugins that its start names", async () => {
  const request = {
    agent_profile_id: "",
    agent_launch_additions: { system_message_suffix_append: "More" },
    plugins: [{ source: "github:ada/plugin", ref: "v1" }],
  };
  const start = await withPluginSkills(request as never, load);
  expect(start).toMatchObject({
    agent_launch_additions: {
      system_message_suffix_append: "More",
      skills: [
        {
          name: "greet",
          content: expect.stringContaining("Say hello."),
          trigger: { type: "keyword", keywords: ["hello"] },
          source: "github:ada/plugin/skills/greet/SKILL.md",
        },
      ],
    },
  });
});

test("reads a folder of the repository, and nothing outside it", async () => {
  expect((await load()).map(({ content }) => content)).toEqual(["Say goodbye."]);
  expect((await load({ repo_path: "./inner/" })).map(({ name }) => name)).toEqual(["part"]);
  for (const repo_path of ["..", "/etc", "inner/../../repository"]) {
    await expect(load({ repo_path })).rejects.toMatchObject(refusal("is no folder in it"));
  }
  await expect(load({ repo_path: "outside" })).rejects.toMatchObject(refusal("has no skills"));
});

test("reads a plugin of the extensions package where that lies, but for another version of it", async () => {
  const source = "github:Velquin/extensions";
  expect((await load({ source })).map(({ name }) => name)).toEqual(["part"]);
  expect((await load({ source, ref: "v1" })).map(({ name }) => name)).toEqual(["greet"]);
  await expect(load({ source, repo_path: ".." })).rejects.toMatchObject(refusal("is no folder"));
});

test("takes no option for a branch, and says what git has refused", async () => {
  const trace = join(directory, "trace");
  for (const ref of [`--upload-pack=touch ${trace}`, "main:refs/heads/x", "$(id)"]) {
    await expect(load({ ref })).rejects.toMatchObject(refusal("names no branch or tag"));
  }
  expect(existsSync(trace)).toBe(false);
  await expect(load({ ref: "gone" })).rejects.toMatchObject(refusal("remote ref gone"));
});

test("fetches plugins by https alone", () => {
  expect(locatePlugin("github:ada/plugin").address).toBe("https://github.com/ada/plugin");
  expect(locatePlugin("https://git.example/a/b.git").address).toBe("https://git.example/a/b.git");
  for (const source of [
    "plugin",
    "/home/ada/plugin",
    "file:///home/ada/plugin",
    "ext::sh -c id",
    "http://git.example/a",
    "https://user:token@git.example/a",
    "github:../../x",
    "--upload-pack=id",
  ]) {
    expect(() => locatePlugin(source)).toThrow("has to be");
  }
});
