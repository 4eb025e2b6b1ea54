/*
 * Takes in the archives that script automations run from, and lets other routes check that one is
 * there. An upload answers the path under which the store keeps it, and that path comes back later
 * in a request as `tarball_path`, where findBundle looks it up.
 */
import type { DescribedRoute } from "../../../server-kit/src/http/describe-api.ts";
import { readBytes } from "../../../server-kit/src/http/read-text.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { API_PREFIX, type Context } from "../context.ts";
import { refuse } from "../read-checked.ts";

const MAX_BYTES = 32_000_000;

export const bundleRoutes = ({ store }: Context): DescribedRoute[] => [
  {
    method: "POST",
    path: `${API_PREFIX}/v1/uploads`,
    summary:
      "Takes the bundle of a script automation, named by ?name=: a gzip-compressed tar archive as the body itself. Answers its `tarball_path`.",
    async handle({ body, query }) {
      const content = await readBytes(body, MAX_BYTES);
      // An empty body would otherwise be stored and get a path that passes findBundle.
      if (content.length === 0) throw new ApiError(422, "The upload is empty.");
      return {
        json: { tarball_path: store.bundles.add(query.get("name") || "automation", content) },
      };
    },
  },
];

/** Refuses an automation whose runs would find no script. */
export function findBundle({ store }: Context, path: string): void {
  // Only presence is checked; the content isn't opened.
  if (store.bundles.has(path)) return;
  throw refuse([
    {
      field: "tarball_path",
      code: "value_error",
      message: "There is no such bundle. Upload it, then use the path that the upload answers.",
    },
  ]);
}
