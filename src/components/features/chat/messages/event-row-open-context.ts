import { createContext } from "react";

/** How the list wants the step inside to stand. Null outside of the list. */
export const EventRowOpenContext = createContext<{
  /** Undefined until the reader has decided. */
  open: boolean | undefined;
  /** The step's title stands above it already. */
  detailsOnly: boolean;
  setOpen: (isOpen: boolean) => void;
} | null>(null);
