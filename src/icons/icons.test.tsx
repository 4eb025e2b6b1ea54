/*
 * Renders what the icon modules beside this test export, and checks that props reach the root svg
 * while the drawing inside stays as it was. The glob doesn't reach into subfolders, so the shared
 * bases aren't tested on their own.
 */
import type { ComponentType } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";

const icons = Object.entries(
  import.meta.glob<Record<string, ComponentType<Record<string, unknown>>>>(
    ["./*.tsx", "!./*.test.tsx"],
    {
      eager: true,
    },
  ),
).flatMap(([, module]) => Object.entries(module));

test.each(icons)("%s takes any attribute and keeps its drawing", (_, Icon) => {
  // The lookbehind splits right after the opening svg tag, so root is that tag and drawing is the
  // rest, closing tag included.
  const [root = "", drawing] = renderToStaticMarkup(<Icon />).split(/(?<=^<svg[^>]*>)/);
  const changed = renderToStaticMarkup(
    <Icon viewBox="1 2 3 4" width={7} aria-hidden>
      other
    </Icon>,
  );
  expect(root).toMatch(/^<svg /);
  expect(changed).toMatch(
    /^<svg [^>]*viewBox="1 2 3 4"[^>]*width="7"[^>]*aria-hidden="true"[^>]*>/,
  );
  // The child "other" must not replace the icon's own shapes, though children come in with the
  // props that are spread.
  expect(changed.endsWith(`>${drawing}`)).toBe(true);
});
