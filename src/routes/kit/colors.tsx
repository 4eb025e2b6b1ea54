/*
 * Draws the colours of the theme: a swatch for each surface, interaction and role token, then a
 * line of text for each text colour. Swatches read CSS variables and the text uses classes, so
 * both follow the theme in force.
 */
import { Specimen, SpecimenGroup } from "#/routes/kit/layout/specimen.tsx";

export const title = "Colours";

/**
 * Tokens are named without their prefix: "surface" is drawn with var(--vq-surface). The inner rows
 * only order the source, as they are flattened before drawing. A name with no variable behind it
 * leaves its swatch without a fill, and no error is raised.
 */
const GROUPS = {
  Surfaces: [
    ["background", "surface", "surface-raised", "surface-deep", "overlay", "color-base"],
    ["color-base-secondary", "bg-workspace", "bg-input", "segment", "default"],
  ],
  Interaction: [
    ["interactive-hover-low", "interactive-hover", "interactive-active", "interactive-selected"],
    ["border", "border-input", "border-subtle", "separator", "divider", "focus"],
  ],
  Roles: [
    ["color-primary", "accent", "success", "warning", "danger", "info"],
    ["success-soft", "warning-soft", "danger-soft", "info-soft"],
    ["status-success", "status-error", "color-logo", "link"],
    // Too weak to read in the dark themes: for marks and for what repeats other text.
    ["text-dim", "text-subtle"],
  ],
};

/**
 * The classes are written out in full because Tailwind finds class names by scanning the source; a
 * name put together at run time would get no styles.
 */
const TEXT_CLASSES = {
  contrast: "text-contrast",
  foreground: "text-foreground",
  "text-secondary": "text-text-secondary",
  "text-tertiary": "text-text-tertiary",
  muted: "text-muted",
  link: "text-link",
  danger: "text-danger",
  success: "text-success",
  warning: "text-warning",
  info: "text-info",
};

export default function Colors() {
  return (
    <>
      {Object.entries(GROUPS).map(([group, rows]) => (
        <SpecimenGroup key={group} title={group}>
          {rows.flat().map((token) => (
            <Specimen key={token} label={token} className="w-36">
              <div
                className="border-border-subtle h-12 w-full rounded-lg border"
                style={{ backgroundColor: `var(--vq-${token})` }}
              />
            </Specimen>
          ))}
        </SpecimenGroup>
      ))}
      <SpecimenGroup title="Text">
        {Object.entries(TEXT_CLASSES).map(([name, className]) => (
          <p key={name} className={className}>
            {name}
          </p>
        ))}
      </SpecimenGroup>
    </>
  );
}
