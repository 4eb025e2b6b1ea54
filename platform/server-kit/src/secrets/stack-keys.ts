/** Agents call the automation backend with it. It is the session key, with which one can do anything. */
export const AUTOMATION_KEY = "VELQUIN_AUTOMATION_API_KEY";

/** What the launcher, or who started it, gives the servers of the stack, and no program may find. */
const STACK_KEYS = [
  AUTOMATION_KEY,
  "VQ_SESSION_API_KEYS_0",
  "VQ_SECRET_KEY",
  "LOCAL_BACKEND_API_KEY",
  "AUTOMATION_KV_SECRET",
  "AUTOMATION_LOCAL_API_KEY",
  "AUTOMATION_AGENT_SERVER_API_KEY",
  "WEBUI_SESSION_API_KEY",
  "DRAV_WEB_KEY",
  "DRAV_TOKEN",
  "VQ_TELEMETRY_HTTP_TOKEN",
  "VQ_TELEMETRY_SALT",
];

/** Where the page is served, which holds the session key: a command must not get there by their names. */
const PAGE_PORTS = ["PORT", "VQ_PAGE_PORTS", "VQ_TAVREL_SAFE_FRONTEND_PORT"];

/** Other programs have settings of these names, too, and take other values. */
const LOG_SETTINGS = ["LOG_LEVEL", "LOG_JSON"];

export function withoutStackKeys(environment: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const hidden = new Set([...STACK_KEYS, ...PAGE_PORTS, ...LOG_SETTINGS]);
  // Who has started the launcher may have the session key in a variable of his own.
  const { VQ_SESSION_API_KEYS_0: sessionKey } = environment;
  return Object.fromEntries(
    Object.entries(environment).filter(
      ([name, value]) => !hidden.has(name) && (!sessionKey || value !== sessionKey),
    ),
  );
}

export function stackKeysIn(environment: NodeJS.ProcessEnv): string[] {
  return STACK_KEYS.flatMap((name) => environment[name] ?? []);
}

/**
 * With an "e" among the options that have no hyphen, "ps" shows the variables of processes. The word
 * after "-o", "-u" and the like is none of them. Containers have another "ps".
 */
const PS_WITH_VARIABLES = [
  String.raw`(?<!\b(docker|podman|compose)[ \t])\bps`,
  String.raw`([ \t]+(\$\([^()]*\)|[^\s|;&<>()])+){0,9}?`,
  // Looking ahead for one thing at a time keeps it quick in long words.
  String.raw`(?=[ \t])(?<!\s(-?\w*[oO]|-\w*[CGUgu]))[ \t]+(?=[a-zA-Z]*e)[a-zA-Z]+(?![^\s|;&<>)\x60])`,
].join("");

/**
 * Matches the commands that name a place where the session key can be read: they run as the user, who
 * may read it. The launcher tells the ports on which the page is served, since the page holds it too.
 */
export function keyPlacesIn({ VQ_PAGE_PORTS }: NodeJS.ProcessEnv): RegExp {
  const places = [
    // The page's own address.
    "VELQUIN_URL",
    String.raw`\b(api-key|automation-kv-secret|secret-key)\.txt`,
    // The folder that these files lie in, as for "cat agent-tavrel/*".
    String.raw`\.velquin/agent-tavrel/?(?![\w/.-])`,
    // Besides the processes, with their variables, it tells about the machine.
    String.raw`(?<![\w~-]|(?<![./])\.)/proc(?![\w.-]|/(cpuinfo|loadavg|meminfo|uptime|version)\b)`,
    PS_WITH_VARIABLES,
  ];
  const ports = VQ_PAGE_PORTS?.match(/\d+/g)?.join("|");
  if (ports) places.push(String.raw`([:/]|(localhost|127[\d.]{2,9}|::1)\W{1,5})(${ports})\b`);
  return new RegExp(places.join("|"));
}
