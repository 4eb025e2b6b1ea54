/** What follows the command in a text that begins with it; null for every other text. */
export function readSlashCommand(text: string, command: `/${string}`): string | null {
  const trimmed = text.trim();
  if (trimmed !== command && !trimmed.startsWith(`${command} `)) return null;
  return trimmed.slice(command.length).trim();
}

/** Takes a text that is sent, or leaves it to the next one. Tells whether it goes out as a message. */
export type SendText = (text: string) => boolean;

/** Those that the page knows itself, in the order in which their menu offers them. */
export const BUILT_IN_COMMANDS = ["/new", "/btw", "/model", "/goal", "/plan", "/code"] as const;

/** What Enter makes of a command that is being written, for as long as its menu isn't there. */
export function findBegunCommand(text: string): string | null {
  const command = /^\/\w+$/.test(text) && BUILT_IN_COMMANDS.find((known) => known.startsWith(text));
  return command ? `${command} ` : null;
}
