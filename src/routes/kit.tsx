/*
 * Shows the interface's parts on one page, grouped by family. The list of families is built once,
 * when the module loads, and drives both the links in the header and the sections below, which
 * meet in the same id. The two switches change the theme and language of the app itself, so the
 * parts can be seen in each of them.
 */
import type { ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { useColorTheme } from "#/hooks/page/use-color-theme.ts";
import { AvailableLanguages } from "#/i18n/index.ts";
import { selectColorTheme } from "#/themes/color-theme/color-theme-runtime.ts";
import { COLOR_THEME_OPTIONS } from "#/themes/color-theme/color-themes.ts";
import { cn } from "#/utils/cn.ts";

/** A file in `kit/` shows one family of parts: its `title`, and a component as default export. */
type Family = { title: string; default: ComponentType };

/**
 * A new file in kit/ appears here without being registered: "./kit/buttons.tsx" would get the id
 * "buttons". Vite resolves the pattern at build time, so it has to stay a literal. Eager loading
 * makes the titles available at once, without awaiting each module.
 */
const families = Object.entries(import.meta.glob<Family>("./kit/*.tsx", { eager: true })).map(
  ([path, family]) => ({
    id: path.replace("./kit/", "").replace(".tsx", ""),
    title: family.title,
    Content: family.default,
  }),
);

/**
 * Keeps no state of its own: the pressed button follows the theme that the hook reports, not the
 * click.
 */
function ThemeSwitch() {
  const colorTheme = useColorTheme();
  return (
    <div className="flex flex-wrap gap-1" role="group" aria-label="Colour theme">
      {COLOR_THEME_OPTIONS.map(({ key, label }) => (
        <button
          key={key}
          type="button"
          aria-pressed={key === colorTheme}
          onClick={() => selectColorTheme(key)}
          className={cn(
            "transition-control-shell text-text-secondary hover:bg-interactive-hover-low rounded-md px-2.5 py-1 text-xs",
            key === colorTheme && "bg-surface-raised text-contrast font-medium",
          )}
        >
          {label}
        </button>
      ))}
    </div>
  );
}

/**
 * The selected option follows i18n.language, so it changes once the language has, not at the
 * moment of choosing.
 */
function LanguageSwitch() {
  const { i18n } = useTranslation();
  return (
    <select
      aria-label="Language"
      value={i18n.language}
      onChange={(event) => void i18n.changeLanguage(event.target.value)}
      className="text-text-secondary text-xs"
    >
      {AvailableLanguages.map(({ label, value }) => (
        <option key={value} value={value}>
          {label}
        </option>
      ))}
    </select>
  );
}

/**
 * The header sticks to the top and would cover the heading that a link jumps to; the scroll margin
 * of each section makes room for it. A header that grows much taller needs a larger margin.
 */
export default function Kit() {
  return (
    <div>
      <header className="border-divider bg-tavrel-background sticky top-0 z-50 flex flex-wrap items-center gap-x-6 gap-y-2 border-b px-6 py-3">
        <h1 className="text-contrast text-sm font-semibold">Kit</h1>
        <nav className="text-muted flex flex-wrap gap-x-4 gap-y-1 text-xs">
          {families.map(({ id, title }) => (
            <a key={id} href={`#${id}`} className="hover:text-contrast">
              {title}
            </a>
          ))}
        </nav>
        <div className="ms-auto flex flex-wrap items-center gap-x-4">
          <ThemeSwitch />
          <LanguageSwitch />
        </div>
      </header>
      <main className="mx-auto flex max-w-6xl flex-col gap-16 px-6 py-10">
        {families.map(({ id, title, Content }) => (
          <section key={id} id={id} className="flex scroll-mt-20 flex-col gap-8">
            <h2 className="tracking-heading text-contrast text-2xl font-semibold">{title}</h2>
            <Content />
          </section>
        ))}
      </main>
    </div>
  );
}
