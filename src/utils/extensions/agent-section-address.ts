const SECTIONS = ["mcp", "skills"] as const;

/** A part of the default agent that a link can lead to. */
export type AgentSection = (typeof SECTIONS)[number];

/** On the page of the agents: opens the default one where that part is. */
export const toAgentSectionSearch = (section: AgentSection): string => `?section=${section}`;

export function readAgentSection(search = ""): AgentSection | undefined {
  const named = new URLSearchParams(search).get("section");
  return SECTIONS.find((section) => section === named);
}
