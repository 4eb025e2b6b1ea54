/*
 * Compares the text that an agent is told about its surroundings with a complete expected block,
 * then tries the shortest input that still gives a block and inputs that give none.
 */
import { expect, test } from "vitest";
import { buildRuntimeServicesSystemSuffix } from "./runtime-services.ts";

test("tells an agent which services it can reach", () => {
  const services = {
    automation: { url_from_agent: "http://b", docs_url: "http://b/docs", auth_env_var: "KEY" },
    agent_server: { url_from_agent: "http://a", description: "" },
  };
  // The line of four spaces comes from the empty description: an empty text is kept, and the stock
  // sentence replaces a missing one alone.
  const text = `<RUNTIME_SERVICES>
You are running inside an agent-tavrel dev stack started in 'safe' mode.
The following services are reachable from your sandbox. URLs are written
from your point of view (i.e., as you should curl/fetch them).

* Agent Server (you): http://a
${" ".repeat(4)}
* Automation backend: http://b
    Velquin Automations service.
    Docs:    http://b/docs
    Auth:    header 'X-Session-API-Key: $KEY'

Trust this block over guessing: do not assume any other URLs are running.
In particular, http://a inside your sandbox is the Agent Server
you are running inside of — NOT the automation backend.
</RUNTIME_SERVICES>`;
  expect(buildRuntimeServicesSystemSuffix({ mode: "safe", services })).toBe(text);
  expect(buildRuntimeServicesSystemSuffix(` ${JSON.stringify({ mode: "safe", services })} `)).toBe(
    text,
  );

  // An empty `services` record is enough for a block, without a mode or an agent server to name.
  const bare = buildRuntimeServicesSystemSuffix({ services: {} });
  expect(bare).toMatch(/dev stack\.\n/);
  expect(bare).toContain("* Automation backend: not running in this dev mode");
  expect(bare).not.toContain("In particular");
  // Each of these fails to parse or has no record under `services`.
  for (const value of [
    undefined,
    null,
    "",
    "  ",
    "{",
    "[]",
    [],
    { mode: "safe" },
    { services: [] },
  ]) {
    expect(buildRuntimeServicesSystemSuffix(value)).toBeUndefined();
  }
});
