const MAX_ROWS = 2000;
const FOLLOW_PIXELS = 8;
const COPIED_MS = 1200;

// Absent when the page is opened outside of the desktop application: it then only shows its layout.
const boot = window.desktopBoot;
const find = (id) => document.getElementById(id);
const [status, log, details, copy, quit] = ["status", "log", "details", "copy", "quit"].map(find);

let isFollowing = true;
let isExpanded = false;

function showNewest() {
  if (isFollowing) log.scrollTop = log.scrollHeight;
}

/** Process output is foreign text and goes in as text only. */
function createRow({ name, line, level }) {
  const row = document.createElement("div");
  const tag = document.createElement("span");
  tag.textContent = `[${name}]`;
  row.append(tag, ` ${line}`);
  if (level === "error") row.className = "error";
  return row;
}

function setExpanded(expanded) {
  isExpanded = expanded;
  details.textContent = expanded ? "Hide details" : "Show details";
  details.setAttribute("aria-expanded", String(expanded));
  boot?.setDetailsExpanded(expanded);
  if (expanded) showNewest();
}

/** Called by the desktop process. */
window.__setLoadingStatus = (text) => {
  status.textContent = text;
};

log.addEventListener("scroll", () => {
  isFollowing = log.scrollHeight - log.scrollTop - log.clientHeight <= FOLLOW_PIXELS;
});
// The window grows beneath the log, which then has room for more rows.
new ResizeObserver(showNewest).observe(log);

boot?.onLogBatch((entries) => {
  log.append(...entries.map(createRow));
  while (log.childElementCount > MAX_ROWS) log.firstElementChild.remove();
  showNewest();
});

boot?.onFatal((summary) => {
  document.body.className = "failed";
  status.textContent = summary;
  if (!isExpanded) setExpanded(true);
});

if (boot) {
  details.addEventListener("click", () => setExpanded(!isExpanded));
  const showCopied = () => {
    copy.textContent = "Copied";
    setTimeout(() => (copy.textContent = "Copy"), COPIED_MS);
  };
  copy.addEventListener("click", () => void boot.copyLogs().then(showCopied));
  quit.addEventListener("click", () => {
    // The services take some seconds to stop.
    quit.disabled = true;
    quit.textContent = "Quitting…";
    boot.quit();
  });
}
