import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { withPluginSkills } from "../conversations/with-plugin-skills.ts";
import { fetchSource } from "./fetch-source.ts";
import { loadPluginSkills } from "./load-plugin-skills.ts";
import type { Source } from "./locate-source.ts";

const { signal } = new AbortController();

test("gives an agent the skills of the plugins that its start names", async () => {
  const directory = await mkdtemp(join(tmpdir(), "plugin-test-"));
  onTestFinished(() => rm(directory, { recursive: true }));
  await mkdir(join(directory, "skills/greet"), { recursive: true });
  await writeFile(
    join(directory, "skills/greet/SKILL.md"),
    "---\nname: greet\ntriggers: [hello]\n---\nSay hello.",
  );
  await writeFile(join(directory, "skills/huge.md"), "x".repeat(1_100_000));
  const request = {
    agent_profile_id: "",
    agent_launch_additions: { system_message_suffix_append: "More" },
    plugins: [{ source: "github:ada/plugin" }],
  };
  const load = (plugin: Source) =>
    loadPluginSkills(plugin, {
      signal,
      extensionsPath: null,
      fetch: (wanted, ...rest) => fetchSource({ ...wanted, source: directory }, ...rest),
    });
  expect(await withPluginSkills(request as never, load)).toMatchObject({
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

test.each([
  "/home/ada/plugin",
  "file:///home/ada/plugin",
  "http://git.example/a",
  "https://user:token@git.example/a",
  "git@git.example:a",
])("fetches nothing from %s, which a link may name", async (source) => {
  const options = { signal, extensionsPath: null };
  await expect(loadPluginSkills({ source }, options)).rejects.toThrow("has to be");
});
