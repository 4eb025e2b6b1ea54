/**
 * Registers a page "hello" that greets, shows the nested path or else the host's API version and
 * backend id, and says whether an app backend view is available. activate gives the host a
 * callback that draws the page when called and returns its clean-up. Text goes in through element
 * as textContent, so a path with angle brackets is shown and not read as markup.
 */
function element(name, text) {
  const node = document.createElement(name);
  node.textContent = text;
  return node;
}

/**
 * Returns what registerPage returns, so the host receives the handle of the registration.
 */
export function activate(context) {
  return context.registerPage("hello", ({ container, path }) => {
    const backendView = element(
      "p",
      context.appBackendView ? "App backend view available" : "App backend view unavailable",
    );
    backendView.id = "demo-extension-app-backend-status";

    const section = document.createElement("section");
    section.style.padding = "24px";
    section.append(
      element("h1", "Hello from a Tavrel Extension"),
      element(
        "p",
        path
          ? `Nested extension path: ${path}`
          : `Host API ${context.apiVersion} on backend ${context.backend.id}`,
      ),
      backendView,
    );
    container.append(section);
    // All nodes sit in one section, so removing it clears the page and leaves other content of the
    // container alone.
    return () => section.remove();
  });
}
