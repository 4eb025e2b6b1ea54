import { type ReactNode, useEffect, useState } from "react";
import { CollapsiblePanel } from "#/components/shared/collapsible-panel.tsx";

type AccordionPanelProps = { id: string; isOpen: boolean; children: ReactNode };

/** As long as `CollapsiblePanel` takes to close. */
const CLOSING_MS = 200;

/** Drops its content once it is closed: an editor takes much memory. */
export function AccordionPanel({ id, isOpen, children }: AccordionPanelProps) {
  const [isClosing, setIsClosing] = useState(false);
  const [wasOpen, setWasOpen] = useState(isOpen);
  if (isOpen !== wasOpen) {
    setWasOpen(isOpen);
    setIsClosing(!isOpen);
  }
  useEffect(() => {
    if (!isClosing) return undefined;
    const timer = setTimeout(() => setIsClosing(false), CLOSING_MS);
    return () => clearTimeout(timer);
  }, [isClosing]);
  return (
    <CollapsiblePanel id={id} isOpen={isOpen}>
      {(isOpen || isClosing) && children}
    </CollapsiblePanel>
  );
}
