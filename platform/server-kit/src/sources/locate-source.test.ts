import { expect, test } from "vitest";
import { locateSource, nameOfSource, withoutSecrets } from "./locate-source.ts";

test.each([
  ["github:ada/plugin", "https://github.com/ada/plugin"],
  ["https://git.example/a/b.git", "https://git.example/a/b.git"],
  ["git://git.example/a", "git://git.example/a"],
  ["ssh://git@git.example/a", "ssh://git@git.example/a"],
  ["git@git.example:a/b.git", "git@git.example:a/b.git"],
  ["https://ada:to%20ken@git.example/a", "https://git.example/a"],
])("fetches %s from %s", (source, found) => {
  expect(locateSource({ source })).toMatchObject({ address: found });
});

test.each([
  "plugin",
  "ext::sh -c id",
  "--upload-pack=id",
  "github:../../x",
  "ssh://-oProxyCommand=id/x",
  "-oProxyCommand=id@host:x",
  "git@host:-x",
  "git@-oProxyCommand=id:x",
  "file://elsewhere/x",
  "https://git.example/a?token=hush",
  "https://ada:hush/@git.example/a",
  "fd::17/foo",
  "ada:hush@git.example:a",
  "https:ada:hush@git.example/a",
])("refuses %s, and names no secret of it", (source) => {
  const refused = () => locateSource({ source });
  expect(refused).toThrow("can't be used");
  expect(refused).not.toThrow("hush");
});

test.each([
  [{ source: "git@host:ada/tools.git" }, "tools"],
  [{ source: "git@host:tools" }, "tools"],
  [{ source: "/srv/tools.git/" }, "tools"],
  [{ source: "github:ada/tools", repo_path: "plugins/notes" }, "notes"],
])("%j is called %s", (source, name) => {
  expect(nameOfSource(source)).toBe(name);
});

test("shows no secret of a source", () => {
  expect(withoutSecrets("https://ghp_x@git.example/a?sig=x#y")).toBe("https://git.example/a#y");
  expect(withoutSecrets("ssh://git:hush@host/a")).toBe("ssh://git@host/a");
  expect(withoutSecrets("https://git.example/a")).toBe("https://git.example/a");
});
