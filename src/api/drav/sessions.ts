import { getOwn } from "#/utils/data/get-own.ts";
import type { DravAgentConfig, DravSession } from "./drav-records.ts";

export const SESSION_STATUS_READY = "SESSION_STATUS_READY";
export const SESSION_STATUS_DESTROYED = "SESSION_STATUS_DESTROYED";

/** A session as the screens tell of it. */
export type SessionPhase = "ready" | "paused" | "starting" | "failed" | "ended";

const PHASES: Record<string, SessionPhase> = {
  [SESSION_STATUS_READY]: "ready",
  SESSION_STATUS_PAUSED: "paused",
  SESSION_STATUS_FAILED: "failed",
  SESSION_STATUS_DESTROYING: "ended",
  [SESSION_STATUS_DESTROYED]: "ended",
};

/** The provider adds statuses at any time. Those are of a session that is on its way. */
export function getSessionPhase(status: string | null | undefined): SessionPhase {
  return getOwn(PHASES, status) ?? "starting";
}

/** Connecting wakes a paused one. */
export function isConnectableSession({ status }: DravSession): boolean {
  return ["ready", "paused"].includes(getSessionPhase(status));
}

/** The only kind of agent that this workspace can work with. */
export function isVelquinConfig({ agent }: DravAgentConfig): boolean {
  return agent === "velquin";
}

/** What the provider accepts. */
export function isValidAgentName(name: string): boolean {
  return /^[A-Za-z0-9](?:[A-Za-z0-9._-]{0,62}[A-Za-z0-9])?$/.test(name);
}

const SESSION_NAME_MAX_STEM = 32;

/** Looks like the names that the provider gives by itself. */
export function buildNewSessionName(configName: string | null | undefined): string {
  const words = (configName ?? "").toLowerCase().match(/[a-z0-9]+/g) ?? [];
  const stem = words.join("-").slice(0, SESSION_NAME_MAX_STEM) || "agent";
  return `${stem}-${Math.random().toString(36).slice(2, 8)}`;
}
