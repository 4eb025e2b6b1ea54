import type { CSSProperties } from "react";

/** The box around code, the same before and after its colours have come. */
export const CODE_BLOCK_STYLE: CSSProperties = {
  direction: "ltr",
  padding: "1em",
  overflow: "auto",
  backgroundColor: "var(--vq-bg-workspace)",
  fontSize: "13px",
  lineHeight: 1.5,
};
