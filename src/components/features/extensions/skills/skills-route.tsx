import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { AgentPartRoute } from "../agent-part-route.tsx";

/** Most backends have no need for it: they keep the skills with their agents. */
const SkillsScreen = createLaterComponent(
  async () => (await import("./skills-screen.tsx")).SkillsScreen,
  { isContent: true },
);

export function SkillsRoute() {
  return (
    <AgentPartRoute path="/skills" testId="skills-settings-screen" isWide>
      <SkillsScreen fallback={<LoadingSpinner size="large" className="m-auto" />} />
    </AgentPartRoute>
  );
}
