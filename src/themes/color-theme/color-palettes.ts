const PALETTES = ["deepsea", "neutral", "light-plus", "solarized-light", "paper"] as const;

type Palette = (typeof PALETTES)[number];

/**
 * The palettes' greys side by side, in the order above. A step names a position, not a lightness:
 * step 950 is the page's background and step 50 its strongest text, in dark themes and light ones.
 */
const GREYS = {
  50: ["#F7F9FC", "#F7F7F7", "#181818", "#002B36", "#241c17"],
  100: ["#EEF2F7", "#ECECEC", "#1F1F1F", "#3B4F56", "#352c25"],
  200: ["#DCE3EE", "#DCDCDC", "#424242", "#465A60", "#453b33"],
  300: ["#C3CDDC", "#BEBEBE", "#4D4D4D", "#4C6066", "#51453c"],
  400: ["#A3B0C4", "#979797", "#616161", "#566A70", "#5a4d42"],
  500: ["#7E8A9E", "#737373", "#656565", "#62767C", "#615448"],
  600: ["#626D82", "#565656", "#8A8A8A", "#B7B1A1", "#8c7d6d"],
  700: ["#4B5468", "#404040", "#D4D4D4", "#D7D0BC", "#cabca6"],
  800: ["#383F50", "#313131", "#E5E5E5", "#E6DFCC", "#e5d5bb"],
  900: ["#2C313F", "#282828", "#EDEDED", "#EEE8D5", "#ebdcc4"],
  925: ["#21252F", "#202020", "#F3F3F3", "#F7F0DC", "#f5ecda"],
  950: ["#0B0E14", "#181818", "#FFFFFF", "#FDF6E3", "#f3e7d3"],
  975: ["#05070A", "#101010", "#F8F8F8", "#E9E2CF", "#dfceb4"],
} as const;

type GreyStep = keyof typeof GREYS;

function getGrey(palette: Palette, step: GreyStep): string {
  return GREYS[step][PALETTES.indexOf(palette)] ?? "";
}

export function greyScaleProperties(palette: Palette): Record<string, string> {
  const steps = Object.keys(GREYS).map(Number) as GreyStep[];
  return Object.fromEntries(steps.map((step) => [`--cool-grey-${step}`, getGrey(palette, step)]));
}

const PAPER_RAISED_SURFACE = "39.13 62.16% 92.75%";
const PAPER_DANGER = "7.27 75% 34.51%";

/** A number stands for the theme's own grey of that step, a text for "H S% L%" colour channels. */
type LibraryColor = GreyStep | string;

/** The dark themes, Light+, Solarized Light, Paper. */
type LibraryColorRow = readonly [LibraryColor, LibraryColor, LibraryColor, LibraryColor];

const LIBRARY_COLOR_STEPS: Readonly<Record<string, LibraryColorRow>> = {
  "50": [975, "0 0% 98%", 950, PAPER_RAISED_SURFACE],
  "100": [950, 925, 900, 950],
  "200": [925, "0 0% 90.98%", "44 30% 82%", 900],
  "300": [900, 700, "44 20% 75%", 700],
  "400": [800, "0 0% 64%", 500, 600],
  "500": [700, "0 0% 46.27%", 400, 500],
  "600": [600, 400, 300, 400],
  "700": [500, 200, "194.48 14.15% 40.2%", 200],
  "800": [400, "0 0% 18%", "192.2 80.82% 14.31%", 100],
  "900": [300, 100, 50, 50],
};

function namedSteps(role: string): [string, LibraryColorRow][] {
  return Object.entries(LIBRARY_COLOR_STEPS).map(([step, row]) => [`${role}-${step}`, row]);
}

/** The roles that ready-made controls know. */
const LIBRARY_COLORS: readonly [string, LibraryColorRow][] = [
  ["background", [950, 950, 950, 950]],
  ["background-foreground", [50, 100, 100, 50]],
  ...namedSteps("foreground"),
  ["foreground", [300, 100, 100, 50]],
  ["content1", [925, 950, 950, PAPER_RAISED_SURFACE]],
  ["content1-foreground", [100, 100, 100, 50]],
  ["content2", [900, "0 0% 97%", 900, 950]],
  ["content2-foreground", [200, 100, 100, 50]],
  ["content3", [800, 925, "44 30% 84%", 900]],
  ["content3-foreground", [300, 100, "194.48 14.15% 40.2%", 50]],
  ["content4", [700, "0 0% 90.98%", "44 24% 79%", 800]],
  ["content4-foreground", [400, 100, "192.2 80.82% 14.31%", 50]],
  ...namedSteps("default"),
  ["default-foreground", [50, 100, 50, 50]],
  ["default", [800, "0 0% 90.98%", 900, 900]],
];

/** Roles for which the other themes leave the controls their own colours. */
const PAPER_LIBRARY_COLORS: readonly [string, LibraryColor][] = [
  ["primary", 50],
  ["primary-foreground", PAPER_RAISED_SURFACE],
  ["focus", PAPER_DANGER],
  ["success", "87 29.85% 26.27%"],
  ["success-foreground", PAPER_RAISED_SURFACE],
  ["warning", "35.87 67.65% 26.67%"],
  ["warning-foreground", PAPER_RAISED_SURFACE],
  ["danger", PAPER_DANGER],
  ["danger-foreground", PAPER_RAISED_SURFACE],
  ["divider", 700],
];

/** The "H S% L%" form of a hex colour, with at most two decimals. */
function toHslChannels(hex: string): string {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map(
    (start) => Number.parseInt(hex.slice(start, start + 2), 16) / 255,
  );
  const max = Math.max(red, green, blue);
  const range = max - Math.min(red, green, blue);
  const lightness = max - range / 2;
  if (range === 0) return `0 0% ${roundToHundredth(lightness * 100)}%`;
  const sector =
    max === red
      ? ((green - blue) / range + 6) % 6
      : max === green
        ? (blue - red) / range + 2
        : (red - green) / range + 4;
  const saturation = range / (1 - Math.abs(2 * lightness - 1));
  const [h, s, l] = [sector * 60, saturation * 100, lightness * 100].map(roundToHundredth);
  return `${h} ${s}% ${l}%`;
}

function roundToHundredth(value: number): number {
  return Number(value.toFixed(2));
}

const LIBRARY_COLOR_COLUMNS: Readonly<Record<Palette, number>> = {
  deepsea: 0,
  neutral: 0,
  "light-plus": 1,
  "solarized-light": 2,
  paper: 3,
};

/** The custom properties from which ready-made controls take their colours, as "H S% L%" channels. */
export function libraryColorProperties(palette: Palette): Record<string, string> {
  const column = LIBRARY_COLOR_COLUMNS[palette];
  const colors = [
    ...LIBRARY_COLORS.map(([role, row]) => [role, row[column] ?? ""] as const),
    ...(palette === "paper" ? PAPER_LIBRARY_COLORS : []),
  ];
  return Object.fromEntries(
    colors.map(([role, color]) => [
      `--vq-library-${role}`,
      typeof color === "string" ? color : toHslChannels(getGrey(palette, color)),
    ]),
  );
}
