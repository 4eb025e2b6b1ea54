// @vitest-environment jsdom
import { ConversationClient } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { openTestConversation } from "./open-test-conversation.ts";
import {
  replaceConversationTags,
  updateConversationTagFlags,
  updateConversationTags,
  updateConversationTitle,
} from "./update-conversation.ts";

test("a cloud is told only the tags that change", async () => {
  const { planAnswer, getRequests } = await openTestCloud();
  // Gives the body of the latest request, so the updates have to be awaited one after another.
  const change = async (update: Promise<unknown>) => {
    await update;
    return (await getRequests()).at(-1)?.body;
  };
  // One answer for each of the three updates below.
  for (let times = 0; times < 3; times += 1) await planAnswer("PATCH", "*", 200, { id: "a" });
  const tags = { acpserver: "codex", b: "2" };
  const next = { acpserver: "codex", c: "3" };
  // `acpserver` is the same on both sides and is left out, `b` is missing from `next` and becomes
  // null, and `c` is new.
  expect(await change(replaceConversationTags("a", tags, next))).toEqual({
    tags: { b: null, c: "3" },
  });
  // Without any difference the request is still made, with an empty patch.
  expect(await change(replaceConversationTags("a", null, {}))).toEqual({ tags: {} });
  // A flag that is set travels as the string "true", one that is not as null, which removes the
  // tag.
  const flags = { pinned: true, archived: false };
  expect(await change(updateConversationTagFlags("a", flags))).toEqual({
    tags: { pinned: "true", archived: null },
  });
});

test("changes of an agent server's tags leave what others have set meanwhile", async () => {
  const { id, backend } = await openTestConversation();
  // A second client writes to the server directly, so that what the page believes is out of date.
  const otherBrowser = new ConversationClient({ host: backend.host, apiKey: backend.apiKey });
  await otherBrowser.updateConversation(id, { tags: { archived: "true", theirs: "1" } });

  // What the page still shows: it lacks `theirs` and has a tag `gone` that the server doesn't
  // hold.
  const shown = { archived: "true", gone: "1" };
  // Started together on purpose. Each change reads all tags and writes them all back, so without
  // taking turns the last write would drop what the other two had added.
  const answers = await Promise.all([
    updateConversationTagFlags(id, { pinned: true, archived: false }),
    updateConversationTags(id, (tags) => ({ ...tags, own: "2" })),
    replaceConversationTags(id, shown, { archived: "true", late: "3" }),
  ]);
  expect(answers.at(-1)).toMatchObject({ id });
  // The flags remove `archived` and add `pinned`, then `own` and `late` join. The last change
  // doesn't bring `archived` back, because it is equal in `shown` and in the wanted tags and so
  // isn't part of the difference.
  expect(answers.at(-1)?.tags).toEqual({ pinned: "true", theirs: "1", own: "2", late: "3" });
  expect(await updateConversationTitle(id, "Errand")).toMatchObject({ id, title: "Errand" });
});

test("a switch of the backend doesn't undo an update, nor move its conversation", async () => {
  const { backend, id } = await openTestConversation();
  // Not awaited: the connection is picked synchronously within this call, before the switch on the
  // next line.
  const update = updateConversationTitle(id, "Errand");
  setRegisteredBackends(() => [{ ...backend, id: "other", host: "http://other", apiKey: "" }]);
  expect(await update).toMatchObject({
    title: "Errand",
    conversation_url: `${backend.host}/api/conversations/${id}`,
    session_api_key: backend.apiKey,
  });
});
