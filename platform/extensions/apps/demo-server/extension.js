/**
 * Registers the page "guests", which mounts the app's backend view and returns what mount returns,
 * or shows a line of text where the host offers no such view.
 */
export function activate({ registerPage, appBackendView }) {
  return registerPage("guests", ({ container }) => {
    if (appBackendView) return appBackendView.mount({ container });
    container.textContent = "This agent server shows no views of apps.";
  });
}
