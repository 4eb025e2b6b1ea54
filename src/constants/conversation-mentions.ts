/** The switch of the experimental feature that lets messages link to other conversations. */
export const CONVERSATION_MENTIONS_FEATURE = "conversation_mentions";
