const MAX_NAME_LENGTH = 64;

/** A free name for the copy of a profile, cut where it would get too long. */
export function findCopyName(name: string, takenNames: string[]): string {
  for (let count = 0; ; count++) {
    const suffix = count === 0 ? "-copy" : `-copy-${count}`;
    const copyName = name.slice(0, MAX_NAME_LENGTH - suffix.length) + suffix;
    if (!takenNames.includes(copyName)) return copyName;
  }
}
