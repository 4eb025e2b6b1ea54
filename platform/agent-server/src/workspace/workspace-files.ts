import { realpath } from "node:fs/promises";
import { isAbsolute, join, relative, sep } from "node:path";
import { ApiError, type Route } from "../http/route.ts";
import { answerWithFile } from "./answer-with-file.ts";

/** The files of a conversation's working directory, as images and frames load them. */
export function workspaceFilesRoute(
  workingDirectoryOf: (conversationId: string) => string | null,
): Route {
  return {
    method: "GET",
    path: "/api/conversations/:id/workspace/:path*",
    openTo: "workspace-session",
    async handle({ params, headers }) {
      const directory = workingDirectoryOf(params.id ?? "");
      const file = directory && (await findInside(directory, params.path ?? ""));
      if (!file) throw new ApiError(404, "Not found");

      const answer = await answerWithFile(file, headers);
      const protection: Record<string, string> = { "X-Content-Type-Options": "nosniff" };
      // Pages from a workspace stand on the origin that also keeps the user's keys: their scripts
      // never run, wherever they are opened. Browsers refuse to show a PDF in such a sandbox.
      if (answer.headers?.["Content-Type"] !== "application/pdf") {
        protection["Content-Security-Policy"] = "sandbox allow-same-origin";
      }
      return { ...answer, headers: { ...answer.headers, ...protection } };
    },
  };
}

/** The real path of a file, unless it lies outside of the folder: by "..", or through a link. */
async function findInside(directory: string, path: string): Promise<string | null> {
  try {
    const folder = await realpath(directory);
    const file = await realpath(join(folder, path));
    const way = relative(folder, file);
    return way === ".." || way.startsWith(`..${sep}`) || isAbsolute(way) ? null : file;
  } catch {
    return null;
  }
}
