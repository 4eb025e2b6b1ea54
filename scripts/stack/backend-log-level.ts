const DEFAULT_BACKEND_LOG_LEVEL = "WARNING";

/** The only names that the automation backend's web server accepts; it refuses to start with others. */
const UVICORN_LOG_LEVELS = ["critical", "error", "warning", "info", "debug", "trace"];

const ALIASES: Record<string, string> = { warn: "warning", fatal: "critical" };

const NUMERIC_LEVELS: [number, string][] = [
  [50, "critical"],
  [40, "error"],
  [30, "warning"],
  [20, "info"],
  [10, "debug"],
  [1, "trace"],
];

export function backendLogLevel(verbose = false, env: NodeJS.ProcessEnv = process.env): string {
  return verbose ? "DEBUG" : env.LOG_LEVEL || DEFAULT_BACKEND_LOG_LEVEL;
}

export function buildBackendLogEnv(
  { verbose = false, automation = false }: { verbose?: boolean; automation?: boolean },
  env: NodeJS.ProcessEnv = process.env,
): Record<string, string> {
  const level = backendLogLevel(verbose, env);
  if (!automation) return { LOG_LEVEL: level };
  const automationLevel = verbose ? level : env.AUTOMATION_LOG_LEVEL || level;
  return { LOG_LEVEL: level, AUTOMATION_LOG_LEVEL: automationLevel };
}

/** Maps any level that the backends understand to one that their web server accepts. */
export function uvicornLogLevel(level?: string | number | null): string {
  const name = String(level ?? "")
    .trim()
    .toLowerCase();
  if (UVICORN_LOG_LEVELS.includes(name)) return name;
  const numeric = /^\d+$/.test(name)
    ? NUMERIC_LEVELS.find(([threshold]) => Number(name) >= threshold)?.[1]
    : undefined;
  return ALIASES[name] ?? numeric ?? "info";
}
