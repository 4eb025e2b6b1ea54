/* What the cards of skills, plugins, MCP servers, apps, marketplaces and automations share. */

export const extensionModuleCardSurfaceClassName = "rounded-xl bg-base-secondary";

/** For a card that is itself a button or a link. */
export const extensionModuleCardInteractiveClassName = "extension-module-card-interactive";

export const extensionModuleCardPillClassName =
  "inline-flex max-w-full shrink-0 items-center justify-center whitespace-nowrap rounded-full bg-surface-raised px-2 py-0.5 text-2xs leading-4 text-tertiary-light dark:bg-[rgba(255,255,255,0.04)]";

/** Around the grid, whose columns follow the width of this element and not that of the window. */
export const extensionModuleCardGridContainerClassName = "@container min-w-0 w-full";

export const extensionModuleCardGridClassName =
  "grid min-w-0 grid-cols-1 gap-3 @min-[600px]:grid-cols-2";

export const extensionModuleEmptyStateClassName = "rounded-xl border border-border p-8 text-center";
