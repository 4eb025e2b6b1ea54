/** In the order in which they get room. */
const CHOICES = ["mode", "model", "agent"] as const;
export type Choice = (typeof CHOICES)[number];

/** Between two controls of the row. */
const GAP_PX = 12;
/** The button of the menu that holds what has no room, with its gap. */
const OVERFLOW_PX = 40;

/** What has no room goes into a menu, but for the agent's profile, which is left out. */
export const needsOverflow = (offered: readonly Choice[], inline: ReadonlySet<Choice>): boolean =>
  offered.some((choice) => choice !== "agent" && !inline.has(choice));

/** Which of the choices stand in the row. One without a width isn't there at all. */
export function fitChoices(space: number, widths: ReadonlyMap<Choice, number>): Set<Choice> {
  const offered = CHOICES.filter((choice) => widths.get(choice));
  const fit = (room: number) => {
    const inline = new Set<Choice>();
    for (const choice of offered) {
      const width = widths.get(choice) ?? 0;
      if (room < width) continue;
      inline.add(choice);
      room -= width + GAP_PX;
    }
    return inline;
  };
  const inline = fit(space);
  return needsOverflow(offered, inline) ? fit(space - OVERFLOW_PX) : inline;
}
