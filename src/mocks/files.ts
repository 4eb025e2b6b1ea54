/*
 * Answers requests for the host's folders and for the files of a conversation from constants.
 * Browsing looks the path up in `FOLDERS`, while the content of a file is made up from the name
 * asked for. Commands are not run: they yield empty output and exit code 0.
 */
import type { HostDirectory, HostHome } from "@velquin/agent-server-client";
import { delay, http, HttpResponse } from "msw";

const HOME: HostHome = {
  home: "/home/velquin",
  favorites: [{ label: "Downloads", path: "/home/velquin/Downloads" }],
  locations: [],
};

/**
 * `list("/projects", "demo-app")` gives one entry with the path `/projects/demo-app`.
 */
const list = (parent: string, ...names: string[]): HostDirectory[] =>
  names.map((name) => ({ name, path: `${parent}/${name}` }));

/**
 * `Partial` makes the type checker demand a fallback for paths without a key.
 * `/projects/notes-service`, for one, then opens as an empty folder.
 */
const FOLDERS: Partial<Record<string, HostDirectory[]>> = {
  "/projects": list("/projects", "demo-app", "sample-tools", "notes-service"),
  "/projects/demo-app": list("/projects/demo-app", "web-client", "api-service"),
};

const FILES = ["file1.txt", "file2.txt", "file3.txt"];
const OTHER_FILES = ["notes.md", "plan.md", "report.md"];

/**
 * The first match wins, so `home` and `search_subdirs` must stay ahead of `:path`, which would
 * match them too.
 */
export const fileHandlers = [
  http.all("*/api/bash/execute_bash_command", () =>
    HttpResponse.json({ command: "", output: "", exit_code: 0 }),
  ),
  http.get("*/api/file/home", () => HttpResponse.json(HOME)),
  http.get("*/api/file/search_subdirs", ({ request }) => {
    const path = new URL(request.url).searchParams.get("path") ?? "";
    const folders = FOLDERS[path] ?? [];
    return HttpResponse.json({ path, items: folders, subdirs: folders, next_page_id: null });
  }),
  http.get<{ path: string }>("*/api/file/:path", ({ params }) =>
    HttpResponse.json({ path: `/${params.path}`, subdirs: [] }),
  ),
  http.get<{ conversationId: string }>(
    "/api/conversations/:conversationId/list-files",
    async ({ params }) => {
      await delay();
      return HttpResponse.json(
        params.conversationId === "test-conversation-id-2" ? OTHER_FILES : FILES,
      );
    },
  ),
  http.get("/api/conversations/:conversationId/select-file", async ({ request }) => {
    await delay();
    const file = new URL(request.url).searchParams.get("file");
    // A missing and an empty `file` parameter both lead to the 404.
    return file
      ? HttpResponse.json({ code: `Content of ${file}` })
      : HttpResponse.json(null, { status: 404 });
  }),
];
