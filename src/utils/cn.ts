/*
 * Joins class names into one string and drops those that a later class overrides. The word lists
 * are split and turned into groups, one for each name, and spread into the config beside the
 * groups that are written out. A class is matched to a group by its beginning and its value, and a
 * second table says which other groups it overrides. Where groups share a beginning, their order
 * matters, as the first one whose check accepts the value takes the class. A class that fits no
 * group stays as it is.
 */
import { type ClassValue, clsx } from "clsx";
import { createTailwindMerge, validators } from "tailwind-merge";

/**
 * isAny accepts every value, so a group that uses it has to come after the narrower ones with the
 * same beginning. "text-sm" passes isTshirtSize and is a size, while "text-red-500" falls through
 * to the color. With the color first, a size and a color would remove each other.
 */
const { isAny, isArbitraryImage, isArbitraryLength, isNumber, isTshirtSize } = validators;

/** A class of these begins with what it sets, and its value follows. */
const PROPERTIES = [
  "inset inset-x inset-y top right bottom left start end z",
  "basis order col row grid-cols grid-rows grid-flow auto-cols gap gap-x gap-y items justify self content",
  "p px py ps pe pt pr pb pl m mx my ms me mt mr mb ml scroll-my scroll-mt scroll-mb",
  "size w min-w max-w h min-h object field-sizing",
  "overflow overflow-x overflow-y overscroll touch select pointer-events cursor",
  "tracking leading line-clamp list align break wrap whitespace underline-offset",
  "border-spacing outline-offset opacity accent fill stroke scheme forced-color-adjust brightness",
  "from to mask mask-linear mask-linear-from mask-linear-to",
  "duration ease delay animate origin rotate scale scale-x translate translate-x translate-y",
];
/** These also stand alone. */
const SWITCHES = [
  "grow shrink resize shadow blur filter transition",
  "rounded rounded-s rounded-e rounded-t rounded-b divide-x divide-y",
];
/**
 * Fixed words are looked up before the checks run, so "border-dashed" is a style and never reaches
 * the isAny of the color.
 */
const LINE_STYLES = ["solid", "dashed", "dotted", "double", "none"];
/**
 * The empty string stands for the bare class, such as "border". The checks take "border-2" and
 * "border-[3px]", and what they refuse, such as "border-red-500", is left for the color.
 */
const WIDTHS = ["", isNumber, isArbitraryLength];

const SIDES = ["x", "y", "s", "e", "t", "r", "b", "l"];
/**
 * Used for the groups of widths and colors, and again for what "border" and "border-color"
 * override, so that the ids agree.
 */
const BORDERS = SIDES.map((side) => `border-${side}`);
/**
 * These have to equal the ids that PROPERTIES gives the paddings. As "p" overrides them, "pt-2
 * p-4" becomes "p-4", while "p-4 pt-2" keeps both.
 */
const PADDINGS = SIDES.map((side) => `p${side}`);
const MARGINS = SIDES.map((side) => `m${side}`);
const OVERFLOWS = ["overflow-x", "overflow-y"];

/**
 * The name is both the beginning of the class and the id of the group; the suffix changes the id
 * alone. "border-t" with "-color" gives { "border-t-color": [{ "border-t": [isAny] }] }. Without
 * the suffix, the colors would replace the widths under the same key.
 */
const toGroups = (names: string[], values: typeof WIDTHS, suffix = "") =>
  Object.fromEntries(names.map((name) => [name + suffix, [{ [name]: values }]]));
/**
 * Names must be parted by exactly one blank, as a second one would add an empty name.
 */
const split = (lines: string[]) => lines.flatMap((line) => line.split(" "));

/**
 * Which classes set the same property. The library's own table knows every class that there is, for
 * 6 KB on each page; this one knows those that we use, and a test names any that it lacks.
 */
const mergeClasses = createTailwindMerge(() => ({
  cacheSize: 500,
  theme: {},
  classGroups: {
    ...toGroups(split(PROPERTIES), [isAny]),
    ...toGroups(split(SWITCHES), ["", isAny]),
    ...toGroups(BORDERS, WIDTHS),
    ...toGroups(BORDERS, [isAny], "-color"),
    display: split(["block inline inline-block flex inline-flex grid table contents hidden"]),
    position: ["static", "fixed", "absolute", "relative", "sticky"],
    visibility: ["visible", "invisible", "collapse"],
    isolation: ["isolate"],
    container: ["container"],
    "container-type": [{ "@container": [""] }],
    sr: ["sr-only"],
    "max-h": [{ "max-h": [isAny] }, "dialog-scroll-height"],
    "flex-direction": [{ flex: ["row", "row-reverse", "col", "col-reverse"] }],
    "flex-wrap": [{ flex: ["wrap", "wrap-reverse", "nowrap"] }],
    flex: [{ flex: [isAny] }],
    truncate: ["truncate"],
    "text-align": [{ text: ["left", "center", "right", "justify", "start", "end"] }],
    "text-wrap": [{ text: ["wrap", "nowrap", "balance", "pretty"] }],
    "text-overflow": [{ text: ["ellipsis", "clip"] }],
    "text-size": [
      { text: ["base", "4xs", "xs-plus", "sm-plus", "title", isTshirtSize, isArbitraryLength] },
    ],
    "text-color": [{ text: [isAny] }],
    "text-transform": ["uppercase", "lowercase", "capitalize", "normal-case"],
    "text-decoration": ["underline", "line-through", "no-underline"],
    "font-weight": [{ font: ["normal", "medium", "semibold", "bold"] }],
    "font-family": [{ font: [isAny] }],
    "font-style": ["italic", "not-italic"],
    "font-numbers": ["tabular-nums", "proportional-nums"],
    "background-image": [{ bg: ["none", isArbitraryImage, { "linear-to": [isAny] }] }],
    "background-color": [{ bg: [isAny] }],
    "border-collapse": [{ border: ["collapse", "separate"] }],
    "border-style": [{ border: LINE_STYLES }],
    border: [{ border: WIDTHS }],
    "border-color": [{ border: [isAny] }],
    "divide-color": [{ divide: [isAny] }],
    "outline-style": [{ outline: LINE_STYLES }],
    outline: [{ outline: WIDTHS }],
    "outline-color": [{ outline: [isAny] }],
    "ring-inset": ["ring-inset"],
    ring: [{ ring: WIDTHS }],
    "ring-color": [{ ring: [isAny] }],
  },
  /** What a later class overrides besides its own group. */
  conflictingClassGroups: {
    inset: ["inset-x", "inset-y", "start", "end", "top", "right", "bottom", "left"],
    "inset-x": ["start", "end", "right", "left"],
    "inset-y": ["top", "bottom"],
    flex: ["basis", "grow", "shrink"],
    gap: ["gap-x", "gap-y"],
    p: PADDINGS,
    px: ["ps", "pe", "pr", "pl"],
    py: ["pt", "pb"],
    m: MARGINS,
    mx: ["ms", "me", "mr", "ml"],
    my: ["mt", "mb"],
    "scroll-my": ["scroll-mt", "scroll-mb"],
    size: ["w", "h"],
    overflow: OVERFLOWS,
    "text-size": ["leading"],
    "line-clamp": ["display", "overflow"],
    truncate: ["text-overflow", "whitespace", "overflow", ...OVERFLOWS],
    sr: ["position", "size", "w", "h", "p", ...PADDINGS, "m", ...MARGINS, "whitespace"].concat(
      "overflow",
      OVERFLOWS,
    ),
    rounded: ["rounded-s", "rounded-e", "rounded-t", "rounded-b"],
    border: BORDERS,
    "border-x": ["border-s", "border-e", "border-r", "border-l"],
    "border-y": ["border-t", "border-b"],
    "border-color": BORDERS.map((border) => `${border}-color`),
    translate: ["translate-x", "translate-y"],
  },
  conflictingClassGroupModifiers: {},
  orderSensitiveModifiers: ["*", "**", "after", "before", "file", "marker", "placeholder"],
}));

/** Joins class names; of two that set the same property, the later one stays. */
export function cn(...inputs: ClassValue[]): string {
  // clsx leaves out falsy inputs and flattens lists and objects: "p-2", false and { "p-4": true }
  // give "p-2 p-4", which is merged to "p-4".
  return mergeClasses(clsx(inputs));
}
