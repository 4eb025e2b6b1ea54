/*
 * Answers each message with the tokens of its code, as nodes or as one JSON text per block, or
 * with null when no grammar is found.
 */
import { highlightCode } from "./highlight-code.ts";
import type { HighlightRequest } from "./highlight-in-background.ts";
import { sliceNodes } from "./slice-nodes.ts";

addEventListener("message", ({ data }: MessageEvent<HighlightRequest>) => {
  const nodes = highlightCode(data.code, data.language);
  const { blocks } = data;
  postMessage(
    nodes && blocks
      ? blocks.map(({ start, end }) => JSON.stringify(sliceNodes(nodes, start, end)))
      : nodes,
  );
});
