/*
 * Renders text in one of a fixed set of looks, each tying an HTML element to its classes.
 * Typography looks up the variant and adds the caller's className after the variant's own. The
 * named shortcuts, exported or attached to Typography, all go through it with a fixed variant.
 */
import type { ReactNode } from "react";
import { cn } from "#/utils/cn.ts";

/**
 * The const assertion keeps each Element a literal tag name, which JSX needs to accept it as an
 * element. A new entry extends Variant by itself.
 */
const typographyVariants = {
  /** Heads a page as its first-level heading, in the size of the second. */
  pageTitle: {
    Element: "h1",
    className: "text-xl font-medium leading-6 tracking-heading text-contrast",
  },
  h1: { Element: "h1", className: "text-title text-contrast font-medium leading-tight" },
  h2: {
    Element: "h2",
    className: "text-xl font-medium leading-6 tracking-heading text-contrast",
  },
  h3: { Element: "h3", className: "text-sm font-medium text-text-tertiary" },
  span: { Element: "span", className: "text-sm font-normal text-contrast leading-5.5" },
  p: { Element: "p", className: "text-sm font-normal text-contrast leading-5.5" },
  codeBlock: {
    Element: "pre",
    className: "font-mono text-sm leading-relaxed text-text-tertiary whitespace-pre-wrap",
  },
} as const;

type Variant = keyof typeof typographyVariants;
type TextProps = { className?: string; testId?: string; children: ReactNode };

export function Typography({
  variant = "h1",
  className,
  testId,
  children,
}: TextProps & { variant?: Variant }) {
  // Renamed because the caller's className is in scope too.
  const { Element, className: variantClassName } = typographyVariants[variant];
  return (
    <Element data-testid={testId} className={cn(variantClassName, className)}>
      {children}
    </Element>
  );
}

export function H1(props: TextProps) {
  // The variant comes after the spread, so one that slips in with the props can't replace it.
  return <Typography {...props} variant="h1" />;
}

export function Text(props: TextProps) {
  return <Typography {...props} variant="span" />;
}

Typography.H1 = H1;
Typography.PageTitle = (props: TextProps) => <Typography {...props} variant="pageTitle" />;
Typography.H2 = (props: TextProps) => <Typography {...props} variant="h2" />;
Typography.H3 = (props: TextProps) => <Typography {...props} variant="h3" />;
Typography.Text = Text;
Typography.Paragraph = (props: TextProps) => <Typography {...props} variant="p" />;
Typography.CodeBlock = (props: TextProps) => <Typography {...props} variant="codeBlock" />;
