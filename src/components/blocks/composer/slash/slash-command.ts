/** What follows the command in a text that begins with it; null for every other text. */
export function readSlashCommand(text: string, command: `/${string}`): string | null {
  const trimmed = text.trim();
  if (trimmed !== command && !trimmed.startsWith(`${command} `)) return null;
  return trimmed.slice(command.length).trim();
}

/** Takes a text that is sent, or leaves it to the next one. Tells whether it goes out as a message. */
export type SendText = (text: string) => boolean;
