/*
 * Builds a link component that sorts links by their address: a conversation with a well-formed id
 * becomes a mention, one with a malformed id only its text, and the rest goes to the base link.
 */
import type { ComponentProps, ElementType } from "react";
import { toHyphenatedId } from "#/utils/conversations/to-hyphenated-id.ts";
import { ConversationMentionLink } from "./conversation-mention-link.tsx";

/**
 * Each hyphen is optional, so 32 hex digits match with or without them, but nothing may follow the
 * id.
 */
const MENTION_ADDRESS =
  /^conversation:([\da-f]{8}-?[\da-f]{4}-?[\da-f]{4}-?[\da-f]{4}-?[\da-f]{12})$/i;

/** Shows "conversation:" addresses as mentions, and all other links as `BaseLink` does. */
export function createMentionLinkRenderer(BaseLink: ElementType<ComponentProps<"a">> = "a") {
  // Each call makes a new component type, so calling it during a render would make React mount the
  // links again.
  return function MentionAwareLink(props: ComponentProps<"a">) {
    const { href = "", children } = props;
    if (!/^conversation:/i.test(href)) return <BaseLink {...props} />;
    const [, id] = MENTION_ADDRESS.exec(href) ?? [];
    if (!id) return children;
    return <ConversationMentionLink id={toHyphenatedId(id)}>{children}</ConversationMentionLink>;
  };
}
