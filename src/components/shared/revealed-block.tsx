import { RevealedText } from "./revealed-text.tsx";

/** Code that someone has to judge: whole, with nothing hidden, and no line that runs out of the box. */
export function RevealedBlock({ children }: { children: string }) {
  return (
    <pre
      // Whoever has no mouse scrolls with the keys.
      tabIndex={0}
      className="bg-surface-raised text-foreground custom-scrollbar-always max-h-[40vh] overflow-y-auto rounded-md px-2 py-1 wrap-anywhere whitespace-break-spaces"
    >
      <RevealedText>{children}</RevealedText>
    </pre>
  );
}
