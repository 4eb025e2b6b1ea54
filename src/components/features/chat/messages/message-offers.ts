import { createContext } from "react";

/** What the reader can do with the messages of a conversation. */
export type MessageOffers = {
  /** Of the conversation whose messages they can react to. */
  reactsIn?: string;
  /** Goes on from that message in a new conversation. A text is the user's own, to be written anew. */
  branch?: (eventId: string, ownText?: string) => void;
  /** Conversations of a project write to each other, and their messages say so. */
  namesSenders?: boolean;
};

/** Nothing where nobody says. */
export const MessageOffersContext = createContext<MessageOffers>({});
