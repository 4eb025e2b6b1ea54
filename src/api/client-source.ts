/*
 * Takes the program's name and version from package.json, so that they can't drift from it, and
 * builds the headers with which the program introduces itself to a service.
 */
import { name, version } from "../../package.json";

export const AGENT_TAVREL_CLIENT_SOURCE = "agent_tavrel";
export const AGENT_TAVREL_CLIENT_VERSION = version;
export const AGENT_TAVREL_PACKAGE_NAME = name;

export const VELQUIN_CLIENT_HEADER = "X-Velquin-Client";
export const VELQUIN_CLIENT_VERSION_HEADER = "X-Velquin-Client-Version";
/**
 * Kept out of the headers below, which say nothing about the user.
 */
export const VELQUIN_TELEMETRY_DISTINCT_ID_HEADER = "X-Velquin-Telemetry-Distinct-Id";

/** Tells a service which program calls it, and nothing about the user. */
export const AGENT_TAVREL_CLIENT_HEADERS = {
  [VELQUIN_CLIENT_HEADER]: AGENT_TAVREL_CLIENT_SOURCE,
  [VELQUIN_CLIENT_VERSION_HEADER]: AGENT_TAVREL_CLIENT_VERSION,
};
