// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, cleanup, render, screen, waitFor, within } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, test, vi } from "vitest";
import { setActiveBackendSelection } from "#/api/backend-registry/active-backend-store.ts";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { useHomeStore } from "#/stores/home-store.ts";
import type { RepositoryChoice } from "#/types/repository-choice.ts";
import type { GitAccount } from "#/utils/git/git-provider-option.ts";
import { OpenRepositoryDialog } from "./open-repository-dialog.tsx";

// Without this, the dialog of one test would still be found by the screen queries of the next.
afterEach(cleanup);

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };
const connection = (id: number, provider_type: string) => ({
  id,
  title: `Account ${id}`,
  provider_type,
  connected: true,
  needs_reconnect: false,
});
/**
 * The account id is a string here, whereas a confirmed choice carries it as a number.
 */
const repository = (id: string, full_name: string, branches = ["main"]) => ({
  id,
  full_name,
  git_provider: "github",
  git_provider_id: "1",
  main_branch: "main",
  is_public: false,
  branches,
});
/**
 * Waits until the field exists, as it may appear only after data has arrived.
 */
const field = (name: string) => screen.findByRole<HTMLInputElement>("combobox", { name });
/**
 * Gives an empty array, not an error, when no option is on the page.
 */
const listed = () => screen.queryAllByRole("option").map((option) => option.textContent);

/**
 * Fills the test cloud and renders the open dialog on top of it. A fresh query client for each
 * call keeps cached answers from passing between tests.
 */
async function openDialog(
  repositories: object[],
  git_providers: object[],
  launchAccount?: GitAccount,
) {
  const cloud = await openTestCloud({ orgId: "org-1" });
  await cloud.setState({ git_providers, repositories });
  // The store is a module-wide object that outlives a test, so it is put back to its first state.
  useHomeStore.setState(useHomeStore.getInitialState());
  const onConfirm = vi.fn<(choice: RepositoryChoice) => void>();
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ActiveBackendProvider telemetry={telemetry}>
        <OpenRepositoryDialog
          isOpen
          onClose={() => {}}
          onConfirm={onConfirm}
          {...(launchAccount && { launchAccount })}
        />
      </ActiveBackendProvider>
    </QueryClientProvider>,
  );
  // The cloud's own functions are handed on too, so a test can change the data while the dialog is
  // open.
  return { ...cloud, onConfirm };
}

test("a pasted address leads to its repository, and that to its default branch", async () => {
  // Makes a/0 to a/69. The default branch comes after all of them, so it stands far down the list.
  const topics = Array.from({ length: 70 }, (_, index) => `a/${index}`);
  const app = repository("7", "acme/app", [...topics, "main"]);
  const { onConfirm } = await openDialog(
    [repository("1", "acme/site"), app],
    [connection(1, "github"), connection(2, "gitlab")],
  );
  const user = userEvent.setup();
  await user.click(await field(I18nKey.COMMON$SELECT_PROVIDER_PLACEHOLDER));
  await user.click(screen.getByRole("option", { name: "Account 1" }));

  await user.click(await field(I18nKey.CONVERSATION$REPOSITORY));
  // Both repositories have to be listed first; otherwise the single result below wouldn't show
  // that the address narrowed them down.
  await waitFor(() => expect(listed()).toEqual(["acme/site", "acme/app"]));
  await user.paste("https://github.com/acme/app/pull/3");
  await waitFor(() => expect(listed()).toEqual(["acme/app"]));
  await user.click(screen.getByRole("option"));
  const branch = await field(I18nKey.CONVERSATION$BRANCH);
  // Nobody has picked a branch: the dropdown chose the default by itself.
  await waitFor(() => expect(branch.value).toBe("main"));

  // What the user has taken back isn't chosen for him again.
  const branchDropdown = within(screen.getByTestId("git-branch-dropdown"));
  await user.click(branchDropdown.getByRole("button", { name: I18nKey.COMMON$CLEAR_SELECTION }));
  expect(branch.value).toBe("");
  await user.click(branch);
  // The capital letter checks that case is ignored; of the 70 names only a/69 contains this text.
  await user.keyboard("A/69");
  await waitFor(() => expect(listed()).toEqual(["a/69"]));
  await user.keyboard("{ArrowDown}{Enter}");
  await user.click(screen.getByRole("button", { name: I18nKey.BUTTON$CONFIRM }));
  // The repository came with the account id "1", and the choice has to hold the number 1.
  expect(onConfirm.mock.lastCall).toMatchObject([
    { repository: { id: "7", git_provider_id: 1 }, branch: { name: "a/69" }, provider: "github" },
  ]);
  // Once confirmed, the choice is also remembered for the home page: the account, and the
  // repository under the current backend's scope.
  expect(useHomeStore.getState()).toMatchObject({
    lastSelectedGitProviderId: 1,
    recentRepositories: { [getBackendScopeKey()]: [{ full_name: "acme/app" }] },
  });
});

// Account 2 is neither the first in the list nor the one the store will name, so the field can
// have it only from the launch account.
test("a conversation begins with its own account, and leaves the home page's choice alone", async () => {
  await openDialog(
    [],
    [connection(1, "github"), connection(2, "github"), connection(3, "gitlab")],
    {
      provider: "github",
      gitProviderId: 2,
    },
  );
  // Set while the dialog is open, to show that a change in the store doesn't move the dialog's
  // account.
  act(() => useHomeStore.getState().setLastSelectedProvider("gitlab", 3));
  const account = await field(I18nKey.COMMON$SELECT_PROVIDER_PLACEHOLDER);
  expect(account.value).toBe("Account 2");
  await userEvent.click(account);
  await userEvent.click(screen.getByRole("option", { name: "Account 1" }));
  expect(account.value).toBe("Account 1");
  // Still 3, although account 1 has just been chosen in the dialog.
  expect(useHomeStore.getState().lastSelectedGitProviderId).toBe(3);
});

test("repositories are listed over all installations, and never those of another organisation", async () => {
  const repositories = ["a/1", "a/2", "b/1"].map((name) => repository(name, name));
  const { setState } = await openDialog(repositories, [connection(1, "github")]);
  // The same repository is in the cloud's list, so the check below also shows that it is listed
  // only once.
  useHomeStore.getState().addRecentRepository(getBackendScopeKey(), {
    id: "a/1",
    full_name: "a/1",
    git_provider: "github",
    git_provider_id: 1,
  });
  const user = userEvent.setup();
  const repositoryField = await field(I18nKey.CONVERSATION$REPOSITORY);
  // No account is clicked in this test; the field becomes usable without it, as there is just one
  // connection.
  await waitFor(() => expect(repositoryField.disabled).toBe(false));
  await user.click(repositoryField);
  await waitFor(() => expect(listed()).toEqual(["a/1", "a/2", "b/1"]));

  // Changed before the switch, so that whatever the new organisation loads is already the new
  // data.
  await setState({ repositories: [repository("c/1", "c/1")] });
  act(() => setActiveBackendSelection({ backendId: "cloud", orgId: "org-2" }));
  // Checked without waiting: the former organisation's options must be gone as soon as the switch
  // is made.
  expect(listed()).toEqual([]);
  // The field is looked up anew on each try, since the switch may have replaced the element found
  // earlier.
  await waitFor(async () =>
    expect((await field(I18nKey.CONVERSATION$REPOSITORY)).disabled).toBe(false),
  );
  await user.click(await field(I18nKey.CONVERSATION$REPOSITORY));
  await waitFor(() => expect(listed()).toEqual(["c/1"]));
});
