import {
  type ComponentProps,
  type ComponentType,
  createContext,
  type ElementType,
  type ReactNode,
  use,
} from "react";

/**
 * What shows a link to another conversation. Conversations are none of this folder's business: who
 * knows them hands the component in. Without one the link's text stands alone.
 */
export const ConversationMentionLinkContext = createContext<
  ComponentType<{ id: string; children?: ReactNode }>
>(({ children }) => children);

const MENTION_ADDRESS =
  /^conversation:([\da-f]{8}-?[\da-f]{4}-?[\da-f]{4}-?[\da-f]{4}-?[\da-f]{12})$/i;

/** Shows "conversation:" addresses as mentions, and all other links as `BaseLink` does. */
export function createMentionLinkRenderer(BaseLink: ElementType<ComponentProps<"a">> = "a") {
  return function MentionAwareLink(props: ComponentProps<"a">) {
    const ConversationMentionLink = use(ConversationMentionLinkContext);
    const { href = "", children } = props;
    if (!/^conversation:/i.test(href)) return <BaseLink {...props} />;
    const [, id] = MENTION_ADDRESS.exec(href) ?? [];
    if (!id) return children;
    return (
      <ConversationMentionLink id={id.replaceAll("-", "").toLowerCase()}>
        {children}
      </ConversationMentionLink>
    );
  };
}
