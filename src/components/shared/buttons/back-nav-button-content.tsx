/*
 * Puts an arrow before the label, mirrored in right-to-left text and hidden from screen readers.
 */
import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";

export function BackNavButtonContent({ children }: { children: ReactNode }) {
  return (
    <>
      <ArrowLeft className="size-5 rtl:-scale-x-100" aria-hidden />
      {children}
    </>
  );
}
