// @vitest-environment jsdom
import { SettingsClient } from "@velquin/agent-server-client";
import { act } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useAcpCredentialForm } from "./use-acp-credential-form.ts";

test("typed credentials become secrets, and blank fields leave theirs alone", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection(null);
  const settings = new SettingsClient(backend);
  // Stored before the form is rendered, so the form meets a credential that the user hasn't typed.
  await settings.upsertSecret({ name: "CLAUDE_CODE_OAUTH_TOKEN", value: "stored" });

  let agent = "claude-code";
  const { result: form, rerender } = renderTestHook(() => useAcpCredentialForm(agent));
  // The list of secrets loads asynchronously, and the conflicts checked below depend on it.
  await vi.waitFor(() => expect(form.current.credentialsConfigured).toBe(true));
  const type = (name: string, text: string) => act(() => form.current.setValue(name, text));
  const save = () => act(() => form.current.save());

  // Text of nothing but whitespace counts as blank, so the form isn't dirty and the save below
  // leaves the stored token as it was.
  type("CLAUDE_CODE_OAUTH_TOKEN", " \n ");
  expect(form.current.isDirty).toBe(false);
  type("ANTHROPIC_BASE_URL", "http://proxy\n");
  // One side of the pair is stored and the other merely typed: a conflict counts both kinds of
  // value.
  expect(form.current.conflicts).toEqual([["CLAUDE_CODE_OAUTH_TOKEN", "ANTHROPIC_BASE_URL"]]);
  expect(await save()).toBe(true);
  expect(await settings.getSecret("CLAUDE_CODE_OAUTH_TOKEN")).toBe("stored");
  // The newline typed at the end didn't reach the secret.
  expect(await settings.getSecret("ANTHROPIC_BASE_URL")).toBe("http://proxy");

  // The same mounted form now gets another provider, which must drop the text typed for the former
  // one.
  agent = "codex";
  rerender();
  expect(form.current.values).toEqual({});
  type("CODEX_AUTH_JSON", "{}");
  await setFaults({ method: "PUT", path: "/api/settings/secrets", status: 422 });
  expect(await save()).toBe(false);
  // A refused save resolves to false rather than throwing, and the typed text stays for another
  // try.
  expect(form.current.values).toEqual({ CODEX_AUTH_JSON: "{}" });
});
