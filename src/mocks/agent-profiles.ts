/*
 * Imitates the server's store of agent profiles with msw handlers over a map kept in memory. The
 * map is keyed by name, while the active profile is remembered by id, so a rename or a save leaves
 * it active. Changes made by one request are seen by the next, and last until the module is loaded
 * again.
 */
import type {
  AgentProfileSummary,
  ToolCatalogEntry,
  VelquinAgentProfile,
} from "@velquin/agent-server-client";
import { http, HttpResponse } from "msw";
import { refuse } from "./refuse.ts";

const TOOLS: [name: string, isInDefaultSet: boolean, description: string][] = [
  ["terminal", true, "Run shell commands in a persistent terminal."],
  ["file_editor", true, "View, create and edit files."],
  ["task_tracker", true, "Plan and track multi-step work."],
  ["browser_tool_set", true, "Browse and interact with web pages."],
  ["switch_llm", true, "Switch to another configured LLM mid-conversation."],
  ["task_tool_set", false, "Delegate work to sub-agents."],
  ["glob", false, "Find files by glob pattern."],
  ["grep", false, "Search file contents with regular expressions."],
];

/** A save sends whatever its form holds, and that is kept. */
type StoredProfile = Partial<VelquinAgentProfile> & { id: string; revision: number };

/**
 * Shared by the starting profiles and later saves. The first id ends in 000000000001, the next in
 * 000000000002, so ids are the same on each fresh load.
 */
let nextId = 1;
const createId = () => `3f1c1b7e-0000-4000-8000-${String(nextId++).padStart(12, "0")}`;

const createProfile = (name: string): StoredProfile => ({
  id: createId(),
  name,
  schema_version: 1,
  revision: 1,
  mcp_server_refs: null,
  agent_kind: "velquin",
  llm_profile_ref: "default",
  agent: "VelquinAgent",
  system_message_suffix: null,
  condenser: null,
  verification: {
    critic_enabled: false,
    critic_mode: "off",
    enable_iterative_refinement: false,
    critic_threshold: 0.5,
    max_refinement_iterations: 3,
    critic_server_url: null,
    critic_model_name: null,
  },
  tool_concurrency_limit: 1,
});

const profiles = new Map<string, StoredProfile>([
  ["default", createProfile("default")],
  [
    "research",
    {
      ...createProfile("research"),
      tools: [{ name: "task_tool_set", params: {} }],
      tool_concurrency_limit: 4,
    },
  ],
]);
let activeId = profiles.get("default")?.id ?? null;

/**
 * Takes a map entry as Array.from passes it, key first, so the listed name is the key. A profile
 * of another kind gets null for its LLM profile.
 */
const summarize = ([name, profile]: [string, StoredProfile]): Partial<AgentProfileSummary> => ({
  id: profile.id,
  name,
  agent_kind: profile.agent_kind,
  revision: profile.revision,
  llm_profile_ref: profile.agent_kind === "velquin" ? profile.llm_profile_ref : null,
  mcp_server_refs: profile.mcp_server_refs,
});

const refuseUnknown = (name: string) => refuse(404, `Agent profile '${name}' not found`);

export const agentProfileHandlers = [
  http.get("*/api/tools/catalog", () =>
    HttpResponse.json({
      tools: TOOLS.map(([name, in_default_set, description]): ToolCatalogEntry => ({
        name,
        user_selectable: true,
        usable: true,
        in_default_set,
        description,
      })),
    }),
  ),
  http.get("*/api/agent-profiles", () =>
    HttpResponse.json({
      profiles: Array.from(profiles, summarize),
      active_agent_profile_id: activeId,
    }),
  ),
  http.get<{ name: string }>("*/api/agent-profiles/:name", ({ params: { name } }) => {
    const profile = profiles.get(name);
    return profile ? HttpResponse.json({ name, profile }) : refuseUnknown(name);
  }),
  http.post<{ name: string }, { new_name?: string }>(
    "*/api/agent-profiles/:name/rename",
    async ({ params: { name }, request }) => {
      const { new_name: newName } = await request.json();
      if (!newName) return refuse(422, "new_name is required");
      const profile = profiles.get(name);
      if (!profile) return refuseUnknown(name);
      // Renaming a profile to its present name is no conflict.
      if (newName !== name && profiles.has(newName)) {
        return refuse(409, `Agent profile '${newName}' already exists`);
      }
      // Deleting comes first: in the other order, a rename to the same name would remove the
      // profile just stored. The id is carried over, so activeId still fits.
      profiles.delete(name);
      profiles.set(newName, { ...profile, name: newName });
      return HttpResponse.json({ name: newName, message: "Agent profile renamed." });
    },
  ),
  http.post<{ id: string }>("*/api/agent-profiles/:id/activate", ({ params: { id } }) => {
    // The map is keyed by name, so an id has to be searched for among the values.
    if (![...profiles.values()].some((profile) => profile.id === id)) return refuseUnknown(id);
    activeId = id;
    const message = "Agent profile activated.";
    return HttpResponse.json({ id, message, agent_settings_applied: false });
  }),
  http.post<{ name: string }, Partial<StoredProfile>>(
    "*/api/agent-profiles/:name",
    async ({ params: { name }, request }) => {
      const body = await request.json();
      const stored = profiles.get(name);
      // A stored id wins over one in the body, which keeps activeId pointing at the profile after
      // a save.
      const id = stored?.id ?? (body.id || createId());
      // The body replaces the stored profile and isn't merged with it, so fields it omits are
      // gone. Name, id and revision come after the spread to override the body's; a new profile
      // starts at revision 1, and one at 3 becomes 4.
      profiles.set(name, { ...body, name, id, revision: (stored?.revision ?? 0) + 1 });
      return HttpResponse.json({ name, message: "Agent profile saved." });
    },
  ),
  http.delete<{ name: string }>("*/api/agent-profiles/:name", ({ params: { name } }) => {
    // Has to precede the delete, while the id can still be looked up. An unknown name gives
    // undefined, which never equals activeId, not even when that is null.
    if (profiles.get(name)?.id === activeId) activeId = null;
    profiles.delete(name);
    return HttpResponse.json({ name, message: "Agent profile deleted." });
  }),
];
