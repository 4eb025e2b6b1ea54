import { dependencies } from "../../package.json";

/** What this page was built with. Apart from the client's name, which every screen needs. */
export const AGENT_SERVER_CLIENT_PACKAGE_VERSION = dependencies["@velquin/agent-server-client"];
export const EXTENSIONS_PACKAGE_VERSION = dependencies["@velquin/extensions"];
