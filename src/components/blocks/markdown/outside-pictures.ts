import { useCallback } from "react";
import { create } from "zustand";

/** Of the files in a conversation's workspace, which the agent server hands out. */
const WORKSPACE_PATH = /\/api\/conversations\/[^/]+\/workspace\//;

const parseAddress = (address: string): URL | null =>
  URL.canParse(address, location.href) ? new URL(address, location.href) : null;

/** Whom the user would ask for the picture. */
export const getPictureHost = (address: string): string => parseAddress(address)?.host ?? "";

/**
 * Whether loading the picture could tell somebody something. An address can carry data, and who
 * wrote a message may have read on a page or in a repository what to put there.
 */
function isOutside(address: string): boolean {
  const url = parseAddress(address);
  if (!url || url.protocol === "data:" || url.protocol === "blob:") return false;
  return url.origin !== location.origin || !WORKSPACE_PATH.test(url.pathname);
}

/** What the user has asked to see. It stays in view when its row has been away. */
const useWantedPictures = create<ReadonlySet<string>>()(() => new Set());

const showPicture = (address: string): void =>
  useWantedPictures.setState((wanted) => new Set(wanted).add(address), true);

/** Pictures from elsewhere load only when the user wants them. */
export function usePictureGate() {
  const wanted = useWantedPictures();
  const isWaiting = useCallback(
    (address: string) => isOutside(address) && !wanted.has(address),
    [wanted],
  );
  return { isWaiting, showPicture };
}
