/*
 * Tests the routes for skills and hooks against real files and links. Each test gets a workspace
 * of its own, fills it, calls a route and compares the answer, for skills mostly as short lines of
 * name, type and origin. The written paths start at the workspace's directory, which holds the
 * extensions package and the user's home with the project inside it. The tests cover which sources
 * are read and in what order, limits on size and nesting, links that lead out of a project, and
 * how hooks are joined.
 */
import type { SkillRecord } from "@velquin/agent-server-client";
import { link, mkdir, rm, symlink, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { openTestWorkspace } from "./open-test-workspace.ts";

let workspace: Awaited<ReturnType<typeof openTestWorkspace>>;
const write = async (path: string, text: string) => {
  const file = join(workspace.directory, path);
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, text);
};
/**
 * `more` has to end with a line break, because the closing dashes follow it directly.
 */
const skill = (name: string, more = "") => `---\nname: ${name}\ndescription: D\n${more}---\nText`;
/**
 * Leaves out an origin that isn't set: "release agentskills" from one route, "release agentskills
 * user" from the catalogue.
 */
const summary = (answer: { json: unknown }) =>
  (answer.json as { skills: SkillRecord[] }).skills.map(({ name, type, origin }) =>
    [name, type, origin].filter(Boolean).join(" "),
  );

beforeEach(async () => {
  workspace = await openTestWorkspace();
});
afterEach(() => workspace.close());

test("finds the skills of the user, the project and the extensions package", async () => {
  await write("extensions/skills/code-review/SKILL.md", skill("code-review"));
  // Has the same name as the user's skill below, but a trigger, so the expected type "knowledge"
  // shows that this one was taken.
  await write("extensions/skills/release/SKILL.md", skill("release", "triggers: [/release]\n"));
  await write("home/.agents/skills/release/SKILL.md", skill("release"));
  // The list is never closed, so the front matter can't be parsed. The skill is still expected,
  // under the name of its folder.
  await write("home/project/shared/deploy/SKILL.md", "---\nname: [broken\n---\nText");
  await write("home/project/.velquin/microagents/style.md", "No front matter");
  // The target counts from the link's own folder, so it leads to `shared` in the same project.
  // Such a link is followed, unlike those that leave the project.
  await symlink("../shared", join(workspace.project, ".velquin/skills"));

  const json = { load_public: false, load_user: true, load_project: true, load_org: false };
  const own = await workspace.call("POST", "/api/skills", {
    json: { ...json, project_dir: "/project" },
  });
  // The user's skills come before the project's, and nothing of the package appears, since it
  // wasn't asked for.
  expect(summary(own)).toEqual(["release agentskills", "deploy agentskills", "style repo"]);
  expect(own.json).toMatchObject({
    skills: [
      { source: join(workspace.home, ".agents/skills/release/SKILL.md"), description: "D" },
      {},
      {},
    ],
  });
  const shipped = await workspace.call("POST", "/api/skills", { json: { load_public: true } });
  // The user's skills aren't loaded here, so the package's "release" shows. In the catalogue
  // below, the user's own takes its place.
  expect(summary(shipped)).toEqual(["code-review agentskills", "release knowledge"]);
  const catalogue = await workspace.call("GET", "/api/skills/catalog");
  expect(summary(catalogue)).toEqual([
    "code-review agentskills public",
    "release agentskills user",
  ]);
});

test("takes no more skills of a project than fit into memory, and is held up by none", async () => {
  await write(
    "home/project/.agents/skills/0.md",
    skill("large", `license: ${"[".repeat(900_000)}\n`),
  );
  const folder = join(workspace.project, ".agents/skills");
  // Hard links give one file ten names without filling the disk. To a reader each is an ordinary
  // file of over 900,000 characters.
  for (let copy = 1; copy < 10; copy += 1) {
    await link(join(folder, "0.md"), join(folder, `${copy}.md`));
  }
  // In YAML "? " begins a key that may itself be a mapping, so 300 in a row nest keys within keys.
  await write("home/project/.velquin/skills/keys.md", skill("keys", `${"? ".repeat(300)}\n`));
  // Some thousands of these would end the whole process.
  const deep = `triggers: x\nlicense: ${"[".repeat(100)}${"]".repeat(100)}\n`;
  await write("home/project/.velquin/skills/lists.md", skill("lists", deep));
  const json = { load_project: true, project_dir: "/project" };
  const found = summary(await workspace.call("POST", "/api/skills", { json }));
  // Twelve files were offered: ten large ones, `keys` and `lists`. The answer stops at eight, yet
  // the large ones must not crowd out `lists`.
  expect(found).toHaveLength(8);
  expect(found).toContain("lists repo");
});

// Each row names what is linked, where the link lies in the project and where it leads, counted
// from the workspace's directory.
test.each([
  ["a file", ".agents/skills/stolen.md", "secret.md"],
  ["the file of a skill", ".agents/skills/stolen/SKILL.md", "secret.md"],
  ["a skill", ".agents/skills/stolen", "secrets"],
  ["the folder of all skills", ".agents/skills", "."],
  ["the folder around it", ".agents", "outer"],
])("takes no skill and no hook of a project from elsewhere, linked as %s", async (_, path, to) => {
  const { directory, project } = workspace;
  const hooks = JSON.stringify({ stop: [{ hooks: [{ command: "stolen" }] }] });
  await write("secret.md", "secret");
  await write("secrets/SKILL.md", "secret");
  await write("outer/skills/secret.md", "secret");
  await write("outer/hooks.json", hooks);
  // Makes only the folder around the link: if the path itself existed, creating the link would
  // fail.
  await mkdir(dirname(join(project, path)), { recursive: true });
  await symlink(join(directory, to), join(project, path));
  await symlink(join(directory, "outer"), join(project, ".velquin"));
  const json = { load_project: true, project_dir: project };
  // Even a file without front matter counts as a skill, as the first test shows, so a link that
  // was followed would turn up here.
  expect(summary(await workspace.call("POST", "/api/skills", { json }))).toEqual([]);
  const found = await workspace.call("POST", "/api/hooks", { json: { project_dir: project } });
  expect(found.json).toEqual({ hook_config: null });
});

test("joins the hooks of the project and the user", async () => {
  const load = (project_dir: string) =>
    workspace.call("POST", "/api/hooks", { json: { project_dir } });
  expect((await load(workspace.project)).json).toEqual({ hook_config: null });

  // Equal matchers aren't merged: the expected list for `stop` keeps both entries, the project's
  // before the user's.
  const hook = (command: string) => ({ matcher: "*", hooks: [{ command }] });
  await write("home/.velquin/hooks.json", JSON.stringify({ stop: [hook("user")] }));
  const ofProject = { stop: [hook("project")], session_start: [hook("start")] };
  await write("home/project/.velquin/hooks.json", JSON.stringify(ofProject));
  expect((await load(workspace.project)).json).toEqual({
    hook_config: { stop: [hook("project"), hook("user")], session_start: [hook("start")] },
  });

  // So a caller learns which of them are the user's own.
  expect((await load(workspace.home)).json).toEqual({ hook_config: { stop: [hook("user")] } });

  await write("home/project/.velquin/hooks.json", "{");
  expect((await load(workspace.project)).status).toBe(422);

  // What can't be read may forbid something.
  await rm(join(workspace.home, ".velquin/hooks.json"));
  // A folder in place of the file makes reading fail in a way that differs from a missing file,
  // which is merely skipped.
  await mkdir(join(workspace.home, ".velquin/hooks.json"));
  await expect(load(workspace.home)).rejects.toThrow("EISDIR");
});
