import { Navigate } from "react-router";

/** Secrets belong to the agents' profiles. */
export default function SecretsRedirect() {
  return <Navigate to="/agents" replace />;
}
