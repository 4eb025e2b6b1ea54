import { Navigate } from "react-router";

export const handle = { hideTitle: true };

/** The settings of an agent are those of its profile. */
export default function AgentSettingsRoute() {
  return <Navigate to="/agents" replace />;
}
