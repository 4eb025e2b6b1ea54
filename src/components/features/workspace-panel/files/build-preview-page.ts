/**
 * A policy doesn't cover where a link leads. Other hosts get a window of their own. Ours would run the
 * pages of the workspace where the keys are.
 */
function secureLink(link: Element, address: string | null): void {
  const target = link.getAttribute("href") ?? "";
  link.removeAttribute("xlink:href");
  link.removeAttribute("href");
  if (target.startsWith("#")) {
    // Inside of a frame without an address this leads to the page around it.
    link.setAttribute("href", `about:srcdoc${target}`);
    link.removeAttribute("target");
  } else if (/^https?:/i.test(target) && URL.canParse(target)) {
    const ownOrigins = [location.origin, address && new URL(address).origin];
    if (ownOrigins.includes(new URL(target).origin)) return;
    link.setAttribute("href", target);
    link.setAttribute("target", "_blank");
    link.setAttribute("rel", "noopener noreferrer");
  }
}

const ADDRESS_ATTRIBUTES = ["href", "src", "poster"];

/**
 * A page of the workspace as it may be shown beside the conversation: what it needs comes from the
 * server that has the workspace, and nothing from other hosts. Whoever shows it must keep its scripts
 * from running.
 */
export function buildPreviewPage(html: string, address: string | null): string {
  const page = new DOMParser().parseFromString(html, "text/html");
  // A policy doesn't keep the browser from connecting ahead.
  for (const element of page.querySelectorAll("base, script, link[rel*='pre' i]")) element.remove();
  for (const element of page.querySelectorAll("[href], [src], [poster], [srcset]")) {
    // The browser then takes the one picture that "src" names.
    element.removeAttribute("srcset");
    for (const name of ADDRESS_ATTRIBUTES) {
      const value = element.getAttribute(name);
      if (value === null || value.startsWith("#")) continue;
      if (address && URL.canParse(value, address)) {
        element.setAttribute(name, new URL(value, address).href);
      }
    }
  }
  for (const link of page.querySelectorAll("a, area")) secureLink(link, address);
  const sources = address ? `data: ${new URL(address).origin}` : "data:";
  const policy = page.createElement("meta");
  policy.httpEquiv = "Content-Security-Policy";
  policy.content = `default-src ${sources}; style-src ${sources} 'unsafe-inline'; frame-src 'none'`;
  page.head.prepend(policy);
  return `<!doctype html>${page.documentElement.outerHTML}`;
}
