/*
 * Turns a checklist item into a link: in-app navigation for an internal destination, a plain
 * anchor in a new tab for an external one.
 */
import type { ComponentProps } from "react";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { type ChecklistItem, isExternalDestination } from "./checklist-items.ts";

type DestinationLinkProps = Omit<ComponentProps<"a">, "href"> & { item: ChecklistItem };

/** Leads to where the item is done. */
export function DestinationLink({ item, ...attributes }: DestinationLinkProps) {
  const { destination } = item;
  if (!isExternalDestination(item)) return <NavigationLink {...attributes} to={destination} />;
  // Target and rel follow the spread, so a caller's attributes can't replace them.
  return <a {...attributes} href={destination} target="_blank" rel="noopener noreferrer" />;
}
