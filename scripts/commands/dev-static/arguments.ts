/*
 * Narrows the launcher's argument parser to the options the static stack uses, and gives it a help
 * text of its own. parseStaticStackArgs passes showHelp to parseArgs as a callback and then picks
 * the fields this stack needs from the result.
 */
import { parseArgs } from "../../stack/launcher-arguments.ts";

/**
 * Taken from what parseArgs returns, so a type changed there follows here, and an option removed
 * or renamed there fails to compile.
 */
export type StaticStackArgs = Pick<
  ReturnType<typeof parseArgs>,
  | "port"
  | "host"
  | "allowLanSessionKey"
  | "automationGitRef"
  | "automationRepo"
  | "skipBuild"
  | "verbose"
>;

/** The launcher's flags, as far as this stack has them. Others are ignored. */
export function parseStaticStackArgs(words?: string[]): StaticStackArgs {
  // Without words, undefined is handed on, which leaves it to parseArgs where the arguments come
  // from.
  const args = parseArgs(words, showHelp);
  // Copied field by field because args itself would also fit the type, yet would carry the
  // launcher's other options into buildConfig at run time.
  return {
    port: args.port,
    host: args.host,
    allowLanSessionKey: args.allowLanSessionKey,
    automationGitRef: args.automationGitRef,
    automationRepo: args.automationRepo,
    skipBuild: args.skipBuild,
    verbose: args.verbose,
  };
}

function showHelp(): void {
  // Line breaks and indentation print just as they stand in this template literal. The defaults
  // named in it are plain text, so a change to a default has to be repeated here.
  console.log(`
Agent Tavrel Static-frontend Development Stack

Runs the automation stack, but serves a production build of the frontend through the static server:
for remote or flaky networks, where the dev server's per-module requests are painful.

USAGE:
  npm run dev:static [-- options]

OPTIONS:
  -p, --port <port>            Ingress port (default: 8000)
  -H, --host <host>            Bind address for ingress/static (default: 127.0.0.1)
      --allow-lan-session-key  Inject the session key on a non-loopback bind (opt-in)
      --automation-ref <ref>   Git ref (branch, tag or commit) of the automation backend
      --automation-repo <url>  Git repo URL for automation
      --skip-build             Reuse existing build/ directory (faster restart)
  -v, --verbose                Set backend log level to DEBUG (default: WARNING)
  -h, --help                   Show this help

ENVIRONMENT VARIABLES:
  PORT                         Alternative to --port
  VQ_AUTOMATION_GIT_REF        Alternative to --automation-ref
  VQ_AGENT_SERVER_GIT_REF      Git ref for agent-server SDK
  VQ_SECRET_KEY                Secret key for sessions
  LOG_LEVEL                    Log level for both backends (default: WARNING)
                               Python names and aliases both work; aliases and
                               numbers are mapped onto Uvicorn's own set.
  AUTOMATION_LOG_LEVEL         Log level for the automation service only
                               (default: LOG_LEVEL)

ACCESS POINTS:
  Main UI:      http://localhost:PORT/
  API Docs:     http://localhost:PORT/api/automation/docs

NOTES:
  • The build is made once at start. Run the command again (or npm run build:app) to pick up changes.
  • The static server sends ETag headers, so reloads get 304 answers instead of the content.
`);
}
