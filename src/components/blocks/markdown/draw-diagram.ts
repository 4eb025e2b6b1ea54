import { BackgroundThread } from "#/utils/browser/background-thread.ts";
import type { DiagramRequest } from "./render-diagram.ts";

const DIAGRAM_SVG_CACHE_LIMIT = 50;
const TIME_LIMIT_MS = 10_000;

const thread = new BackgroundThread<DiagramRequest, string | null>(
  () => new Worker(new URL("./diagram-worker.ts", import.meta.url), { type: "module" }),
  TIME_LIMIT_MS,
);

/** Drawings by source, the one stored last at the end. */
const drawings = new Map<string, string>();
let drawingCount = 0;

export function getStoredDrawing(source: string): string | undefined {
  return drawings.get(source);
}

export function storeDrawing(source: string, svg: string): void {
  drawings.delete(source);
  drawings.set(source, svg);
  const [oldest] = drawings.keys();
  if (drawings.size > DIAGRAM_SVG_CACHE_LIMIT && oldest !== undefined) drawings.delete(oldest);
}

/**
 * Draws a diagram and stores the drawing; null when the source is no diagram. Its colours are CSS
 * variables, which markdown.css sets: the same drawing serves every theme.
 */
export async function drawDiagram(source: string): Promise<string | null> {
  drawingCount += 1;
  const { fontFamily } = getComputedStyle(document.body);
  const svg = await thread.ask({ id: `mermaid-${drawingCount}`, source, fontFamily });
  if (svg !== null) storeDrawing(source, svg);
  return svg;
}
