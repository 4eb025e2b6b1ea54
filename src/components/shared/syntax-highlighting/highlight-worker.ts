import { highlightCode } from "./highlight-code.ts";

addEventListener("message", ({ data }: MessageEvent<{ code: string; language: string }>) => {
  postMessage(highlightCode(data.code, data.language));
});
