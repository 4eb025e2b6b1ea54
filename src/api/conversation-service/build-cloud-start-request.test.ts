/*
 * Checks the start request for a cloud as a plain value, without a server. The cases cover a
 * request with next to nothing chosen, the two ways in which an automation setup reaches an agent,
 * and the pairs of relay and repository that are accepted or refused.
 */
import { expect, test } from "vitest";
import {
  buildCloudStartRequest,
  buildGitLabBrokerStartFields,
} from "./build-cloud-start-request.ts";

// The comparison is exact, so an optional field that slipped in would fail it. An empty message
// counts as none, and an active meta profile adds no router text while the router isn't asked for
// at the start.
test("asks for no more than the user has chosen", () => {
  expect(buildCloudStartRequest({ initialUserMsg: "", hasActiveMetaProfile: true })).toEqual({
    generate_title_on_submit: true,
    initial_message: null,
    title: null,
    selected_repository: null,
    selected_branch: null,
    git_provider: null,
    plugins: null,
    parent_conversation_id: null,
    sandbox_id: null,
    agent_profile_id: null,
    trigger: "gui",
  });
});

test("each kind of agent learns in its own way that it sets up an automation", () => {
  // The context ends in a full stop and has its own text, so it can be found again in the system
  // message or in the user's message.
  const setup = {
    initialUserMsg: "Hello",
    automationSetup: true,
    automationSetupTags: { automationsetup: "done", automationeditid: "7" },
    automationSetupContext: "The form is empty.",
  };
  // The given "done" comes out as "draft", since a new setup starts there, while the edited
  // automation's id is kept.
  const tags = { automationsetup: "draft", automationeditid: "7" };
  const own = buildCloudStartRequest(setup);
  expect(own).toMatchObject({ tags, initial_message: { content: [{ text: "Hello" }] } });
  expect(own.client_tools?.map(({ name }) => name)).toEqual([
    "tavrel_ui_control",
    "launch_child_conversation",
    "automation_form_update",
  ]);
  // The context comes last, after a blank line that parts it from the fixed instructions.
  expect(own.system_message_suffix).toMatch(/\n\nThe form is empty\.$/);

  const acp = buildCloudStartRequest({ ...setup, agentProfileKind: "acp" });
  // An ACP agent reads the context in the first message, and gets neither client tools nor a
  // system suffix.
  const text = "Hello\n\nThe form is empty.";
  expect(acp).toMatchObject({ tags, initial_message: { content: [{ text }] } });
  expect(acp).not.toHaveProperty("client_tools");
  expect(acp).not.toHaveProperty("system_message_suffix");
});

test("the GitLab relay opens the selected project and no other", () => {
  const relay = { project: "acme/app", access: "read" };
  const selection = { selected_repository: "acme/app", git_provider: "gitlab" };
  const gitlab_broker = { project: "acme/app", access: "read" };
  // The first number is the selection's connection, the second the relay's. Either may be missing,
  // and then the other one is used.
  for (const [connections, expected] of [
    [[undefined, undefined], { gitlab_broker }],
    [[undefined, 8], { gitlab_broker, git_provider_id: 8 }],
    [[7, 7], { gitlab_broker, git_provider_id: 7 }],
    [[7, undefined], { gitlab_broker, git_provider_id: 7 }],
  ] as const) {
    const [git_provider_id, gitProviderId] = connections;
    expect(
      buildGitLabBrokerStartFields({ ...relay, gitProviderId }, { ...selection, git_provider_id }),
    ).toEqual(expected);
  }
  // In order: an empty project on both sides, an unknown access level, two different connections,
  // another repository, another provider and no selection. The empty pair is equal, yet it names
  // no project.
  for (const [badRelay, badSelection] of [
    [
      { ...relay, project: "" },
      { ...selection, selected_repository: "" },
    ],
    [{ ...relay, access: "owner" }, selection],
    [
      { ...relay, gitProviderId: 8 },
      { ...selection, git_provider_id: 7 },
    ],
    [relay, { ...selection, selected_repository: "acme/web" }],
    [relay, { ...selection, git_provider: "github" }],
    [relay, null],
  ] as const) {
    expect(() => buildGitLabBrokerStartFields(badRelay, badSelection)).toThrow("does not match");
  }
});
