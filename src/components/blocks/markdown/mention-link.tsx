import type { ComponentProps, ElementType } from "react";
import { ConversationMentionLink } from "./conversation-mention-link.tsx";

const MENTION_ADDRESS =
  /^conversation:([\da-f]{8}-?[\da-f]{4}-?[\da-f]{4}-?[\da-f]{4}-?[\da-f]{12})$/i;

/** As servers write ids: the page compares the one in the address with theirs. */
const toServerId = (id: string): string =>
  id
    .replaceAll("-", "")
    .toLowerCase()
    .replace(/^(.{8})(.{4})(.{4})(.{4})/, "$1-$2-$3-$4-");

/** Shows "conversation:" addresses as mentions, and all other links as `BaseLink` does. */
export function createMentionLinkRenderer(BaseLink: ElementType<ComponentProps<"a">> = "a") {
  return function MentionAwareLink(props: ComponentProps<"a">) {
    const { href = "", children } = props;
    if (!/^conversation:/i.test(href)) return <BaseLink {...props} />;
    const [, id] = MENTION_ADDRESS.exec(href) ?? [];
    if (!id) return children;
    return <ConversationMentionLink id={toServerId(id)}>{children}</ConversationMentionLink>;
  };
}
