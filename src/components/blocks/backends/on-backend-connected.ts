import type {
  BackendFormPayload,
  ConnectionTestResult,
} from "#/api/backend-health/test-backend-connection.ts";

type BackendConnectionMethod = "manual" | "cloud_login";

/** The user has found a backend that answers. Whoever is told stores it; nobody else has. */
export type OnBackendConnected = (
  backend: BackendFormPayload,
  method: BackendConnectionMethod,
  /** Only of a backend that was tested. */
  result?: ConnectionTestResult,
) => void;
