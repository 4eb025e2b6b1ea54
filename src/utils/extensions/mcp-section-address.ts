/** On the page of the agents: opens the default one where the MCP servers are. */
export const MCP_SECTION_SEARCH = "?section=mcp";

export const isMcpSectionAddress = (search = ""): boolean =>
  new URLSearchParams(search).get("section") === "mcp";
