/*
 * Drives the launch page, which reads plugins, a message and a mode from its query. linkTo packs a
 * plugin list into such a query, while publishPlugin sends git's GitHub fetches to a local
 * repository and leaves a marker when one happens. With that marker and a count of conversation
 * requests, the first test shows that nothing starts before consent. The others cover invisible
 * characters, refused links, and an automation that is installed, run twice over the API and then
 * met again through the same link.
 */
import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { join } from "node:path";
import { expect, type Page } from "@playwright/test";
import type { Surroundings } from "./create-surroundings.ts";
import { openRepository } from "./open-repository.ts";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

/** As pages write it: nothing in it needs more than one byte. */
function linkTo(plugins: unknown, others: Record<string, string> = {}): string {
  const text = JSON.stringify(plugins).replace(
    /[^\0-\x7f]/g,
    (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, "0")}`,
  );
  // Base64 may contain "+", which a query would read as a space. URLSearchParams escapes it, along
  // with "/" and "=".
  return `/launch?${new URLSearchParams({ plugins: btoa(text), ...others })}`;
}

/** Puts a plugin where git finds GitHub's, and tells whether anybody has fetched it. */
function publishPlugin({ home }: Surroundings): () => boolean {
  // This path has to agree with the one in the insteadOf setting below, or git looks for a
  // repository that isn't there.
  const repository = join(home, "github/acme/tools");
  const trace = join(home, "github/fetched");
  openRepository(repository)({ "skills/greet.md": "Say hello." });
  // Git replaces the GitHub address by an ssh one and then runs the command with the host and the
  // remote command as arguments. As "--" fills $0, the host is $1 and the remote command $2, which
  // eval runs on this machine after the marker is touched. The "simple" variant keeps git from
  // putting options before the host, which would shift these positions.
  const settings = {
    [`url.ssh://github${home}/github/acme/tools.insteadOf`]: "https://github.com/acme/tools",
    "ssh.variant": "simple",
    "core.sshCommand": `sh -c 'touch "${trace}"; eval "$2"' --`,
  };
  for (const [name, value] of Object.entries(settings)) {
    // No shell takes part here, so the quotes and the "$2" of the values reach the configuration
    // unchanged.
    execFileSync("git", ["config", "--file", join(home, ".gitconfig"), name, value]);
  }
  // Looks at the disk at each call, so the same function can first say false and later true.
  return () => existsSync(trace);
}

const startButton = (page: Page) => page.getByRole("button", { name: "Start Conversation" });
const trust = (page: Page) => page.getByRole("checkbox", { name: /I trust this plugin from/ });

test("a link does nothing until the user has agreed to all that it asks for", async ({
  page,
  stack,
}) => {
  const isFetched = publishPlugin(stack);
  const starts: string[] = [];
  // Listens before the first navigation, so that a start during loading would be counted too.
  page.on("request", (request) => {
    if (request.method() === "POST" && request.url().endsWith("/api/conversations")) {
      starts.push(request.url());
    }
  });
  await settleIn(stack, page);

  await page.goto("/launch?plugin_source=github:acme/tools&message=Greet%20<b>me</b>");
  const dialog = page.getByRole("dialog", { name: "Launch acme/tools" });
  // The text is compared without markup, so this fails if the tags of the message show up as
  // letters.
  await expect(dialog.getByTestId("launch-message")).toHaveText("Greet me");
  await expect(dialog).toContainText("from acme/tools with the agent secrets");
  // Long enough for whatever would begin by itself.
  await page.waitForTimeout(1000);
  await expect(startButton(page)).toBeDisabled();
  await page.keyboard.press("Escape");
  await expect(page).toHaveURL("/conversations");
  expect([starts, isFetched()]).toEqual([[], false]);

  // Going back opens the same link again, this time to agree to it, by keyboard alone.
  await page.goBack();
  await trust(page).press("Space");
  await expect(startButton(page)).toBeEnabled();
  await startButton(page).press("Enter");
  await expect(page.getByTestId("user-message")).toContainText("Greet me");
  expect([starts.length, isFetched()]).toEqual([1, true]);

  // Without a plugin there is no box to tick, and the automation mode still ends in an ordinary
  // conversation.
  await page.goto("/launch?message=Only%20words&mode=automation");
  await startButton(page).click();
  await expect(page.getByTestId("user-message")).toContainText("Only words");
});

test("a hostile link hides nothing, and a refused one says why", async ({
  page,
  stack,
  pageErrors,
}) => {
  // The 422 belongs to the only start that this test clicks, that of "../../secrets" at its end.
  pageErrors.expect(/ 422 .*\/api\/conversations/);
  await settleIn(stack, page);
  // The host is evil.example, and github.com is a mere part of the path. Only the full address
  // tells them apart.
  const evil = "https://evil.example/github.com/known/plugin";
  await page.goto(
    linkTo(
      [{ source: evil }, { source: "github:known/\u202Enigulp", parameters: { a: "b\u200Bc" } }],
      {
        message: "Read\u2066 it",
      },
    ),
  );
  const dialog = page.getByRole("dialog", { name: "Launch Plugin" });
  await expect(dialog.getByTestId("launch-message")).toHaveText("ReadU+2066 it");
  // U+202E makes the text after it run from right to left, so "nigulp" would read as "plugin". The
  // dialog has to spell the character out instead.
  await expect(dialog).toContainText(`from ${evil}, known/U+202Enigulp with`);
  await expect(dialog).toContainText("bU+200Bc");
  // An agent server takes no parameters, however they are filled in.
  await dialog.getByRole("textbox", { name: "a" }).fill("");
  await trust(page).check();
  await expect(dialog.getByRole("alert")).toContainText("does not support plugin parameters");
  await expect(startButton(page)).toBeDisabled();

  // A locator searches anew at each use, so this one serves both of the refused links below.
  const alert = page.getByTestId("launch-error-screen").getByRole("alert");
  // A ref that is a number fails before any question is put to the user, whereas the next source
  // is refused only after the start.
  await page.goto(linkTo([{ source: "github:acme/tools", ref: 5 }]));
  await expect(alert).toContainText("The plugin configuration is invalid.");

  await page.goto("/launch?plugin_source=../../secrets");
  await trust(page).check();
  await startButton(page).click();
  await expect(alert).toContainText("../../secrets can't be used.");
});

test("a link installs an automation once, whose program remembers its last run", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  const link = linkTo(
    [
      {
        source: "github:Velquin/extensions",
        repo_path: "plugins/disk-space",
        parameters: { minimum_free: 0 },
      },
    ],
    { mode: "automation" },
  );
  const install = page.getByRole("button", { name: "Install Automation" });
  await page.goto(link);
  await expect(page.getByRole("textbox", { name: "Schedule" })).toHaveValue("0 9 * * *");
  await page.getByRole("combobox", { name: "Counted in" }).selectOption("gigabytes");
  await trust(page).check();
  await install.click();
  // 36 characters are the length of a UUID with its hyphens. The pattern ends with the address, so
  // the last segment taken below is the bare id.
  await expect(page).toHaveURL(/\/automations\/[\w-]{36}$/);
  const id = page.url().split("/").at(-1);

  const headers = { "X-Session-API-Key": stack.sessionApiKey };
  const ask = async (path: string, method = "GET") =>
    (await fetch(`${stack.address}/api/${path}`, { method, headers })).json();
  // Starts the automation, waits until this very run has completed, and returns what its command
  // printed.
  async function run(): Promise<string> {
    const { id: runId } = await ask(`automation/v1/${id}/dispatch`, "POST");
    // Takes the first run of the list. The poll compares its id with the dispatched one, so an
    // earlier completed run can't pass for it.
    const find = async () => (await ask(`automation/v1/${id}/runs`)).runs[0];
    await expect.poll(find).toMatchObject({ id: runId, status: "COMPLETED" });
    const query = `kind__eq=BashOutput&command_id__eq=${(await find()).bash_command_id}`;
    const { items } = await ask(`bash/events/search?${query}`);
    // The output may be spread over several events, and one without stdout counts as empty.
    return items.map(({ stdout = "" }) => stdout).join("");
  }
  expect(await run()).toMatch(/gigabytes free on the disk of \/\n/);
  // Only a second run has something to compare with, so the order of these two matters.
  expect(await run()).toContain("since the last time");

  // The same link again must lead to the automation that exists, under the same id, and not
  // install another.
  await page.goto(link);
  await trust(page).check();
  await install.click();
  await page.getByRole("button", { name: "Open to Edit" }).click();
  await expect(page).toHaveURL(`/automations/${id}`);
});
