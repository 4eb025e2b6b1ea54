/*
 * Follows tasks from the home page to the place where they run: a local folder, a worktree of it,
 * a worktree of another branch, or a repository in a cloud. Files that the tasks touch show where
 * they ran, and the requests recorded by the cloud show what it was asked for. Between these,
 * starts are refused on purpose, and the tests check that the user's text and choices survive
 * until a corrected start succeeds.
 */
import { execFileSync } from "node:child_process";
import { existsSync, mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { SettingsClient } from "@velquin/agent-server-client";
import { expect, type Page } from "@playwright/test";
import { addFolder } from "./add-folder.ts";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";
import { startCloudBeside, workOnCloud } from "./start-cloud-beside.ts";

/**
 * Brings its own identity, so that commits work on a machine where git has none configured. A
 * failing command throws and ends the test, and the output comes back without its final newline.
 */
const git = (directory: string, ...args: string[]) =>
  execFileSync("git", ["-c", "user.name=User", "-c", "user.email=user@velquin.example", ...args], {
    cwd: directory,
    encoding: "utf8",
  }).trim();

/** A repository with two branches and with work of the user's that isn't committed. */
function createProject(home: string): string {
  const project = join(home, "project");
  mkdirSync(project);
  git(project, "init", "--quiet", "--initial-branch=main");
  // Gives main a commit for release to branch off; a branch without commits couldn't be switched
  // back to.
  git(project, "commit", "--quiet", "--allow-empty", "--message=Begin");
  git(project, "switch", "--quiet", "--create=release");
  // Is committed on release and not on main, so its presence in a worktree tells which branch that
  // was cut from.
  writeFileSync(join(project, "released.txt"), "1.0");
  git(project, "add", ".");
  git(project, "commit", "--quiet", "--message=Release");
  git(project, "switch", "--quiet", "main");
  // Written after the return to main and never added, so the status lists it as "??
  // unfinished.txt".
  writeFileSync(join(project, "unfinished.txt"), "mine");
  return project;
}

/**
 * Confirms the dialog without choosing a folder, so it relies on one that was added or used
 * before. The text of the task has to be entered afterwards, since this loads the home page anew.
 */
async function openFolder(page: Page, mode: "Local" | "Worktree") {
  await page.goto("/");
  await page.getByRole("button", { name: "Open Workspace" }).click();
  await page.getByRole("button", { name: "Confirm" }).click();
  await page.getByTestId("workspace-mode-selector").click();
  await page.getByRole("menuitemradio", { name: mode }).click();
}

async function ask(page: Page, task: string) {
  await page.getByTestId("chat-input").fill(task);
  await page.getByTestId("chat-input").press("Enter");
}

/**
 * Suits a conversation with a single answer, as this expectation fails when its locator matches
 * several elements.
 */
async function waitForAnswer(page: Page) {
  await expect(page.getByTestId("agent-message")).toBeVisible();
}

test("a task runs in a folder, in a worktree of it, or in one of another branch", async ({
  page,
  stack,
  pageErrors,
}) => {
  const project = createProject(stack.home);
  // The current branch and the uncommitted files, which together show whether a task has touched
  // the user's own checkout.
  const getState = () => [git(project, "branch", "--show-current"), git(project, "status", "-s")];
  const settings = new SettingsClient({ host: stack.address, apiKey: stack.sessionApiKey });
  const cutWorktreesFrom = (worktree_base_ref: string) =>
    settings.updateSettings({
      conversation_settings_diff: { worktree_base: "ref", worktree_base_ref },
    });
  await settleIn(stack, page);

  await page.goto("/");
  await addFolder(page, "project");
  await expect(page.getByTestId("home-selection")).toContainText("project");
  await ask(page, "run: touch in-folder.txt");
  await waitForAnswer(page);
  expect(existsSync(join(project, "in-folder.txt"))).toBe(true);

  // Taken after the first task, whose in-folder.txt rightly lies in the folder, and before the
  // first worktree.
  const before = getState();
  await openFolder(page, "Worktree");
  await ask(page, "run: touch apart.txt");
  await waitForAnswer(page);
  // Git prints a line such as "worktree /home/project" for each worktree, the main one first. The
  // prefix is cut off and the first path dropped, which leaves the worktrees that were added.
  const listWorktrees = () =>
    git(project, "worktree", "list", "--porcelain")
      .split("\n")
      .flatMap((line) => (line.startsWith("worktree ") ? [line.slice("worktree ".length)] : []))
      .slice(1);
  const [worktree = ""] = listWorktrees();
  expect(existsSync(join(worktree, "apart.txt"))).toBe(true);
  // The first worktree must not come from release, as no base has been named yet.
  expect(existsSync(join(worktree, "released.txt"))).toBe(false);

  // What can't be started says why, and loses nothing of what the user has written and chosen.
  pageErrors.expect(/ 400 .*\/api\/conversations/);
  // No branch has this name, so the worktree can't be cut and the start is refused.
  await cutWorktreesFrom("nowhere");
  await openFolder(page, "Worktree");
  await ask(page, "run: touch later.txt");
  await expect(page.getByRole("alert")).toContainText('has no "nowhere" to cut a worktree from');
  await page.getByRole("button", { name: "Edit" }).click();
  await expect(page.getByTestId("chat-input")).toHaveValue("run: touch later.txt");
  // The name of the folder and the chosen mode stand in neighbouring elements, so their texts run
  // together.
  await expect(page.getByTestId("home-selection")).toContainText("projectWorktree");

  await cutWorktreesFrom("release");
  await openFolder(page, "Worktree");
  await ask(page, "run: touch later.txt");
  await waitForAnswer(page);
  // Takes the first path that isn't the earlier worktree's, which relies on the refused start
  // having left none behind.
  const released = listWorktrees().find((path) => path !== worktree) ?? "";
  expect(existsSync(join(released, "later.txt"))).toBe(true);
  expect(existsSync(join(released, "released.txt"))).toBe(true);
  // Neither the worktrees nor the refused start may have switched the user's branch or changed his
  // uncommitted files.
  expect(getState()).toEqual(before);
});

test("a plugin that can't be had stops the start until the user does without it", async ({
  page,
  stack,
  pageErrors,
}) => {
  pageErrors.expect(/ 422 .*\/api\/conversations/);
  await settleIn(stack, page);
  const plugin = { name: "lost", description: "", source: "https://127.0.0.1:9/lost" };
  // Just the list of plugins is played here. The start itself reaches the real server, which then
  // fails to get the plugin from its source.
  await page.route("**/api/plugins/marketplace", (route) =>
    route.fulfill({ json: { plugins: [{ ...plugin, installed: false }] } }),
  );
  await page.goto("/");
  const plugins = page.getByTestId("plugin-picker-button");
  await plugins.click();
  await page.getByRole("switch", { name: "Add" }).click();
  await page.getByRole("button", { name: "Done" }).click();
  await ask(page, "run: echo once");
  await expect(page.getByRole("alert")).toContainText(`${plugin.source} can't be used.`);

  await page.getByRole("button", { name: "Edit" }).click();
  // The label and the number of chosen plugins run together; the 1 shows that the choice has
  // outlived the refusal.
  await expect(plugins).toHaveText("Plugins1");
  await plugins.click();
  await page.getByRole("switch", { name: "Remove" }).click();
  await expect(plugins).toHaveText("Plugins");
  await page.keyboard.press("Escape");
  // The text isn't entered again, so this also proves that the refused task still stands in the
  // box.
  await page.getByTestId("chat-input").press("Enter");
  await waitForAnswer(page);
});

test("a task runs on a repository and branch of a cloud, through its relay if the user wants", async ({
  page,
  stack,
  pageErrors,
}) => {
  // The relay's refusal.
  pageErrors.expect(/ 409 .*\/api\/cloud-proxy/);
  const cloud = await startCloudBeside(stack);
  try {
    await settleIn(stack, page);
    await workOnCloud(page, cloud);
    const control = (method: string, path: string, body?: unknown) =>
      fetch(`${cloud.address}/__stand-in/${path}`, { method, body: JSON.stringify(body) });
    // Has to precede the loading of the home page, which offers the repositories and the relay
    // from this state. The provider's 7 links the account, the repository and the relay.
    await control("PATCH", "state", {
      git_providers: [
        { id: 7, title: "Work", provider_type: "gitlab", connected: true, needs_reconnect: false },
      ],
      repositories: [
        {
          id: "1",
          full_name: "team/tools/deploy",
          git_provider: "gitlab",
          git_provider_id: "7",
          main_branch: "main",
          is_public: false,
          branches: ["main", "next"],
        },
      ],
      relay: { available: true, git_provider_id: 7 },
    });

    await page.goto("/");
    await page.getByRole("button", { name: "Open Repository" }).click();
    await page.getByRole("combobox", { name: "Repository" }).click();
    await page.getByRole("option", { name: "team/tools/deploy" }).click();
    await page.getByRole("combobox", { name: "Branch" }).click();
    await page.getByRole("option", { name: "next" }).click();
    await page.getByRole("button", { name: "Confirm" }).click();
    await expect(page.getByTestId("home-selection")).toContainText("team/tools/deploynext");
    await page.getByRole("checkbox", { name: /GitLab relay/ }).check();
    await page.getByRole("checkbox", { name: "Allow push" }).check();

    // The relay refuses, and the user starts without it.
    await control("POST", "answers", {
      method: "POST",
      path: "/api/v1/app-conversations",
      status: 409,
      body: { detail: { code: "gitlab_relay_revoked", message: "The relay was switched off." } },
    });
    // Meets the prepared 409, so the conversation doesn't begin and the page has to show the
    // message from its body.
    await ask(page, "run: echo $((40 + 2))");
    const refusal = page.getByRole("alert").filter({ hasText: "The relay was switched off." });
    await expect(refusal).toBeVisible();
    await page.getByRole("button", { name: "Edit" }).click();
    // Back in the editor another notice appears, about the relay's validity, and the user can
    // uncheck the relay there.
    const advice = page.getByRole("alert").filter({ hasText: "no longer valid" });
    await expect(advice).toBeVisible();
    await page.getByRole("checkbox", { name: /GitLab relay/ }).uncheck();
    await page.getByTestId("chat-input").press("Enter");
    await waitForAnswer(page);

    // Reads back what the cloud was sent and keeps the bodies of the requests that start a
    // conversation, in their order.
    const { requests } = await (await control("GET", "requests")).json();
    const starts = requests
      .filter(
        ({ method, path }: Record<string, unknown>) =>
          method === "POST" && path === "/api/v1/app-conversations",
      )
      .map(({ body }: Record<string, unknown>) => body);
    const place = {
      selected_repository: "team/tools/deploy",
      selected_branch: "next",
      git_provider: "gitlab",
      git_provider_id: 7,
    };
    const gitlab_broker = { project: "team/tools/deploy", access: "read_write" };
    // The lists must be equally long, so there were exactly two starts: the refused one with the
    // relay and the second without. Further properties are ignored in this comparison, which is
    // why the absence of the relay is checked separately below.
    expect(starts).toMatchObject([{ ...place, gitlab_broker }, place]);
    expect(starts[1]).not.toHaveProperty("gitlab_broker");
    // After the start, a fresh home page still offers the same repository and branch.
    await page.goto("/");
    await expect(page.getByTestId("home-selection")).toContainText("team/tools/deploynext");
  } finally {
    // It would go on asking.
    await page.close();
    await cloud.close();
  }
});
