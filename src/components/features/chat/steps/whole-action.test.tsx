// @vitest-environment jsdom
import type { AcpToolCallEvent } from "@velquin/agent-server-client";
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import { WholeAction } from "./whole-action.tsx";

afterEach(cleanup);

test("whoever allows an external agent's call sees every argument, and nothing twice", () => {
  // `note` equals the text of the content item, so only the `content` row remains, and the title
  // equals `path`, so it gets no row. `recursive` and `force` both read "true" and both stay,
  // because arguments are compared with the content and not with each other.
  const event = {
    kind: "ACPToolCallEvent",
    tool_kind: "delete",
    title: "/a",
    raw_input: { path: "/a", recursive: true, force: true, note: "Old files" },
    content: [{ type: "content", content: { type: "text", text: "Old files" } }],
  } as unknown as AcpToolCallEvent;
  render(<WholeAction event={event} />);
  expect(screen.getAllByRole("term").map(({ textContent }) => textContent)).toEqual([
    "path",
    "recursive",
    "force",
    "content",
  ]);
});
