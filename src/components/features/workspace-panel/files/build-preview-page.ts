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
      if (value === null) continue;
      if (value.startsWith("#")) {
        // Inside of a frame without an address this leads to the page around it.
        if (element.matches("a, area")) element.setAttribute(name, `about:srcdoc${value}`);
      } else if (address && URL.canParse(value, address)) {
        element.setAttribute(name, new URL(value, address).href);
      }
    }
  }
  const sources = address ? `data: ${new URL(address).origin}` : "data:";
  const policy = page.createElement("meta");
  policy.httpEquiv = "Content-Security-Policy";
  policy.content = `default-src ${sources}; style-src ${sources} 'unsafe-inline'; frame-src 'none'`;
  page.head.prepend(policy);
  return `<!doctype html>${page.documentElement.outerHTML}`;
}
