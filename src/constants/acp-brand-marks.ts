// The marks of the outside agents, each drawn to the box beside it.

export const CLAUDE_CODE_VIEWBOX = "0 0 100 100";
export const CLAUDE_CODE_MARK_PATH =
  "m50 47.4 44.3.1a3.3 3.3 0 0 1 3.3 2.8l.2 1.2a3 3 0 0 1-3 3.3l-44.9-2.2zm1.3.4 36 19.6a3.6 3.6 0 0 1 1.6 4.3l-.4 1.2a3 3 0 0 1-4.6 1.5L48.7 52.2zm1 .8 25.3 36.8a4 4 0 0 1-.6 5l-1 .9a3.4 3.4 0 0 1-5.1-.8L47.8 51.4zm.3 1.3 2.8 40.2a3.3 3.3 0 0 1-2.5 3.4l-1.2.3a3 3 0 0 1-3.5-2.8l-.8-41zm-.3 1.3L34 91a3.6 3.6 0 0 1-4.2 2l-1.2-.4a3 3 0 0 1-1.9-4.5l21-39.4zm-1 1L16.7 75.4a4 4 0 0 1-5-.7l-.9-1a3.4 3.4 0 0 1 1-5l36.9-21zm-1.2.4-45.2 3A3.3 3.3 0 0 1 1.5 53l-.3-1.2A3 3 0 0 1 4 48.4l46-1zm-1.3-.3L12.5 35.7a3.6 3.6 0 0 1-2-4.2l.4-1.2a3 3 0 0 1 4.4-1.9l35.9 19.3zm-1-1L23 15.6a4 4 0 0 1 .5-5l1-1a3.4 3.4 0 0 1 5.1.9l22.6 38.2zm-.4-1.2L44.5 7.9A3.3 3.3 0 0 1 47 4.5l1.2-.3A3 3 0 0 1 51.7 7l.9 43zm.3-1.4L68 8.6a3.6 3.6 0 0 1 4.3-1.8l1.2.4a3 3 0 0 1 1.7 4.5l-23 39.6zm1-1 32.9-22a4 4 0 0 1 5 .6l.8 1a3.4 3.4 0 0 1-.9 5l-35.2 20z";

export const CODEX_VIEWBOX = "0 0 12 12";
/**
 * The lobed outline, the chevron and the bar all run clockwise. The inner two therefore stay open
 * just under the even-odd fill rule; with the default nonzero rule they would merge into the solid
 * outline.
 */
export const CODEX_MARK_PATH =
  "M3.59 1.83a2.6 2.6 0 0 1 4.82 0A2.6 2.6 0 0 1 10.82 6a2.6 2.6 0 0 1-2.41 4.17 2.6 2.6 0 0 1-4.82 0A2.6 2.6 0 0 1 1.18 6a2.6 2.6 0 0 1 2.41-4.17m.45 2.23 1.6 1.6a.5.5 0 0 1 0 .68l-1.6 1.6a.48.48 0 0 1-.68-.68L4.63 6 3.36 4.74a.48.48 0 0 1 .68-.68M6.5 7.13h1.9a.48.48 0 0 1 0 .94H6.5a.48.48 0 0 1 0-.95";

export const GEMINI_VIEWBOX = "0 0 24 24";
export const GEMINI_MARK_PATH =
  "M12 0c0 6.6 5.4 12 12 12-6.6 0-12 5.4-12 12 0-6.6-5.4-12-12-12 6.6 0 12-5.4 12-12z";

export const PI_VIEWBOX = "0 0 560 560";
/**
 * The square from 140 to 280 runs against the outline, so it stays open under either fill rule.
 * The last part is a separate block that ends in the corner of the box.
 */
export const PI_MARK_PATH =
  "M0 0h420v280H280v140H140v140H0zm140 140v140h140V140zm280 140h140v280H420z";

export const OPENCODE_VIEWBOX = "0 0 300 300";
export const OPENCODE_MARK_OUTER_PATH = "M30 0h240v300H30zm60 60v180h120V60z";
/**
 * Fills the lower two thirds of the opening in the outer path, y 120 to 240 out of 60 to 240; as a
 * path of its own it can take another colour.
 */
export const OPENCODE_MARK_INNER_PATH = "M90 120h120v120H90z";
