/** Below a list that goes on. */
export const moreButtonClassName =
  "text-muted hover:text-contrast focus-visible:outline-focus flex min-h-8 cursor-pointer items-center self-center rounded-md px-3 text-sm focus-visible:outline-2";
