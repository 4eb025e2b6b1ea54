import { openInside } from "../../../server-kit/src/files/inside-folder.ts";
import { answerWithFile } from "../../../server-kit/src/http/answer-with-file.ts";
import { ApiError, type Route } from "../../../server-kit/src/http/route.ts";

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
      const path = params.path ?? "";
      const file = directory && (await openInside(directory, path).catch(() => null));
      if (!file) throw new ApiError(404, "Not found");

      const answer = await answerWithFile(path || directory, file, headers);
      const protection: Record<string, string> = { "X-Content-Type-Options": "nosniff" };
      // Pages from a workspace stand on the origin that also keeps the user's keys: their scripts
      // never run, wherever they are opened, and other hosts don't hear of them. Browsers refuse to
      // show a PDF in such a sandbox.
      if (answer.headers?.["Content-Type"] !== "application/pdf") {
        protection["Content-Security-Policy"] =
          "sandbox allow-same-origin; default-src 'self' data: 'unsafe-inline'";
      }
      return { ...answer, headers: { ...answer.headers, ...protection } };
    },
  };
}
