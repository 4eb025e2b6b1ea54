import { expect, it } from "vitest";
import { cn } from "./cn.ts";

it.each([
  [["rounded-lg px-2", "rounded-pill"], "px-2 rounded-pill"],
  [
    ["px-2 tracking-tighter", "px-code-inline-x tracking-heading"],
    "px-code-inline-x tracking-heading",
  ],
  [["text-sm text-contrast", "text-title"], "text-contrast text-title"],
  [["text-title", "text-muted"], "text-title text-muted"],
  [["transition-colors", "transition-control-shell"], "transition-control-shell"],
  [["transition-control-shell", "transition-none"], "transition-none"],
  [["max-h-96", "dialog-scroll-height"], "dialog-scroll-height"],
  [
    ["animate-spin shadow-md", "animate-chat-status-pulse shadow-badge-inset"],
    "animate-chat-status-pulse shadow-badge-inset",
  ],
  [["border border-control", "border-danger"], "border border-danger"],
  [
    ["bg-tertiary", null, false, { "hover:bg-tertiary": true, flex: false }],
    "bg-tertiary hover:bg-tertiary",
  ],
])("joins %j", (inputs, joined) => {
  expect(cn(inputs)).toBe(joined);
});
