// @vitest-environment jsdom
import { expect, test } from "vitest";
import { secureDrawing } from "./secure-drawing.ts";

test("a drawing leads and loads nowhere by itself", () => {
  // In the third value `\72` is a CSS escape for "r". In the fourth, cutting out the inner `url(`
  // would join the rest into a new one; the space put in its place leaves `url (`, which is no
  // function.
  const loading = [
    "url(//x.example/a)",
    'URL( "http://x.example/a")',
    "u\\72l(//x.example/a)",
    "urlurl((//x.example/a)",
    "image-set('//x.example/a' 1x)",
  ];
  const { svg, waitingPictures } = secureDrawing(
    `<svg viewBox="0 0 1000 10"><style>@import "//x.example/a"; ${loading.map((value) => `a{fill:${value}}`).join("")}</style>
      ${loading.map((value) => `<path style='fill:${value.replaceAll("'", '"')}'/>`).join("")}
      <path marker-end="url(#arrow)"/>
      <image href="https://x.example/a"/>
      <a xlink:href="/settings" target="_self"><text>in</text></a>
      <a xlink:href="https://y.example/" target="_self"><text>out</text></a>
    </svg>`,
    () => true,
  );
  // `settings` must be gone because a link keeps its address only if that begins with http or
  // https.
  expect(svg).not.toMatch(/url\((?!#)|@import|image-set\(|\\|<image [^>]*href|settings|_self/i);
  expect(svg).toContain('marker-end="url(#arrow)"');
  expect(svg).toMatch(/<a [^>]*href="https:\/\/y.example\/"[^>]*noopener/);
  // Although the callback holds back every address, the link to y.example is not listed: links
  // load nothing until they are followed.
  expect(waitingPictures).toEqual(["https://x.example/a"]);
});
