/** What makes a style load something: all but references to parts of the drawing itself. */
const LOADING_STYLE = /\\|@import|image-set\(|src\(|url\((?!\s*["']?#)/gi;

const MAX_HEIGHT_REM = 24;
/** In a narrow column drawings get no smaller than this, and scroll: their letters have 13 px. */
const SMALLEST_SCALE = 0.85;

/** The height follows from the width. */
function fitDrawing(svg: SVGSVGElement): void {
  const [, , width, height] = (svg.getAttribute("viewBox") ?? "").split(/[\s,]+/).map(Number);
  if (!width || !height) return;
  const widest = `min(${width}px, ${(MAX_HEIGHT_REM * width) / height}rem)`;
  svg.style.maxWidth = widest;
  svg.style.minWidth = `calc(${SMALLEST_SCALE} * ${widest})`;
}

const ADDRESS_ATTRIBUTE = /^(xlink:)?href$|^src/i;

const getAddress = (element: Element): string =>
  element.getAttribute("href") ?? element.getAttribute("xlink:href") ?? "";

/** Like all other links: it opens a window of its own, and only what the web has. */
function secureLink(link: Element): void {
  const address = getAddress(link);
  for (const name of ["href", "xlink:href", "target", "ping"]) link.removeAttribute(name);
  if (!/^https?:/i.test(address)) return;
  link.setAttribute("href", address);
  link.setAttribute("target", "_blank");
  link.setAttribute("rel", "noopener noreferrer");
}

/**
 * Who writes a diagram can put links and pictures into it, and addresses into its styles. Pictures
 * that wait for the user are left out, and named.
 */
export function secureDrawing(
  drawing: string,
  isWaiting: (address: string) => boolean,
): { svg: string; waitingPictures: string[] } {
  // Inside a template nothing runs and nothing is loaded.
  const template = document.createElement("template");
  template.innerHTML = drawing;
  const { content } = template;
  const waitingPictures = new Set<string>();
  for (const element of content.querySelectorAll("script, animate, set")) element.remove();
  for (const element of content.querySelectorAll("*")) {
    if (element.localName === "style") {
      element.textContent = element.textContent.replace(LOADING_STYLE, " ");
    }
    if (element.localName === "a") secureLink(element);
    for (const name of element.getAttributeNames()) {
      const value = element.getAttribute(name) ?? "";
      if (!ADDRESS_ATTRIBUTE.test(name)) {
        const harmless = value.replace(LOADING_STYLE, " ");
        if (harmless !== value) element.setAttribute(name, harmless);
      } else if (element.localName !== "a" && !value.startsWith("#") && isWaiting(value)) {
        waitingPictures.add(value);
        element.removeAttribute(name);
      }
    }
  }
  const svg = content.querySelector("svg");
  if (svg) fitDrawing(svg);
  return { svg: template.innerHTML, waitingPictures: [...waitingPictures] };
}
