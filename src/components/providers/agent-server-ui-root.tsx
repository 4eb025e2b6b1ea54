import type { ComponentProps, CSSProperties } from "react";
import { AgentServerUIAppearanceContext } from "#/hooks/page/use-agent-server-ui-appearance.ts";
import { useColorTheme } from "#/hooks/page/use-color-theme.ts";
import { type Appearance, COLOR_THEMES } from "#/themes/color-theme/color-themes.ts";
import { cn } from "#/utils/cn.ts";

type AgentServerUIRootProps = ComponentProps<"div"> & {
  /** Forces the light or the dark look of what stands inside; the colours stay those of the theme. */
  theme?: Appearance;
  styleOverrides?: CSSProperties;
  contentClassName?: string;
};

/** The element inside which everything of ours is styled. */
export function AgentServerUIRoot({
  children,
  theme,
  className,
  style,
  styleOverrides,
  contentClassName,
  ...attributes
}: AgentServerUIRootProps) {
  const colorTheme = useColorTheme();
  const appearance = theme ?? COLOR_THEMES[colorTheme].appearance;
  return (
    <div
      data-agent-server-ui=""
      data-color-theme={colorTheme}
      data-color-scheme={appearance}
      {...attributes}
      className={className}
      style={{ ...styleOverrides, ...style }}
    >
      <div className={cn(appearance, contentClassName, "text-foreground")} data-theme={appearance}>
        <AgentServerUIAppearanceContext value={appearance}>
          {children}
        </AgentServerUIAppearanceContext>
      </div>
    </div>
  );
}
