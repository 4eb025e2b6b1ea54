import { Menu } from "@base-ui/react/menu";
import {
  type ComponentProps,
  Fragment,
  isValidElement,
  type ReactNode,
  type RefObject,
  useState,
} from "react";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { useEscapeBoundary } from "#/hooks/page/use-close-on-escape.ts";
import { cn } from "#/utils/cn.ts";
import { menuPopupClassName, OutdatedEntryContext } from "./menu-entry.tsx";
import { Separator } from "./separator.tsx";

type ButtonMenuProps = {
  /** The menu hangs at it, and gives the focus back to it. */
  buttonRef: RefObject<HTMLButtonElement | null>;
  /** Where the menu hangs instead, such as at the pointer that has opened it. */
  anchor?: ComponentProps<typeof Menu.Positioner>["anchor"];
  buttonId: string;
  isOpenedByKey: boolean;
  onClose: () => void;
  side?: "top" | "bottom";
  align?: "start" | "end";
  className?: string;
  /** Entries, with a line between the groups. Those that are nothing don't count. */
  sections: Sections;
};

type Sections = readonly (readonly ReactNode[])[];

/** Entries that have gone since the menu was opened stay: the pointer may be on its way to the next. */
function useSteadySections(sections: Sections): ReactNode[][] {
  const [opened] = useState(sections);
  const getKey = (entry: ReactNode) => (isValidElement(entry) ? entry.key : null);
  const keys = new Set(sections.flat().map(getKey));
  return sections.map((entries, section) =>
    entries.map((entry, place) => {
      const before = opened[section]?.[place];
      const key = getKey(before);
      if (entry || key === null || keys.has(key)) return entry;
      return (
        <OutdatedEntryContext key={key} value>
          {before}
        </OutdatedEntryContext>
      );
    }),
  );
}

/** The open menu of a button that stands elsewhere, so that the menu's code can load with a click. */
export function ButtonMenu({
  buttonRef,
  anchor = buttonRef,
  buttonId,
  isOpenedByKey,
  onClose,
  side = "bottom",
  align = "end",
  className,
  sections,
}: ButtonMenuProps) {
  const portalProps = useAppearancePortalProps();
  const [startsOnEntry, setStartsOnEntry] = useState(isOpenedByKey);
  useEscapeBoundary(true);

  /** Some buttons hide once the menu is closed, unless they have the focus by then. */
  function closeOntoButton() {
    buttonRef.current?.focus();
    onClose();
  }
  const drawn = useSteadySections(sections)
    .map((entries) => entries.filter(Boolean))
    .filter(({ length }) => length);

  return (
    <Menu.Root
      open
      modal={false}
      onOpenChange={(_isOpen, { reason, event }) => {
        const isOnButton = buttonRef.current?.contains(event.target as Node | null);
        // The click that follows closes the menu; closed already, it would open again.
        if (reason === "outside-press" && isOnButton) return;
        if (reason === "outside-press" || reason === "focus-out") onClose();
        else closeOntoButton();
      }}
    >
      <Menu.Portal {...portalProps}>
        <Menu.Positioner
          anchor={anchor}
          side={side}
          align={align}
          sideOffset={4}
          collisionPadding={8}
          className="z-50"
        >
          <Menu.Popup
            aria-labelledby={buttonId}
            finalFocus={false}
            onFocus={({ target, currentTarget }) => {
              // The menu itself gets the focus first, which is right for whoever uses a pointer.
              if (!startsOnEntry || target !== currentTarget) return;
              setStartsOnEntry(false);
              currentTarget.querySelector<HTMLElement>("[role^=menuitem]")?.focus();
            }}
            // React hands the events on to what the button stands in, which may be a link.
            onClick={(event) => event.stopPropagation()}
            onKeyDown={(event) => {
              if (event.key !== "Tab") return;
              event.preventDefault();
              event.preventBaseUIHandler();
              closeOntoButton();
            }}
            className={cn(menuPopupClassName, "max-w-70 min-w-50", className)}
          >
            {drawn.map((entries, index) => (
              <Fragment key={index}>
                {index > 0 && <Separator inset="menu" />}
                {entries}
              </Fragment>
            ))}
          </Menu.Popup>
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.Root>
  );
}
