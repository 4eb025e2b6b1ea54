/** Two letters that stand for a profile's name. */
export function getProfileInitials(name: string): string {
  const words = name.split(/[-_\s]+/).filter(Boolean);
  const initials = words.slice(0, 2).map(([first = ""]) => first);
  return (initials.join("") || name.slice(0, 2)).toUpperCase();
}
