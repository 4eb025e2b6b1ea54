import { mkdir, readdir, readFile, symlink, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { Readable } from "node:stream";
import { afterEach, beforeEach, expect, test } from "vitest";
import { openTestWorkspace } from "./open-test-workspace.ts";

let workspace: Awaited<ReturnType<typeof openTestWorkspace>>;
const upload = (path: string, chunks: AsyncIterable<string> | string[]) =>
  workspace.call("POST", `/api/file/upload?path=${encodeURIComponent(path)}`, {
    headers: { "content-type": "multipart/form-data; boundary=line" },
    body: Readable.from(chunks),
  });
const formWith = (field: string, text: string) => [
  `--line\r\nContent-Disposition: form-data; name="${field}"; filename="x"\r\n\r\n`,
  text,
  "\r\n--line--\r\n",
];

beforeEach(async () => {
  workspace = await openTestWorkspace();
});
afterEach(() => workspace.close());

test("takes an upload whole or not at all", async () => {
  const target = join(workspace.project, "new folder/notes.txt");
  expect((await upload(target, formWith("file", "first"))).json).toEqual({ success: true });
  expect(await readFile(target, "utf8")).toBe("first");

  async function* cutOff() {
    yield* formWith("file", "second").slice(0, 2);
    throw new Error("The client has gone");
  }
  await expect(upload(target, cutOff())).rejects.toThrow("The client has gone");
  expect((await upload(target, formWith("other", "third"))).status).toBe(400);
  expect((await upload(workspace.project, formWith("file", "fourth"))).status).toBe(400);

  expect(await readFile(target, "utf8")).toBe("first");
  expect(await readdir(join(workspace.project, "new folder"))).toEqual(["notes.txt"]);
  expect(await readdir(workspace.home)).toEqual(["project"]);
  const answer = await workspace.call(
    "GET",
    `/api/file/download?path=${encodeURIComponent(target)}`,
  );
  expect(answer.text).toBe("first");
});

test("shows no file from elsewhere as the plan, and leaves one alone that an upload meets", async () => {
  const { home, project } = workspace;
  const secret = join(home, "secret");
  await writeFile(secret, "secret");
  await mkdir(join(project, ".agents_tmp"));
  const download = (path: string) =>
    workspace.call("GET", `/api/file/download?path=${encodeURIComponent(join(project, path))}`);
  await symlink(secret, join(project, ".agents_tmp/PLAN.md"));
  await symlink(secret, join(project, "link"));
  expect((await download(".agents_tmp/PLAN.md")).status).toBe(403);
  expect((await download("link")).text).toBe("secret");

  await upload(join(project, "link"), formWith("file", "attachment"));
  expect((await download("link")).text).toBe("attachment");
  expect(await readFile(secret, "utf8")).toBe("secret");
});

test("lists the folders that can be opened", async () => {
  await mkdir(join(workspace.project, "b"));
  await mkdir(join(workspace.project, ".hidden"));
  await symlink(workspace.home, join(workspace.project, "a-link"));
  await writeFile(join(workspace.project, "file"), "");
  const answer = await workspace.call("GET", "/api/file/search_subdirs?path=project");
  expect(answer.json).toMatchObject({
    items: [
      { name: "a-link", path: join(workspace.project, "a-link") },
      { name: "b", path: join(workspace.project, "b") },
    ],
    next_page_id: null,
  });
  expect((await workspace.call("GET", "/api/file/search_subdirs?path=gone")).status).toBe(404);
});
