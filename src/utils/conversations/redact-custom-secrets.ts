const SECRET_HIDDEN_PLACEHOLDER = "<secret-hidden>";

const ENTRY = /^([^=:]+[:=]\s*)(.*)$/;
/** Stricter than an entry: a key in Base64 also has "=" at the end of a line. */
const NEXT_ENTRY = /^\s*[a-z_][\w.-]*\s*[:=]\s*[^\s=]/i;

function hideValues(block: string): string {
  let isInValue = false;
  const shown: string[] = [];
  for (const line of block.split("\n")) {
    const [, name, value = ""] = ENTRY.exec(line) ?? [];
    // A blank line ends no value: keys have one after their heading.
    if (name !== undefined && (!isInValue || NEXT_ENTRY.test(line))) {
      const isHidden = value.trim() === SECRET_HIDDEN_PLACEHOLDER;
      isInValue = !isHidden;
      shown.push(isHidden ? line : name + (value && SECRET_HIDDEN_PLACEHOLDER));
    } else if (!isInValue) {
      shown.push(line);
    }
  }
  return shown.join("\n");
}

/** Hides the values of the user's secrets, where a server has told them to the agent. */
export const redactCustomSecrets = (text: string): string =>
  text.replace(
    /(<CUSTOM_SECRETS>)(.*?)(\s*<\/CUSTOM_SECRETS>|$)/gis,
    (_block, start: string, content: string, end: string) => start + hideValues(content) + end,
  );
