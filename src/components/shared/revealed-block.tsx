import { RevealedText } from "./revealed-text.tsx";

/**
 * Code that someone has to judge: whole, with nothing hidden, not even by a box of its own to scroll
 * in, and no line that runs out.
 */
export function RevealedBlock({ children }: { children: string }) {
  return (
    <pre className="bg-surface-raised text-foreground rounded-md px-2 py-1 wrap-anywhere whitespace-break-spaces">
      <RevealedText>{children}</RevealedText>
    </pre>
  );
}
