/*
 * Tests which files of a conversation's working directory are served and with what headers, which
 * paths are refused, and how byte ranges are answered. Before each test, secrets are laid in the
 * home folder and in a neighbour of the project, along with links that lead out of the project and
 * one that stays inside. The helper puts a path into the address as it is written, so the cases
 * choose their own encoding.
 */
import { mkdir, symlink, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { openTestWorkspace } from "./open-test-workspace.ts";

let workspace: Awaited<ReturnType<typeof openTestWorkspace>>;
const read = (path: string, range?: string) =>
  workspace.call("GET", `/api/conversations/known/workspace/${path}`, {
    headers: range ? { range } : {},
  });

beforeEach(async () => {
  workspace = await openTestWorkspace();
  const { home, project } = workspace;
  await writeFile(join(home, "secret.txt"), "secret");
  // Begins with the project's own name, so a check that only compared the start of the path would
  // let it through.
  await mkdir(join(home, "project-two"));
  await writeFile(join(home, "project-two/secret.txt"), "secret");
  await mkdir(join(project, "docs"));
  await writeFile(join(project, "docs/a b.html"), "<h1>Hello</h1>");
  // Neither this file nor `data` has an extension, so their media types must come from the
  // content.
  await writeFile(join(project, "notes"), "0123456789");
  await writeFile(join(project, "data"), Buffer.from([1, 0, 2]));
  await symlink(home, join(project, "folder-link"));
  await symlink(join(home, "secret.txt"), join(project, "file-link"));
  await symlink("notes", join(project, "inner-link"));
});
afterEach(() => workspace.close());

test("serves what lies in the working directory, with its media type", async () => {
  const page = await read("docs/a%20b.html");
  expect(page).toMatchObject({ status: 200, text: "<h1>Hello</h1>" });
  expect(page.headers).toMatchObject({
    "Content-Type": "text/html; charset=utf-8",
    "Content-Security-Policy":
      "sandbox allow-same-origin; default-src 'self' data: 'unsafe-inline'",
  });
  expect((await read("inner-link")).headers["Content-Type"]).toBe("text/plain; charset=utf-8");
  expect((await read("data")).headers["Content-Type"]).toBe("application/octet-stream");
});

test.each([
  ["two dots", "../secret.txt"],
  ["encoded dots and slash", "%2e%2e%2fsecret.txt"],
  ["a neighbour whose name begins the same", "../project-two/secret.txt"],
  ["an absolute path", "/etc/passwd"],
  ["an encoded absolute path", "%2Fetc%2Fpasswd"],
  ["a linked folder", "folder-link/secret.txt"],
  ["a linked file", "file-link"],
  ["a NUL byte", "notes%00"],
])("refuses to leave it through %s", async (_, path) => {
  // The answer is the same for every way out and doesn't tell that something lies there.
  expect(await read(path)).toMatchObject({ status: 404, json: { detail: "Not found" } });
});

// The ten bytes have positions 0 to 9. So "-2" means 8 and 9, "10-" starts just past the end, and
// a request for several ranges gets the whole file.
test.each([
  ["bytes=2-4", 206, "234", "bytes 2-4/10"],
  ["bytes=7-", 206, "789", "bytes 7-9/10"],
  ["bytes=-2", 206, "89", "bytes 8-9/10"],
  ["bytes=10-", 416, "", "bytes */10"],
  ["bytes=0-1,4-5", 200, "0123456789", undefined],
])("answers the range %s", async (range, status, text, contentRange) => {
  const answer = await read("notes", range);
  expect(answer).toMatchObject({ status, text });
  expect(answer.headers["Content-Range"]).toBe(contentRange);
});
