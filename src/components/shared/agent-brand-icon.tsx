/*
 * Maps a kind of agent to its inline mark. The cases share one set of attributes for size, class
 * and test id, and the paths are filled with `currentColor`, so the surrounding text decides their
 * colour. The marks are hidden from screen readers, so the name has to stand in the text or label
 * around them.
 */
import { SvgVelquinLogo } from "#/assets/branding/velquin-logo.tsx";
import {
  CLAUDE_CODE_MARK_PATH,
  CLAUDE_CODE_VIEWBOX,
  CODEX_MARK_PATH,
  CODEX_VIEWBOX,
  GEMINI_MARK_PATH,
  GEMINI_VIEWBOX,
  OPENCODE_MARK_INNER_PATH,
  OPENCODE_MARK_OUTER_PATH,
  OPENCODE_VIEWBOX,
  PI_MARK_PATH,
  PI_VIEWBOX,
} from "#/constants/acp-brand-marks.ts";
import { SvgTerminal } from "#/icons/terminal.tsx";
import { cn } from "#/utils/cn.ts";

/**
 * Width divided by height: a logo 12 pixels high is 18 wide.
 */
export const VELQUIN_LOGO_ASPECT_RATIO = 1.5;

type AgentBrandIconProps = {
  /** "velquin", or the icon of an ACP provider; every other kind shows a terminal. */
  kind: string;
  /** The height in pixels. */
  size?: number;
  className?: string;
  "data-testid"?: string;
};

/** The mark of a kind of agent, in the colour of the text around it. */
export function AgentBrandIcon({
  kind,
  size = 12,
  className,
  "data-testid": testId,
}: AgentBrandIconProps) {
  // Gives a square of `size`. The name counts only for the test id, and only when the caller
  // passes none.
  const attributes = (name: string) => ({
    width: size,
    height: size,
    className: cn("shrink-0", className),
    "aria-hidden": true,
    "data-testid": testId ?? `agent-brand-icon-${name}`,
  });
  switch (kind) {
    // The logo is wider than high, so its own width and class follow the spread and replace the
    // square ones. Rounding keeps whole pixels: a size of 15 gives 22.5, thus 23.
    case "velquin":
      return (
        <SvgVelquinLogo
          {...attributes(kind)}
          width={Math.round(size * VELQUIN_LOGO_ASPECT_RATIO)}
          className={cn("shrink-0 [&_path:not([fill=transparent])]:fill-current", className)}
        />
      );
    case "claude-code":
      return (
        <svg viewBox={CLAUDE_CODE_VIEWBOX} {...attributes(kind)}>
          <path fill="currentColor" d={CLAUDE_CODE_MARK_PATH} />
        </svg>
      );
    case "codex":
      return (
        <svg viewBox={CODEX_VIEWBOX} {...attributes(kind)}>
          <path fill="currentColor" fillRule="evenodd" clipRule="evenodd" d={CODEX_MARK_PATH} />
        </svg>
      );
    case "gemini":
      return (
        <svg viewBox={GEMINI_VIEWBOX} {...attributes(kind)}>
          <path fill="currentColor" d={GEMINI_MARK_PATH} />
        </svg>
      );
    case "pi":
      return (
        <svg viewBox={PI_VIEWBOX} {...attributes(kind)}>
          <path fill="currentColor" d={PI_MARK_PATH} />
        </svg>
      );
    // Two paths in the same colour; the opacity of 0.35 alone sets the inner one apart.
    case "opencode":
      return (
        <svg viewBox={OPENCODE_VIEWBOX} {...attributes(kind)}>
          <path
            fill="currentColor"
            fillRule="evenodd"
            clipRule="evenodd"
            d={OPENCODE_MARK_OUTER_PATH}
          />
          <path fill="currentColor" opacity="0.35" d={OPENCODE_MARK_INNER_PATH} />
        </svg>
      );
    // An unknown kind is no error. Its test id ends in "generic", not in the kind that was passed.
    default:
      return <SvgTerminal {...attributes("generic")} />;
  }
}
