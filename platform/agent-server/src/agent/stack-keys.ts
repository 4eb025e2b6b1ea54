/** What the launcher, or who started it, gives the servers of the stack, and no command needs. */
const STACK_KEYS = [
  "VQ_SESSION_API_KEYS_0",
  "VQ_SECRET_KEY",
  "LOCAL_BACKEND_API_KEY",
  "AUTOMATION_KV_SECRET",
  "AUTOMATION_LOCAL_API_KEY",
  "AUTOMATION_AGENT_SERVER_API_KEY",
  "WEBUI_SESSION_API_KEY",
  "DRAV_WEB_KEY",
  "VQ_TELEMETRY_HTTP_TOKEN",
  "VQ_TELEMETRY_SALT",
];
/** Commands call the automation backend with it, but nobody has to read it. */
const AUTOMATION_KEY = "VELQUIN_AUTOMATION_API_KEY";

export function withoutStackKeys(environment: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  return Object.fromEntries(
    Object.entries(environment).filter(([name]) => !STACK_KEYS.includes(name)),
  );
}

export function stackKeysIn(environment: NodeJS.ProcessEnv): string[] {
  return [...STACK_KEYS, AUTOMATION_KEY].flatMap((name) => environment[name] ?? []);
}
