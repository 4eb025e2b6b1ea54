// @vitest-environment jsdom
import { type CatalogSkill, SKILLS_CATALOG } from "@velquin/extensions/skills";
import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { SkillsService } from "./skills-service.ts";

const [first, second] = SKILLS_CATALOG as [CatalogSkill, CatalogSkill];

test("the catalogue of skills knows the same with an older agent server", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const answer = (status: number, body?: unknown) =>
    setFaults({ method: "GET", path: "/api/skills/catalog", status, body });

  // The category that the page knows replaces "old", but the license "own" stays, since the
  // server's value goes first there. "mine" comes from the user and is left as it is, category
  // included.
  await answer(200, {
    skills: [
      { name: first.name, origin: "public", category: "old", license: "own" },
      { name: "mine", origin: "user", category: "old" },
    ],
  });
  expect(await SkillsService.getSkillCatalog()).toMatchObject([
    { name: first.name, source: "public", category: first.category, license: "own" },
    { name: "mine", category: "old" },
  ]);

  // On a 404 the catalogue is put together from the shipped skills and the user's own. An own
  // skill with the name of a shipped one takes its place, so the second name is missing among the
  // public ones and stands at the end as "user".
  const mine = { name: second.name, content: "mine" };
  await setFaults(
    { method: "GET", path: "/api/skills/catalog", status: 404 },
    { method: "POST", path: "/api/skills", status: 200, body: { skills: [mine] } },
  );
  const catalogue = await SkillsService.getSkillCatalog();
  expect(catalogue.map(({ name, origin }) => [name, origin])).toEqual([
    ...SKILLS_CATALOG.filter(({ name }) => name !== second.name).map(({ name }) => [
      name,
      "public",
    ]),
    [second.name, "user"],
  ]);

  // An origin outside the two known ones fails the schema. A 403 must come through unchanged: only
  // a 404 means that the server has no catalogue.
  await answer(200, { skills: [{ name: "mine", origin: "elsewhere" }] });
  await expect(SkillsService.getSkillCatalog()).rejects.toThrow("malformed skill catalog");
  await answer(403);
  await expect(SkillsService.getSkillCatalog()).rejects.toMatchObject({ status: 403 });
});
