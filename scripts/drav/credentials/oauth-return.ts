/** Where the provider sends the browser after a sign-in on the web page. */
export const OAUTH_CALLBACK_PATH = "/drav/oauth/callback";

type OAuthReturn = { code: string | null; state: string | null; error: string | null };

/** Reads what the provider has added to the return address, which may also be just its query. */
export function readCallback(address: string): OAuthReturn {
  const text = address.trim();
  const query = URL.canParse(text)
    ? new URL(text).search
    : text.slice(text.indexOf("?") + 1).replace(/^#/, "");
  const parameters = new URLSearchParams(query);
  const error = parameters.get("error");
  return {
    code: parameters.get("code"),
    state: parameters.get("state"),
    error: error ? parameters.get("error_description") || error : null,
  };
}

type Outcome = { ok: true; teamName?: string | null } | { ok: false; message?: string | null };

/** The page that the browser shows after its visit to the provider. */
export function renderReturnPage(outcome: Outcome): string {
  const title = escapeHtml(titleOf(outcome));
  const text = escapeHtml(
    outcome.ok
      ? "You can close this tab and go back to Velquin."
      : `${outcome.message || "Something went wrong."} Go back to Velquin and try again.`,
  );
  // The code is spent and leaves the history. After a failure it may still be needed.
  const script = outcome.ok
    ? `<script>history.replaceState(null, "", location.pathname); setTimeout(() => close(), 1500);</script>`
    : "";
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<link rel="icon" href="data:,">
<title>${title}</title>
<style>
body { display: grid; place-content: center; min-height: 100vh; margin: 0; padding: 1rem; box-sizing: border-box; background: #0d0f11; color: #e6e8ea; font: 16px/1.5 system-ui, sans-serif; text-align: center }
h1 { font-size: 1.25rem }
</style>
</head>
<body><main><h1>${title}</h1><p>${text}</p></main>${script}</body>
</html>
`;
}

function titleOf(outcome: Outcome): string {
  if (!outcome.ok) return "Sign-in could not be completed";
  return `Signed in to DigitalOcean${outcome.teamName ? ` (${outcome.teamName})` : ""}`;
}

/** The ampersand comes first, since the others bring new ones. */
const ENTITIES = [
  ["&", "&amp;"],
  ["<", "&lt;"],
  [">", "&gt;"],
  ['"', "&quot;"],
  ["'", "&#39;"],
] as const;

function escapeHtml(text: string): string {
  return ENTITIES.reduce((html, [sign, entity]) => html.replaceAll(sign, entity), text);
}
