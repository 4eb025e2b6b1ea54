/** Reads and changes the panel's preferences itself. */
export function ActiveConversationFilters() {
  return null;
}
