/*
 * Runs the setup steps against two real test services. The tests repeat attempts whose answer got
 * lost, switch backends midway and take away drafts or endpoints. They change things through
 * `AutomationSetupService` and look at the outcome through `AutomationService` or by asking a
 * service directly.
 */
import { expect, test } from "vitest";
import { createTarGz } from "#/utils/automations/create-tar-gz.ts";
import { AutomationService } from "./automation-service.api.ts";
import { openTestAutomations } from "./open-test-automations.ts";
import { AutomationSetupService, type SetupRequest } from "./setup-calls.ts";

const BODY = {
  name: "Digest",
  prompt: "Sum up",
  trigger: { type: "cron", schedule: "0 9 * * *", timezone: "UTC" },
};

/**
 * `others` changes the request, `changes` only the body it builds, so a new name has to be given
 * in both.
 */
const request = (others: Partial<SetupRequest> = {}, changes: object = {}): SetupRequest => ({
  name: BODY.name,
  buildBody: () => ({ ...BODY, ...changes }),
  ...others,
});

const draftIds = async () =>
  (await AutomationService.listServerDrafts()).drafts.map(({ id }) => id);

test("what an attempt has made whose answer got lost isn't made again", async () => {
  await openTestAutomations();
  // Taken before the first save, so that whatever follows counts as made since then.
  const lostSince = Date.now();
  const draft = await AutomationSetupService.saveDraft(undefined, "/v1/preset/prompt", request());
  const changed = request({ lostSince }, { prompt: "Sum it all up" });
  // No draft id is given: the draft is found by its name and time, then updated.
  const again = await AutomationSetupService.saveDraft(undefined, "/v1/preset/prompt", changed);
  expect(again).toMatchObject({ id: draft?.id, draft: { prompt: "Sum it all up" } });

  // A test of the draft leaves an automation of the same name, which never runs by itself.
  await AutomationService.dispatchServerDraft(draft?.id ?? "");
  // The automation left by the test has the state "DRAFT" and is passed over, so this one is
  // really created.
  const first = await AutomationSetupService.createFromSetup("prompt", request({ lostSince }));
  expect(first).toMatchObject({ enabled: true, state: "ACTIVE" });
  // Name and trigger still match, so `first` is updated; the prompt plays no part in the search.
  // The draft is deleted afterwards.
  const second = await AutomationSetupService.createFromSetup("prompt", changed, draft?.id);
  expect(second).toMatchObject({ id: first.id, prompt: "Sum it all up" });
  expect(await draftIds()).toEqual([]);
  // `lostAs` holds the old name. A search for "News" would find nothing and create a second
  // automation.
  const renamed = request({ name: "News", lostSince, lostAs: BODY }, { name: "News" });
  const third = await AutomationSetupService.createFromSetup("prompt", renamed);
  expect(third).toMatchObject({ id: first.id, name: "News" });
  // Without `lostSince` nothing is searched for, so an equal request creates another automation.
  expect((await AutomationSetupService.createFromSetup("prompt", request())).id).not.toBe(first.id);
});

test("all steps go to the backend where the first one went", async () => {
  const { first, second } = await openTestAutomations();
  const archive = await createTarGz([{ name: "main.py", content: "" }]);
  const draft = await AutomationSetupService.saveDraft(undefined, "/v1/preset/prompt", request());
  // Not awaited yet, so that the switch below happens while the steps are still under way.
  const creating = AutomationSetupService.createFromSetup(
    "custom",
    request({
      webhook: { name: "Pager", source: "pager", event_key_expr: "type", signature_header: "X-S" },
      archive,
      buildBody: (tarball_path) => ({
        name: BODY.name,
        trigger: { type: "event", source: "pager", on: "incident" },
        tarball_path,
        entrypoint: "python3 main.py",
      }),
    }),
    draft?.id,
  );
  second.open();
  const { id } = await creating;
  expect((await second.ask("GET", "/v1")).json.total).toBe(0);
  expect((await second.ask("GET", "/v1/webhooks")).json.total).toBe(0);
  // `AutomationService` asks the active backend, so the first must be active again before its
  // files and drafts are read.
  first.open();
  expect(await AutomationService.fetchTarballBytes(id)).toEqual(archive);
  expect(await draftIds()).toEqual([]);
});

test("a draft that was deleted elsewhere is made anew, and only its own status tells that there are none", async () => {
  const { first } = await openTestAutomations();
  const save = (others?: Partial<SetupRequest>) =>
    AutomationSetupService.saveDraft("gone", "/v1/preset/prompt", request(others));
  const draft = await save();
  expect(await draftIds()).toEqual([draft?.id]);

  const refuse = (path: string) =>
    first.control("POST", "answers", { method: "POST", path, status: 404, body: {} });
  // The upload belongs to preparing the body, where a 404 isn't taken as a lack of drafts but
  // passed on.
  await refuse("/v1/uploads");
  const archive = await createTarGz([{ name: "main.py", content: "" }]);
  await expect(save({ archive })).rejects.toMatchObject({ status: 404 });
  // Updating "gone" fails first, then creating is refused as well, and only that gives null.
  await refuse("/v1/drafts");
  expect(await save()).toBeNull();
});
