import { Navigate } from "react-router";

/** Language models are chosen with the agents that run on them. */
export default function LlmSettingsRoute() {
  return <Navigate to="/agents" replace />;
}
