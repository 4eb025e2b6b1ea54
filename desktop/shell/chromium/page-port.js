// Runs in front of every document, behind the text of page-bridge.cjs and inside one function, which
// gives it `options`. The page's own scripts never see the binding itself.

const callBrowser = globalThis[options.binding];
delete globalThis[options.binding];

const waiting = new Map();
const listeners = new Map();
let lastId = 0;

const tell = (channel, ...args) => callBrowser(JSON.stringify({ channel, args }));

const request = (channel, ...args) =>
  new Promise((resolve, reject) => {
    waiting.set(++lastId, { resolve, reject });
    callBrowser(JSON.stringify({ id: lastId, channel, args }));
  });

const onPush = (channel, run) => listeners.set(channel, [...(listeners.get(channel) ?? []), run]);

Object.defineProperty(globalThis, options.binding, {
  value: Object.freeze({
    settle(id, failure, answer) {
      const { resolve, reject } = waiting.get(id);
      waiting.delete(id);
      if (failure === null) resolve(answer);
      else reject(new Error(failure));
    },
    push(channel, ...args) {
      for (const run of listeners.get(channel) ?? []) run(...args);
    },
  }),
});

const fullScreen = matchMedia("(display-mode: fullscreen)");

if (options.bridge) {
  const port = {
    platform: options.platform,
    isFullScreenAtStart: fullScreen.matches,
    request,
    onPush,
  };
  offerPageObjects(options.bridge, port, (name, object) =>
    Object.defineProperty(globalThis, name, { value: Object.freeze(object), enumerable: true }),
  );
}

// The page that a window starts with is not the one it was opened for.
if (window === top && location.protocol !== "data:") {
  addEventListener("load", () => {
    tell("window:loaded");
    requestAnimationFrame(() => tell("window:painted"));
    // A window that nothing shows of is never painted.
    setTimeout(() => tell("window:painted"), 1000);
  });
  addEventListener("resize", () => tell("window:resized"));
  fullScreen.addEventListener("change", () => tell("window:full-screen", fullScreen.matches));
}

// New windows. Those that surely stay on this machine open at once, since a page may go on with
// them; the shell decides about all others, and checks what each new window shows.
const nativeOpen = globalThis.open.bind(globalThis);
const FRAMES = ["_self", "_top", "_parent"];

globalThis.open = function open(address = "", target = "_blank", features = "") {
  const url = new URL(address || "about:blank", document.baseURI);
  if (FRAMES.includes(target)) return nativeOpen(address, target, features);
  // A window of its own in place of a tab in a browser; sizes given by the page come later and win.
  const openHere = () => nativeOpen(url, target, `popup,width=800,height=700,${features}`);
  if (url.href === "about:blank" || url.hostname === location.hostname) return openHere();
  void request("window:open", url.href).then((isInside) => isInside && openHere());
  return null;
};

const followLink = (event) => {
  const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement);
  if (!link?.href || event.defaultPrevented || link.hasAttribute("download")) return;
  const isPlain = event.button === 0 && !event.ctrlKey && !event.metaKey && !event.shiftKey;
  const staysInFrame = isPlain && (!link.target || FRAMES.includes(link.target));
  // A plain link to a web page is a navigation, which the shell holds by itself.
  if (event.button > 1 || (staysInFrame && link.protocol.startsWith("http"))) return;
  event.preventDefault();
  // A moment later, since a key held at the click would make a tab in a browser of the window.
  setTimeout(() => globalThis.open(link.href, isPlain ? link.target : "_blank", "noopener"));
};
addEventListener("click", followLink);
addEventListener("auxclick", followLink);

// What nothing in the page takes, the browser would show in a window of its own.
const takesDrop = (element, types) =>
  types.includes("Files")
    ? element.matches("input[type=file]")
    : types.includes("text/plain") &&
      (element.isContentEditable || element.matches("textarea, input:not([type=file])"));

const refuseDrop = (event) => {
  const { types } = event.dataTransfer;
  if (event.defaultPrevented || takesDrop(event.composedPath()[0], types)) return;
  event.preventDefault();
  event.dataTransfer.dropEffect = "none";
};
addEventListener("dragover", refuseDrop);
addEventListener("drop", refuseDrop);
