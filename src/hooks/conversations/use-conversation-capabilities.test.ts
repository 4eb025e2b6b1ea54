// @vitest-environment jsdom
import { waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import {
  useConversationConfigurationAdditions,
  useConversationMcpInstall,
} from "./use-conversation-capabilities.ts";

test("a cloud's conversation takes only what both the cloud and its server know of", async () => {
  const { served, planAnswer, getRequests } = await openTestCloud();
  await planAnswer("GET", "/server_info", 200, {
    capabilities: ["conversation_configuration_additions_v1"],
  });
  const runtime = { conversationUrl: `${served.host}/api/conversations/a`, sessionApiKey: "key" };
  const { result } = renderTestHook(() => {
    const running = { ...runtime, sandboxStatus: "RUNNING" };
    return {
      canAdd: useConversationConfigurationAdditions(true, running),
      canAddToPaused: useConversationConfigurationAdditions(true, {
        conversationUrl: "http://paused.example",
        sandboxStatus: "PAUSED",
      }),
      ...useConversationMcpInstall(true, running),
    };
  });
  await waitFor(() =>
    expect(result.current).toEqual({ canAdd: true, canAddToPaused: false, canInstall: false }),
  );
  expect((await getRequests()).filter(({ path }) => path === "/server_info")).toHaveLength(1);
});
