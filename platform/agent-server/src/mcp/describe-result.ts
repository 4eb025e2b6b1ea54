/*
 * Flattens the answer of an MCP tool into one text, a line break between its parts; what isn't
 * text is only named in brackets.
 */
import type { CallToolResult } from "@modelcontextprotocol/client";
import { isTooDeep } from "../../../server-kit/src/json/is-too-deep.ts";

/** What a tool has answered, as a text for the agent. */
export function describeResult({ content, structuredContent }: CallToolResult): string {
  // Structured data is used only when there are no parts, and its depth is checked before
  // JSON.stringify goes down into it.
  if (content.length === 0 && structuredContent) {
    if (isTooDeep(structuredContent)) return "[Data that is nested too deeply]";
    return JSON.stringify(structuredContent);
  }
  return content.map(describePart).join("\n");
}

function describePart(part: CallToolResult["content"][number]): string {
  switch (part.type) {
    case "text":
      return part.text;
    case "resource":
      return "text" in part.resource ? part.resource.text : `[File: ${part.resource.uri}]`;
    case "resource_link":
      return `[Link: ${part.uri}]`;
    // Images and audio, for example "[image, image/png]".
    default:
      return `[${part.type}, ${part.mimeType}]`;
  }
}
