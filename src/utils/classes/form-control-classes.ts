/*
 * Holds the Tailwind classes that give fields, buttons and pills a common look. Small pieces for
 * height, radius, border, surface, transition and focus are joined through cn into complete
 * controls, so a change to one piece reaches each control built from it. Pieces have to be defined
 * above the strings that use them, since the constants are evaluated from top to bottom when the
 * module loads. The dropdown classes build on some of them too.
 */
import { cn } from "#/utils/cn.ts";

/** One height for fields, dropdown triggers and buttons, so that they line up in a row. */
export const formControlHeightClassName = "h-9 min-h-9";
export const formControlRadiusClassName = "rounded-lg";
export const formControlBorderClassName = "border border-control";
export const formControlSurfaceClassName = "bg-base-secondary";

const formControlTransitionDurationClassName = "duration-75";
/**
 * Switches the transition off for people who have asked their system for less motion.
 */
const formControlMotionReduceClassName = "motion-reduce:transition-none";

export const formControlTransitionClassName = cn(
  "transition-control-shell",
  formControlTransitionDurationClassName,
  formControlMotionReduceClassName,
);

/**
 * Differs from the transition above only in its first class; duration and reduced motion are
 * shared, so both kinds of movement keep the same pace.
 */
export const formControlTransformTransitionClassName = cn(
  "transition-control-transform",
  formControlTransitionDurationClassName,
  formControlMotionReduceClassName,
);

export const formControlMutedHoverClassName = "hover:text-contrast hover:bg-contrast/10";

/**
 * For an element that takes the focus itself, such as an input.
 */
const formControlFocusClassName =
  "focus:border-contrast/40 dark:focus:border-contrast/40 focus:ring-1 focus:ring-contrast/20 focus:outline-none";

/**
 * The same look for a box around the input: the box never has the focus itself, so it must react
 * to the focus of what it contains. Keep both strings alike, or plain and boxed fields will look
 * different when focused.
 */
const formControlFocusWithinClassName =
  "focus-within:border-contrast/40 dark:focus-within:border-contrast/40 focus-within:ring-1 focus-within:ring-contrast/20 focus-within:outline-none";

export const formControlDisabledClassName = "disabled:cursor-not-allowed disabled:opacity-60";

/** Lines a text up with the label of the settings switch above it. */
export const formControlSwitchDescriptionClassName = "ps-12";

/**
 * Leaves the height out, because single-line and multiline fields share the rest.
 */
const fieldLookClassName = cn(
  formControlRadiusClassName,
  formControlBorderClassName,
  formControlSurfaceClassName,
  formControlTransitionClassName,
  formControlFocusClassName,
  formControlDisabledClassName,
  "w-full min-w-0 px-3 text-sm text-contrast placeholder:text-tertiary-alt",
);

/**
 * Adds the fixed height that lines the field up with buttons beside it.
 */
export const formControlFieldClassName = cn(formControlHeightClassName, fieldLookClassName);

/** As high as its text. */
export const formControlMultilineFieldClassName = cn(fieldLookClassName, "py-2");

export const formControlSettingsFieldClassName = cn(
  formControlFieldClassName,
  "placeholder:italic !transition-control-shell !duration-75",
  formControlMotionReduceClassName,
);

/** The box of a field whose input shares it with an icon, a clear button or a caret. */
export const formControlFieldShellClassName = cn(
  formControlHeightClassName,
  "relative flex min-w-0 items-center",
  formControlRadiusClassName,
  formControlBorderClassName,
  formControlSurfaceClassName,
  formControlTransitionClassName,
  formControlFocusWithinClassName,
);

/** The input inside such a box. */
export const formControlSearchInputClassName =
  "min-w-0 flex-1 border-0 bg-transparent px-3 text-sm outline-none placeholder:text-tertiary-alt [&::-webkit-search-cancel-button]:hidden";

/**
 * Brings its own disabled look, fainter than that of fields: opacity 30 instead of 60.
 */
export const formControlButtonClassName = cn(
  formControlHeightClassName,
  "inline-flex w-fit cursor-pointer items-center justify-center gap-2 px-3 text-sm font-normal disabled:cursor-not-allowed disabled:opacity-30",
  formControlRadiusClassName,
  formControlTransitionClassName,
);

export const formControlBackNavButtonClassName = cn(
  formControlHeightClassName,
  "inline-flex cursor-pointer items-center gap-2 self-start px-2 text-sm leading-5 font-normal text-muted hover:bg-tertiary hover:text-contrast",
  formControlTransitionClassName,
  formControlRadiusClassName,
  formControlBorderClassName,
);

/**
 * The transparent border takes up its width without being seen. Where the pointer is coarse, as
 * with fingers, the pill grows to a minimum height of 11 spacing steps, 2.75rem on Tailwind's
 * default scale.
 */
export const formControlMutedPillClassName = cn(
  "inline-flex min-w-0 cursor-pointer items-center gap-1 rounded-pill border border-transparent px-1.5 text-sm leading-5 font-normal whitespace-nowrap text-muted pointer-coarse:min-h-11",
  formControlTransitionClassName,
  formControlMutedHoverClassName,
);

/**
 * Sets neither size nor padding, so the place that uses it has to.
 */
export const formControlMutedIconButtonClassName = cn(
  "flex cursor-pointer items-center justify-center rounded-full text-muted",
  formControlTransitionClassName,
  formControlMutedHoverClassName,
);
