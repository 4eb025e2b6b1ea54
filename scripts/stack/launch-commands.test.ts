/*
 * Pins down the exact command lines that start both backends for a given environment and uv
 * version. Each row is an environment with the text expected from it, and the arguments are joined
 * with spaces before they are compared.
 */
import { expect, test } from "vitest";
import { buildAgentServerCommand, UVX_CONSTRAINTS_FILE } from "./agent-server-command.ts";
import { buildAutomationCommand } from "./automation-command.ts";
import { SHARED_DEFAULTS } from "./defaults.ts";

const python = "--python >=3.12,<3.15";
const pinned = `--constraints ${UVX_CONSTRAINTS_FILE}`;
const release = (version: string) =>
  `--from velquin-agent-server==${version} --with velquin-sdk==${version} --with velquin-tools==${version} --with velquin-workspace==${version}`;

// The constraints file is left out for uv 0.6.4 but used for 0.10.0, and for 0.6.5 in the test
// below. The parts must therefore be compared as numbers, since "0.10.0" sorts before "0.6.5" as
// text. UV_PYTHON and UV_CONSTRAINT each replace the argument of the same purpose, and a local
// path wins over a git ref.
test.each([
  [{}, "uv 0.10.0 (build)", `${python} ${pinned} ${release("1.69.0")}`, "PyPI (1.69.0, default)"],
  [{}, "uv 0.6.4", `${python} ${release("1.69.0")}`, "PyPI (1.69.0, default)"],
  [
    { UV_PYTHON: "3.12", UV_CONSTRAINT: "c" },
    "uv 0.6.5",
    release("1.69.0"),
    "PyPI (1.69.0, default)",
  ],
  [{ VQ_AGENT_SERVER_VERSION: "1.70.0" }, "", `${python} ${release("1.70.0")}`, "PyPI (1.70.0)"],
  [
    { VQ_AGENT_SERVER_LOCAL_PATH: "/sdk", VQ_AGENT_SERVER_GIT_REF: "main" },
    "",
    `${python} --reinstall --from /sdk/velquin-agent-server --with-editable /sdk/velquin-sdk --with-editable /sdk/velquin-tools --with-editable /sdk/velquin-workspace`,
    "local (/sdk)",
  ],
])("the agent server from %j with %j", (env, uvVersion, packages, source) => {
  const command = buildAgentServerCommand(env, uvVersion);
  expect(command.source).toBe(source);
  expect(command.args.join(" ")).toBe(
    `${packages} --with posthog>=6,<7 agent-server --import-modules tavrel_ui_tool`,
  );
});

// The uv version is the same in all rows, so it is the chosen release, ref or checkout that drops
// the constraints file here.
test.each([
  [{}, `uvx ${python} ${pinned} --from velquin-automation==${SHARED_DEFAULTS.versions.automation}`],
  [{ VQ_AUTOMATION_VERSION: "1.41.0" }, `uvx ${python} --from velquin-automation==1.41.0`],
  [
    { VQ_AUTOMATION_GIT_REF: "main", VQ_AUTOMATION_REPO: "https://a.example/b" },
    `uvx ${python} --refresh --from git+https://a.example/b@main`,
  ],
  [{ VQ_AUTOMATION_LOCAL_PATH: "/a", VQ_AUTOMATION_GIT_REF: "x" }, "uv run --project /a"],
])("the automation backend from %j", (env, start) => {
  const { command, args } = buildAutomationCommand(env, "uv 0.6.5");
  expect([command, ...args].join(" ")).toBe(`${start} uvicorn velquin.automation.app:app`);
});
