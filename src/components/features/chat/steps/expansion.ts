import { createContext, use, useCallback, useState } from "react";
import { create } from "zustand";

/*
 * The list draws only the rows in view. What the reader has opened is therefore kept outside of the
 * rows, under "row::name" or "row::event::name", and forgotten when the row leaves the list.
 */

type ExpansionState = {
  expanded: Readonly<Record<string, boolean>>;
  setExpanded: (key: string, isExpanded: boolean) => void;
  clear: (key: string) => void;
  /** Keeps only what belongs to these rows. */
  prune: (scopes: ReadonlySet<string>) => void;
};

const SEPARATOR = "::";
const getScope = (key: string) => key.slice(0, key.indexOf(SEPARATOR));

export const useExpansionStore = create<ExpansionState>()((set, get) => {
  function keep(isKept: (key: string) => boolean) {
    const entries = Object.entries(get().expanded);
    const kept = entries.filter(([key]) => isKept(key));
    if (kept.length < entries.length) set({ expanded: Object.fromEntries(kept) });
  }
  return {
    expanded: {},
    setExpanded(key, isExpanded) {
      const { expanded } = get();
      if (expanded[key] !== isExpanded) set({ expanded: { ...expanded, [key]: isExpanded } });
    },
    clear: (key) => keep((kept) => kept !== key),
    prune: (scopes) => keep((key) => scopes.has(getScope(key))),
  };
});

/** The key of the row that is being drawn. */
export const ExpansionScopeContext = createContext<string | null>(null);

/** The id of the event or unsent message inside the row. */
export const ExpansionSubScopeContext = createContext<string | null>(null);

/** None outside of the list: what is opened there is the component's own matter. */
export function useExpansionKey(name: string): string | null {
  const scope = use(ExpansionScopeContext);
  return scope === null ? null : [scope, name].join(SEPARATOR);
}

/** For what occurs once for each event of a row. */
export function useNestedExpansionKey(name: string): string | null {
  const subScope = use(ExpansionSubScopeContext);
  return useExpansionKey(subScope === null ? name : [subScope, name].join(SEPARATOR));
}

export function useExpansionState(key: string | null, isOpenAtFirst = false) {
  const kept = useExpansionStore(({ expanded }) => (key === null ? undefined : expanded[key]));
  const [own, setOwn] = useState<boolean>();
  const isOpen = (key === null ? own : kept) ?? isOpenAtFirst;

  const setOpen = useCallback(
    (isNowOpen: boolean) => {
      if (key === null) setOwn(isNowOpen);
      else useExpansionStore.getState().setExpanded(key, isNowOpen);
    },
    [key],
  );
  const reset = useCallback(() => {
    if (key === null) setOwn(undefined);
    else useExpansionStore.getState().clear(key);
  }, [key]);
  return { isOpen, setOpen, toggle: () => setOpen(!isOpen), reset };
}
