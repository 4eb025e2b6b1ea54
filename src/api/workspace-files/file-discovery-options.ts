import type { WorkspaceFileDiscovery } from "@velquin/agent-server-client";
import { isRecord } from "#/utils/data/is-record.ts";

/** Which files of a workspace are listed. A limit of 0 stands for none. */
export type FileDiscoveryOptions = WorkspaceFileDiscovery;

export const DEFAULT_FILE_DISCOVERY_OPTIONS: FileDiscoveryOptions = {
  excludedPatterns: [
    ".git",
    "node_modules",
    ".venv",
    "venv",
    "__pycache__",
    "dist",
    "build",
    ".next",
    ".cache",
    ".pytest_cache",
    ".mypy_cache",
    ".turbo",
    ".parcel-cache",
    "target",
  ],
  maxFiles: 2000,
  includeSymlinks: false,
};

/** The listing asks for one file more than the limit, and that number must still be exact. */
export const MAX_FILE_LIMIT = Number.MAX_SAFE_INTEGER - 1;

export function isValidFileLimit(limit: unknown): limit is number {
  return Number.isSafeInteger(limit) && Number(limit) >= 0 && Number(limit) <= MAX_FILE_LIMIT;
}

const isPattern = (pattern: unknown): pattern is string =>
  // eslint-disable-next-line no-control-regex -- these would end the command that it becomes a part of
  typeof pattern === "string" && pattern !== "" && !/[\0\r\n]/.test(pattern);

/** What is stored may come from another version, or from a hand that edited it. */
export function normalizeFileDiscoveryOptions(stored: unknown): FileDiscoveryOptions {
  if (!isRecord(stored)) return DEFAULT_FILE_DISCOVERY_OPTIONS;
  const { excludedPatterns, maxFiles, includeSymlinks } = stored;
  const defaults = DEFAULT_FILE_DISCOVERY_OPTIONS;
  const hasPatterns = Array.isArray(excludedPatterns) && excludedPatterns.every(isPattern);
  return {
    excludedPatterns: hasPatterns ? excludedPatterns : defaults.excludedPatterns,
    maxFiles: isValidFileLimit(maxFiles) ? maxFiles : defaults.maxFiles,
    includeSymlinks: includeSymlinks === true,
  };
}
