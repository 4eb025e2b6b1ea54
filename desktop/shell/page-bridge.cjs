// Offers the desktop's objects to a page before the page's first script. Electron runs this file as
// its preload script, which can load no other file of ours; the Chromium shell puts its text in
// front of every document.

const DRAV_OPERATIONS = [
  "openTunnel",
  "closeTunnel",
  "getTunnel",
  "getAuthState",
  "signInWithOAuth",
  "savePat",
  "setActiveConnection",
  "signOut",
  "listSessions",
  "getSession",
  "listAgentConfigs",
  "listConfigSessions",
  "listSandboxSizes",
  "createVelquinAgent",
  "createSession",
  "pauseSession",
  "resumeSession",
  "destroySession",
  "deleteAgentConfig",
];

function createSplashObjects({ request, onPush }) {
  const subscribe = (channel) => (run) => {
    if (typeof run === "function") onPush(channel, run);
  };
  return {
    desktopBoot: {
      onLogBatch: subscribe("boot:logs"),
      onFatal: subscribe("boot:fatal"),
      setDetailsExpanded: (isExpanded) => request("boot:expand", Boolean(isExpanded)),
      copyLogs: () => request("boot:copy"),
      quit: () => request("boot:quit"),
    },
  };
}

function createMainObjects({ request, onPush, platform, isFullScreenAtStart }) {
  let isFullScreen = isFullScreenAtStart;
  const subscribers = new Set();
  onPush("shell:full-screen", (now) => {
    isFullScreen = now;
    for (const tell of subscribers) tell(now);
  });
  return {
    desktopShell: {
      platform,
      isFullScreen: () => isFullScreen,
      onFullScreenChange(run) {
        const tell = (now) => run(now);
        subscribers.add(tell);
        return () => subscribers.delete(tell);
      },
    },
    dravBridge: Object.fromEntries(
      DRAV_OPERATIONS.map((name) => [name, (...args) => request(`drav:${name}`, ...args)]),
    ),
  };
}

/** Only the top page on the given origin gets the objects: not a frame, not what a link led to. */
function offerPageObjects({ page, origin }, port, offer) {
  if (window !== window.top || location.origin !== origin) return;
  const objects = page === "splash" ? createSplashObjects(port) : createMainObjects(port);
  for (const [name, object] of Object.entries(objects)) offer(name, object);
}

if (typeof require === "function") {
  const { contextBridge, ipcRenderer } = require("electron");
  const readArgument = (name) =>
    process.argv.find((argument) => argument.startsWith(name))?.slice(name.length);
  offerPageObjects(
    { page: readArgument("--bridge-page="), origin: readArgument("--bridge-origin=") },
    {
      platform: process.platform,
      isFullScreenAtStart: ipcRenderer.sendSync("shell:is-full-screen"),
      request: (channel, ...args) => ipcRenderer.invoke(channel, ...args),
      onPush: (channel, run) => ipcRenderer.on(channel, (_event, ...args) => run(...args)),
    },
    (name, object) => contextBridge.exposeInMainWorld(name, object),
  );
}
