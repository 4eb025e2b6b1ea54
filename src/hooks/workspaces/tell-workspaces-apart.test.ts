/*
 * Checks that names grow only as needed: "x/a/api" and "y/a/api" take two parents, "b/api" one,
 * and "web" none.
 */
import { expect, test } from "vitest";
import { tellWorkspacesApart } from "./tell-workspaces-apart.ts";

test("folders of the same name are named with those above them", () => {
  const workspaces = ["/x/a/api", "/y/a/api", "/b/api", "/web", "/api"].map((path) => ({
    id: path,
    name: path.split("/").at(-1) ?? "",
    path,
  }));
  const names = tellWorkspacesApart(workspaces).map(({ name }) => name);
  expect(names).toEqual(["x/a/api", "y/a/api", "b/api", "web", "api"]);
});
