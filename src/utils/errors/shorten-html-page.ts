/** Proxies answer with whole pages. Of one inside a message, only what its title says remains. */
export const shortenHtmlPage = (message: string): string =>
  message.replace(/<(!doctype|html)\b.*$/is, (markup) => {
    const { title, body } = new DOMParser().parseFromString(markup, "text/html");
    return (title || body.textContent).trim();
  });
