import { expect, test } from "vitest";
import { getPluginDisplayName, isLocalPluginSource } from "./plugin-reference.ts";

test.each([
  [{ source: "github:acme/tools", name: "Tools" }, "Tools", false],
  [{ source: "github:acme/tools", repo_path: "plugins/lint/" }, "lint", false],
  [{ source: "github:acme/tools" }, "acme/tools", false],
  [{ source: "https://git.example/acme/tools.git" }, "tools", false],
  [{ source: "FILE:///home/me/tools" }, "tools", false],
  [{ source: "./tools/.git" }, "./tools/.git", true],
  [{ source: "tools" }, "tools", true],
])("%o is called %s", (plugin, name, isLocal) => {
  expect(getPluginDisplayName(plugin)).toBe(name);
  expect(isLocalPluginSource(plugin)).toBe(isLocal);
});
