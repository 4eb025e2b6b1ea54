/*
 * Puts the pieces of a command's output in order and joins one stream without ANSI codes.
 */
import type { BashEvent } from "@velquin/agent-server-client";
import { stripAnsi } from "#/utils/data/strip-ansi.ts";

export type OutputStream = "stdout" | "stderr";

/**
 * Timestamps are compared as text, by code units; equal ones give 0, so order decides.
 */
const compareText = (one: string, other: string): number =>
  one === other ? 0 : one < other ? -1 : 1;

/** All that a command has written to one of its streams. */
export function joinOutput(events: readonly BashEvent[], stream: OutputStream): string {
  const parts = events
    .toSorted(
      (one, other) =>
        compareText(one.timestamp, other.timestamp) || (one.order ?? 0) - (other.order ?? 0),
    )
    .map((event) => event[stream] ?? "");
  return stripAnsi(parts.join(""));
}
