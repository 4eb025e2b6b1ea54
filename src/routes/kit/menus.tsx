/*
 * Renders a kit page of menus: panels with their kinds of rows, searchable dropdowns, filters and
 * a section navigation. Some panels are drawn permanently open so that their rows can be seen at
 * once, while one opens from a button and shows the full wiring of trigger, panel and closing. The
 * dropdowns share one list of options and ignore what is chosen, whereas each filter keeps its own
 * choice in state.
 */
import { ChevronRight, GitBranch, GitPullRequest, Pencil, Settings, Trash2 } from "lucide-react";
import { useRef, useState } from "react";
import { Specimen, SpecimenGroup } from "#/routes/kit/layout/specimen.tsx";
import { EllipsisButton } from "#/components/shared/buttons/ellipsis-button.tsx";
import { CompactSectionNavigation } from "#/components/shared/compact-section-navigation.tsx";
import type { DropdownOption } from "#/components/shared/dropdown/dropdown-options-menu.tsx";
import { Dropdown } from "#/components/shared/dropdown/dropdown.tsx";
import { ContextMenuListItem } from "#/components/shared/menu/context-menu-list-item.tsx";
import { ContextMenu } from "#/components/shared/menu/context-menu.tsx";
import { EnumFilterDropdown } from "#/components/shared/menu/enum-filter-dropdown.tsx";
import { IconMenuLabel } from "#/components/shared/menu/icon-menu-label.tsx";
import { MenuItemLabel } from "#/components/shared/menu/menu-item-label.tsx";
import { MenuItemRow } from "#/components/shared/menu/menu-item-row.tsx";
import { MenuItemWithDescription } from "#/components/shared/menu/menu-item-with-description.tsx";
import { Separator } from "#/components/shared/menu/separator.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useClickOutsideElement } from "#/hooks/page/use-click-outside-element.ts";
import { useCloseOnEscape } from "#/hooks/page/use-close-on-escape.ts";
import { dropdownOptionClassName } from "#/utils/classes/dropdown-classes.ts";

export const title = "Menus";

/**
 * The caller supplies the colour through className; without a background class the dot takes up
 * space but cannot be seen. It must not shrink, or a long label beside it in a flex row would
 * squeeze it out of round.
 */
function StatusDot({ className }: { className: string }) {
  return <span className={`size-2 shrink-0 rounded-full ${className}`} />;
}

/**
 * The first option stands alone, and the other two share the group "Cloud". Their label spells out
 * the group as well ("Cloud, Team"), while groupLabel holds just the short part ("Team"). Examples
 * below pick their default by position, BACKENDS[0] and BACKENDS[1], so changing the order changes
 * what they start with. The list lives outside the components, so the option objects stay the same
 * from one render to the next.
 */
const BACKENDS: DropdownOption[] = [
  { value: "local", label: "This machine", prefix: <StatusDot className="bg-status-success" /> },
  {
    value: "personal",
    label: "Cloud, Personal",
    group: "Cloud",
    groupLabel: "Personal",
    prefix: <StatusDot className="bg-status-success" />,
  },
  {
    value: "team",
    label: "Cloud, Team",
    group: "Cloud",
    groupLabel: "Team",
    prefix: <StatusDot className="bg-status-error" />,
  },
];

/**
 * A button that toggles a menu, with three further ways to close it: choosing a row, clicking
 * elsewhere and pressing Escape. The rows do nothing but close, so "Delete" deletes nothing. The
 * relative wrapper is there for the panel to be positioned against. Both hooks run on every
 * render, as React requires, and just the panel itself depends on isOpen.
 */
export function RowMenuExample() {
  const [isOpen, setIsOpen] = useState(false);
  // One ref for the button, shared by both closing hooks, so it has to stay attached to the
  // element that opens the menu.
  const triggerRef = useRef<HTMLButtonElement>(null);
  const close = () => setIsOpen(false);
  // The returned ref goes on the panel, which is mounted only while the menu is open. The trigger
  // lies outside the panel, so it is passed as well. If a press on it counted as a click outside,
  // the menu would close first and the button's own toggle would then open it again.
  const menuRef = useClickOutsideElement<HTMLUListElement>(close, triggerRef);
  // Takes isOpen because the hook is called while the menu is closed too, when Escape has nothing
  // to close here.
  useCloseOnEscape(isOpen, close, triggerRef);
  return (
    <div className="relative">
      <EllipsisButton
        ref={triggerRef}
        testId="kit-row-menu"
        ariaLabel="Conversation actions"
        onClick={() => setIsOpen(!isOpen)}
      />
      {isOpen && (
        <ContextMenu ref={menuRef} position="bottom" alignment="left" testId="kit-row-menu-panel">
          <ContextMenuListItem onClick={close}>
            <MenuItemLabel icon={Pencil} text="Rename" />
          </ContextMenuListItem>
          <ContextMenuListItem onClick={close}>
            <MenuItemLabel icon={Trash2} text="Delete" />
          </ContextMenuListItem>
        </ContextMenu>
      )}
    </div>
  );
}

/**
 * Used once at its natural width and once at full width, each with its own status. Every value
 * needs an entry in labelByValue: choosing "failed" stores that value, and the text to show for it
 * is "Failed". A new status has to be added to the type, the options and the labels.
 */
function FilterExample({ fullWidth }: { fullWidth?: boolean }) {
  // The union is written out because "all" alone would be inferred as string, and the state would
  // then accept values that have no label.
  const [status, setStatus] = useState<"all" | "running" | "failed">("all");
  return (
    <EnumFilterDropdown
      testId="kit-filter"
      ariaLabel="Status"
      value={status}
      onChange={setStatus}
      options={["all", "running", "failed"]}
      labelByValue={{ all: "All automations", running: "Running", failed: "Failed" }}
      fullWidth={fullWidth}
    />
  );
}

/**
 * The panels that are permanently open ask for z-auto, since they are part of the page and need
 * not be stacked above it as a floating menu does. The dropdowns get an onChange that does
 * nothing, because no other part of the page depends on the choice. Both section links lead to
 * "/kit", so following one does not leave the kit; for the same reason their keys come from the
 * name and not from the target.
 */
export default function Menus() {
  return (
    <>
      <SpecimenGroup title="Panels and rows">
        <Specimen label="rows, one of them disabled">
          <ContextMenu theme="popover" spacing="none" className="z-auto">
            <ContextMenuListItem>
              <MenuItemLabel icon={GitBranch} text="New branch" />
            </ContextMenuListItem>
            <ContextMenuListItem>
              <MenuItemLabel icon={GitPullRequest} text="Open pull request" isActive />
            </ContextMenuListItem>
            <ContextMenuListItem isDisabled>
              <MenuItemLabel icon={Trash2} text="Delete branch" />
            </ContextMenuListItem>
            <Separator inset="menu" />
            <ContextMenuListItem>
              <MenuItemRow
                icon={<Settings className="size-4" />}
                text="Settings"
                rightIcon={<ChevronRight className="size-4" />}
              />
            </ContextMenuListItem>
          </ContextMenu>
        </Specimen>
        <Specimen label="with descriptions" className="w-64">
          <ContextMenu theme="popover" spacing="none" className="z-auto w-full">
            <ContextMenuListItem className="text-wrap">
              <MenuItemWithDescription
                icon={GitBranch}
                title="Work in a copy"
                description="The agent gets a folder of its own and leaves yours alone."
                isActive
              />
            </ContextMenuListItem>
            <ContextMenuListItem className="text-wrap">
              <MenuItemWithDescription
                icon={Pencil}
                title="Work in place"
                description="Changes appear in your folder at once."
              />
            </ContextMenuListItem>
          </ContextMenu>
        </Specimen>
        <Specimen label="no frame">
          <ContextMenu theme="naked" spacing="none" className="z-auto">
            <ContextMenuListItem>
              <IconMenuLabel icon={<GitBranch />} text="Branches" />
            </ContextMenuListItem>
          </ContextMenu>
        </Specimen>
        <Specimen label="opened by a button">
          <RowMenuExample />
        </Specimen>
      </SpecimenGroup>
      <SpecimenGroup title="Searchable dropdown">
        <Specimen label="groups and footer" className="w-64">
          <Dropdown
            testId="kit-dropdown"
            options={BACKENDS}
            defaultValue={BACKENDS[0]}
            placeholder="This machine"
            onChange={() => {}}
            footer={
              <button type="button" className={dropdownOptionClassName}>
                Manage backends
              </button>
            }
          />
        </Specimen>
        <Specimen label="clearable, as wide as its text">
          <Dropdown
            options={BACKENDS}
            defaultValue={BACKENDS[1]}
            placeholder="Choose a backend"
            onChange={() => {}}
            clearable
            fitContent
          />
        </Specimen>
        <Specimen label="loading" className="w-52">
          <Dropdown options={[]} placeholder="This machine" onChange={() => {}} loading />
        </Specimen>
        <Specimen label="opens on hover, upwards" className="w-52">
          <Dropdown
            options={BACKENDS}
            placeholder="Choose a backend"
            onChange={() => {}}
            openOnHover
            openUpward
            matchTriggerWidth
          />
        </Specimen>
      </SpecimenGroup>
      <SpecimenGroup title="Filters and sections">
        <Specimen label="filter">
          <FilterExample />
        </Specimen>
        <Specimen label="filter, full width" className="w-60">
          <FilterExample fullWidth />
        </Specimen>
        <Specimen label="sections (windows from 768 to 1023 px)" className="w-72">
          <div className="w-full">
            <CompactSectionNavigation
              label="Settings"
              currentLabel="Application"
              testId="kit-sections"
            >
              {["Application", "Secrets"].map((name) => (
                <NavigationLink key={name} to="/kit" className={dropdownOptionClassName}>
                  {name}
                </NavigationLink>
              ))}
            </CompactSectionNavigation>
          </div>
        </Specimen>
      </SpecimenGroup>
    </>
  );
}
