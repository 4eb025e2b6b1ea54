import type { Backend } from "./backend.ts";

/** What the kinds of backends differ in, as far as it changes what the page asks of them. */
type BackendOffers = {
  /** Users have accounts, in organisations of which one has to be chosen before anything is read. */
  accounts: boolean;
  /** Its operator connects git hosts and switches features on, and it tells which. */
  integrations: boolean;
  /** Each conversation runs in a sandbox, which sleeps. The backend keeps a history apart from it. */
  sandboxes: boolean;
  /** A conversation's folder is one of the user's own machine. */
  hostFolders: boolean;
  /** Conversations start from profiles and never from the settings, which "default" follows instead. */
  profilesOnly: boolean;
  /** Plugins can be installed on it, for all its conversations. */
  plugins: boolean;
  /** External agents run where the user has signed in to them, and can be asked before they are used. */
  agentQuestions: boolean;
  /** A service beside it runs agents by themselves. */
  automations: boolean;
};

const LOCAL: BackendOffers = {
  accounts: false,
  integrations: false,
  sandboxes: false,
  hostFolders: true,
  profilesOnly: true,
  plugins: true,
  agentQuestions: true,
  automations: true,
};

const OFFERS = {
  local: LOCAL,
  /** A session of a hosted agent: an agent server, and nothing else. */
  hosted: { ...LOCAL, automations: false },
  cloud: {
    accounts: true,
    integrations: true,
    sandboxes: true,
    hostFolders: false,
    profilesOnly: false,
    plugins: false,
    agentQuestions: false,
    automations: true,
  },
} satisfies Record<string, BackendOffers>;

/** For whoever would otherwise have to ask what kind a backend is. */
export function offers(
  { kind, dravSessionId }: Pick<Backend, "kind" | "dravSessionId">,
  offer: keyof BackendOffers,
): boolean {
  return OFFERS[dravSessionId ? "hosted" : kind][offer];
}
