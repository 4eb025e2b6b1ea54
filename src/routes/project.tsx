import { useParams } from "react-router";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { ProjectPage } from "#/components/features/project/project-page.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";

export default function ProjectRoute() {
  const { projectId = "" } = useParams();
  const scopeKey = getBackendScopeKey(useActiveBackend());
  // What is open on one project's page says nothing about the next.
  return <ProjectPage key={`${projectId} ${scopeKey}`} projectId={projectId} />;
}
