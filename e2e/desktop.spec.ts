/*
 * Starts the real desktop application and follows its windows from the splash to the web UI,
 * through failures and to the end. The startDesktop fixture hands each test the means to find a
 * page by the beginning of its address: "file:" stands for the splash, the address of the
 * surroundings for the web UI. Several tests finish by looking for processes that belong to their
 * home folder, of which none may be left. Windows and processes change in their own time, so these
 * checks are mostly polled.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import { join } from "node:path";
import { expect, type Page } from "@playwright/test";
import { findProcesses } from "../scripts/stack/surroundings-for-test.ts";
import { readOpenedOutside, test } from "./desktop/desktop.ts";

/** Drops a file where nothing in the page takes it. */
async function dropFile(page: Page, file: string) {
  // The events are sent through the browser's debugging protocol, so the browser treats them as a
  // drag from outside, which a script in the page could not bring about.
  const session = await page.context().newCDPSession(page);
  const data = { items: [], files: [file], dragOperationsMask: 1 };
  for (const type of ["dragEnter", "dragOver", "drop"] as const) {
    await session.send("Input.dispatchDragEvent", { type, x: 400, y: 400, data });
  }
}

test("the splash tells how the start goes, the web UI follows, and nothing outlives its window", async ({
  startDesktop,
  surroundings: { address, home },
}) => {
  // The delay holds up the start, so that there is time to use the splash before the web UI
  // replaces it.
  const desktop = await startDesktop({ STAND_IN_UV_DELAY_MS: "5000" });
  const splash = await desktop.findPage("file:");
  await splash.getByRole("button", { name: "Show details" }).click();
  await expect(splash.getByRole("log")).toContainText("[agent-server] Preparing packages...");
  await expect.poll(() => splash.evaluate(() => innerHeight)).toBe(560);
  // It says so for a moment only.
  const copied = splash.getByRole("button", { name: "Copied" }).waitFor();
  await splash.getByRole("button", { name: "Copy" }).click();
  await copied;
  await splash.getByRole("button", { name: "Hide details" }).click();
  await expect.poll(() => splash.evaluate(() => innerHeight)).toBe(360);

  const page = await desktop.findPage(address);
  await expect.poll(() => splash.isClosed()).toBe(true);
  await page.route("**/first-script", (route) =>
    route.fulfill({
      contentType: "text/html",
      body: "<script>document.title = `${typeof desktopShell} ${typeof dravBridge}`</script>",
    }),
  );
  await page.goto(`${address}/first-script`);
  // The title is set by the first script of a page made up for this purpose. Two times "object"
  // means that both globals were there before any script of the page ran.
  expect(await page.title()).toBe("object object");

  await test.step("addresses outside of this machine go to the system's browser", async () => {
    await page.evaluate(() => {
      document.body.innerHTML = `
        <a href="https://outside.example/new-window" target="_blank">new window</a>
        <a href="https://outside.example/same-window">same window</a>
        <a href="mailto:somebody@outside.example">mail</a>`;
    });
    await page.getByText("new window").click();
    await page.getByText("same window").click();
    await page.getByText("mail").click();
    const popup = page.waitForEvent("popup");
    await page.evaluate(() => {
      // The window opens empty and gets its outside address only 300 ms later, so a check made at
      // opening would miss it.
      const blank = window.open("about:blank");
      setTimeout(() => blank?.location.assign("https://outside.example/sign-in"), 300);
    });
    await expect.poll(async () => (await popup).isClosed()).toBe(true);
    const paths = ["new-window", "same-window", "sign-in"];
    // Sorted, because the order in which the addresses are noted is not fixed.
    await expect
      .poll(async () => (await readOpenedOutside(home)).toSorted())
      .toEqual([
        ...paths.map((path) => `https://outside.example/${path}`),
        "mailto:somebody@outside.example",
      ]);
    // The link for the same window must not have led the page away, and no other window may be
    // left.
    expect(desktop.pages()).toEqual([`${address}/first-script`]);
  });

  await test.step("a dropped file opens no window", async () => {
    // The list of opened addresses written in the step before serves as the file, so it surely
    // exists.
    const file = join(home, "opened-outside");
    const opened: string[] = [];
    page.context().on("page", (popup) => opened.push(popup.url()));
    await dropFile(page, file);
    // This one the page leaves to the browser, whose window for it is closed again.
    await page.evaluate(() => {
      // Caught on the way down at the window, the events no longer reach the handlers of the page.
      for (const type of ["dragover", "drop"]) {
        addEventListener(type, (event) => event.stopPropagation(), true);
      }
    });
    await dropFile(page, file);
    // Exactly one entry for two drops: the first one opened nothing.
    await expect.poll(() => opened).toEqual([`file://${file}`]);
    await expect.poll(() => desktop.pages()).toEqual([`${address}/first-script`]);
  });

  await page.close();
  expect(await desktop.ended).toBe(0);
  await expect.poll(() => [...findProcesses(home).values()]).toEqual([]);
});

test("a busy port is named on the splash, which quits when asked to", async ({
  startDesktop,
  surroundings: { address, home },
}) => {
  const { port } = new URL(address);
  // Takes the port before the application starts, and waits until it is really held.
  const holder = createServer().listen(Number(port), "127.0.0.1");
  await once(holder, "listening");
  try {
    const desktop = await startDesktop();
    const splash = await desktop.findPage("file:");
    await expect(splash.getByRole("status")).toContainText(port);
    // The same height as with the details shown by hand in the first test: after a failure they
    // open by themselves.
    await expect.poll(() => splash.evaluate(() => innerHeight)).toBe(560);
    await splash.getByRole("button", { name: "Quit" }).click();
    expect(await desktop.ended).toBe(0);
    await expect.poll(() => [...findProcesses(home).values()]).toEqual([]);
  } finally {
    holder.close();
  }
});

test("an agent server that never answers ends the start with what the user can do", async ({
  startDesktop,
}) => {
  // The server stays silent, and the short limit of 500 ms spares the test the usual wait.
  const desktop = await startDesktop({
    VQ_STAND_IN_START: "silent",
    VQ_TAVREL_AGENT_SERVER_READY_MS: "500",
  });
  const splash = await desktop.findPage("file:");
  await expect(splash.getByRole("status")).toContainText("Check your internet connection");
});

test("an application that was killed leaves nothing behind", async ({
  startDesktop,
  surroundings: { address, home },
}) => {
  const desktop = await startDesktop();
  await desktop.findPage(address);
  for (const [id, command] of findProcesses(home)) {
    // SIGKILL can't be caught, so the application has no chance to clean up after itself; the rest
    // must notice and end on its own.
    if (command.includes("desktop/main.ts")) process.kill(id, "SIGKILL");
  }
  // Null is what Node gives as exit code for a process ended by a signal.
  expect(await desktop.ended).toBeNull();
  await expect.poll(() => [...findProcesses(home).values()]).toEqual([]);
});

test("a stack that fails later brings the splash back with the reason", async ({
  startDesktop,
  surroundings: { address, home },
  pageErrors,
}) => {
  const desktop = await startDesktop();
  const page = await desktop.findPage(address);
  // From here on the page loses its server on purpose, and its errors no longer count.
  pageErrors.stop();
  const ended: number[] = [];
  // Ends each ingress process once and returns how many it has ended so far. The ids are
  // remembered because a killed process may still be listed at the next poll.
  const endNextIngress = () => {
    for (const [id, command] of findProcesses(home)) {
      if (ended.includes(id) || !command.includes("scripts/ingress.ts")) continue;
      process.kill(id, "SIGKILL");
      ended.push(id);
    }
    return ended.length;
  };
  // The first ingress and three that were started in its place.
  await expect.poll(endNextIngress).toBe(4);
  const splash = await desktop.findPage("file:");
  await expect(splash.getByRole("status")).toContainText("The ingress exited 4 times");
  // This line dates from before the failure, so the splash that comes back still has the earlier
  // log.
  await expect(splash.getByRole("log")).toContainText("[desktop] Ready.");
  await expect.poll(() => page.isClosed()).toBe(true);
});
