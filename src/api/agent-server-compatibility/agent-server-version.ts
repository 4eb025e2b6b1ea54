import type { ServerInfo } from "@velquin/agent-server-client";
import { compatibility } from "../../../config/defaults.json";

export const MINIMUM_COMPATIBLE_AGENT_SERVER_VERSION = compatibility.minimumAgentServer;

function normalizeVersion(value: unknown): string | null {
  return (typeof value === "string" && value.trim()) || null;
}

/** Whatever the server calls its version, "unknown" included. */
export function getRawAgentServerVersion(info: ServerInfo): string | null {
  return normalizeVersion(info.version) ?? normalizeVersion(info.sdk_version);
}

export function getComparableAgentServerVersion(info: ServerInfo): string | null {
  const version = getRawAgentServerVersion(info);
  return version?.toLowerCase() === "unknown" ? null : version;
}

/** The version if it reads as one. */
export function getDisplayAgentServerVersion(info: ServerInfo): string | null {
  const version = getComparableAgentServerVersion(info);
  return version && parseAgentServerVersion(version) ? version : null;
}

type AgentServerVersion = {
  major: number;
  minor: number;
  patch: number;
  prerelease?: string;
};

function parseAgentServerVersion(text: string): AgentServerVersion | null {
  const form = /^v?(\d+)\.(\d+)\.(\d+)(?:-([^-+]*)[^+]*)?(?:\+.*)?$/s;
  const [, major, minor, patch, prerelease] = form.exec(text.trim()) ?? [];
  if (patch === undefined) return null;
  return { major: Number(major), minor: Number(minor), patch: Number(patch), prerelease };
}

/** Negative when `actual` is the older one, 0 when they are equal, null when either is no version. */
export function compareAgentServerVersions(actual: string, required: string): number | null {
  const a = parseAgentServerVersion(actual);
  const b = parseAgentServerVersion(required);
  if (!a || !b) return null;
  const difference = a.major - b.major || a.minor - b.minor || a.patch - b.patch;
  if (difference !== 0) return Math.sign(difference);
  // What is tried out ahead of a release is older than the release.
  if (!a.prerelease || !b.prerelease) return Number(!a.prerelease) - Number(!b.prerelease);
  return Math.sign(a.prerelease.localeCompare(b.prerelease));
}
