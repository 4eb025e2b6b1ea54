import { Navigate } from "react-router";

/** The profiles have a page of their own now. */
export default function AgentProfilesRedirect() {
  return <Navigate to="/agents" replace />;
}
