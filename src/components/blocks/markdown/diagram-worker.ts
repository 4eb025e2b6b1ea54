/*
 * Answers each diagram request with its drawing, or null when drawing fails.
 */
import { type DiagramRequest, renderDiagram } from "./render-diagram.ts";

addEventListener("message", ({ data }: MessageEvent<DiagramRequest>) => {
  void renderDiagram(data)
    .catch(() => null)
    .then((svg) => postMessage(svg));
});
