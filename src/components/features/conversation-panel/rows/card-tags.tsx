import type { ComponentProps } from "react";
import { useProjectNames } from "#/hooks/projects/use-project-names.ts";
import { ConversationTagChips } from "./conversation-tag-chips.tsx";
import { isProjectTag, nameProjectTags } from "./name-project-tags.ts";

type CardTagsProps = ComponentProps<typeof ConversationTagChips>;

function TagsOfProject({ entries, ...props }: CardTagsProps) {
  return <ConversationTagChips entries={nameProjectTags(entries, useProjectNames())} {...props} />;
}

/** A list has many cards, and only those that belong to a project need to know about projects. */
export function CardTags(props: CardTagsProps) {
  const Tags = props.entries.some(isProjectTag) ? TagsOfProject : ConversationTagChips;
  return <Tags {...props} />;
}
