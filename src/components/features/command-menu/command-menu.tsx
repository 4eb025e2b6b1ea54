import { useEffect } from "react";
import { createLaterComponent, runAfterContent } from "#/components/shared/later-component.tsx";
import { useCommandMenuStore } from "#/stores/command-menu-store.ts";

const CommandMenuDialog = createLaterComponent(
  async () => (await import("./command-menu-dialog.tsx")).CommandMenuDialog,
);

/** Every page and action at the tip of the fingers: opens over whatever is on the screen. */
export function CommandMenu() {
  const isOpen = useCommandMenuStore((menu) => menu.isOpen);
  const open = useCommandMenuStore((menu) => menu.open);

  useEffect(() => {
    function openOnShortcut(event: KeyboardEvent) {
      if (!(event.metaKey || event.ctrlKey) || event.key.toLowerCase() !== "k") return;
      event.preventDefault();
      open();
    }
    window.addEventListener("keydown", openOnShortcut);
    return () => window.removeEventListener("keydown", openOnShortcut);
  }, [open]);

  // Ahead of the first use, which otherwise waits for it. If it fails now, it is read again then.
  useEffect(() => runAfterContent(() => void CommandMenuDialog.load().catch(() => {})), []);

  return isOpen && <CommandMenuDialog />;
}
