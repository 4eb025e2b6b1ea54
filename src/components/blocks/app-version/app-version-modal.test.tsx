// @vitest-environment jsdom
import { cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, test } from "vitest";
import { I18nKey } from "#/i18n/declaration.ts";
import { AppVersionModal } from "./app-version-modal.tsx";
import { getAppUpdateStatus } from "./use-app-update.ts";

// Without this, the dialogs of earlier cases would stay in the document, and the getBy queries
// would fail on several matches.
afterEach(cleanup);

const installed = "1.54.0";

/**
 * Derives the status with the real getAppUpdateStatus, so each case covers the version comparison
 * together with what the dialog makes of it.
 */
function showDialog(latest: string | null, hasFailed = false) {
  const status = getAppUpdateStatus(installed, latest, hasFailed);
  const update = {
    status,
    installedVersion: installed,
    latestVersion: latest,
    isChecking: false,
    check() {},
  };
  render(<AppVersionModal update={update} onClose={() => {}} />);
}

const NEWER = I18nKey.SETTINGS$VERSION_UPDATE_MESSAGE;
const SAME = I18nKey.SETTINGS$VERSION_LATEST_MESSAGE;
const UNKNOWN = I18nKey.SETTINGS$VERSION_CHECK_UNAVAILABLE;

// A failed check turns an equal version into "unknown", but a newer one already seen still counts.
// The incomplete "1.55" is treated as no answer.
test.each<[latest: string | null, hasFailed: boolean, message: string]>([
  ["v1.55.0", false, NEWER],
  ["1.55.0-rc.1", false, NEWER],
  ["1.54.0", false, SAME],
  ["1.53.2", false, SAME],
  ["1.55", false, UNKNOWN],
  [null, true, UNKNOWN],
  // An earlier answer, and a check that has failed since.
  ["1.54.0", true, UNKNOWN],
  ["1.55.0", true, NEWER],
])(
  "where %j is the latest release (failed: %j) the dialog says %s",
  (latest, hasFailed, message) => {
    showDialog(latest, hasFailed);
    // Filtering all three messages proves that the expected one is shown and the other two are
    // not.
    const said = [NEWER, SAME, UNKNOWN].filter((key) => screen.queryByText(key, { exact: false }));
    expect(said).toEqual([message]);
  },
);

test("the command of the chosen channel is copied, and another one counts as not copied", async () => {
  // Setup also installs a clipboard stub, which jsdom lacks and the readText calls below need.
  const user = userEvent.setup();
  showDialog("1.55.0");
  await user.click(screen.getByTestId("copy-to-clipboard"));
  expect(await navigator.clipboard.readText()).toBe("npm install -g @velquin/agent-tavrel@latest");
  expect(screen.getByTestId("copy-to-clipboard")).toHaveProperty("disabled", true);

  // If the button were still disabled after the switch, the next click would do nothing and the
  // clipboard would keep the npm command.
  await user.click(screen.getByRole("tab", { name: I18nKey.SETTINGS$VERSION_DOCKER }));
  await user.click(screen.getByTestId("copy-to-clipboard"));
  expect(await navigator.clipboard.readText()).toBe("docker pull velquin/agent-tavrel:latest");
});
