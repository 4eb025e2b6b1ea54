import { createContext, use, useMemo, useState } from "react";
import { createStore, type StoreApi, useStore } from "zustand";

/** What the reader has opened or closed by hand, by the keys of groups and steps. */
type OpenState = { open: Readonly<Record<string, boolean>> };

const RowOpenStateContext = createContext<StoreApi<OpenState>>(createStore(() => ({ open: {} })));
export const RowOpenStateProvider = RowOpenStateContext.Provider;

/** Lives as long as the list: rows come and go as the reader scrolls. */
export const useNewRowOpenState = () =>
  useState(() => createStore<OpenState>(() => ({ open: {} })))[0];

function useSetOpen(key: string) {
  const store = use(RowOpenStateContext);
  return useMemo(
    () => (isOpen: boolean) => store.setState(({ open }) => ({ open: { ...open, [key]: isOpen } })),
    [store, key],
  );
}

export function useStepOpenState(key: string) {
  const isOpen = useStore(use(RowOpenStateContext), ({ open }) => open[key]);
  return { isOpen, setOpen: useSetOpen(key) };
}

/**
 * A group stays as the reader left it when older steps join it, and open around a step that was
 * opened while it stood alone. The first of the keys is the group's own.
 */
export function useGroupOpenState(groupKeys: readonly string[], stepKeys: readonly string[]) {
  const keys = groupKeys.map((key) => `group:${key}`);
  const isOpen = useStore(use(RowOpenStateContext), ({ open }) => {
    const decided = keys.find((key) => key in open);
    return decided ? open[decided] === true : stepKeys.some((stepKey) => open[stepKey]);
  });
  return { isOpen, setOpen: useSetOpen(keys[0] ?? "") };
}
