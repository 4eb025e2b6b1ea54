/*
 * Walks a super admin of a cloud through the setup guide that the page shows. A cloud runs beside
 * the stack, and setSteps changes which steps it reports as finished, so that the guide can be
 * seen at two stages. The journey starts from a tour named in the address, reads the progress and
 * the links, reports a finished step, and ends with the guide hidden. The first steps are set
 * before the page opens.
 */
import { expect } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";
import { startCloudBeside, workOnCloud } from "./start-cloud-beside.ts";

test("a super admin is guided through setting up a cloud, until they hide the guide", async ({
  page,
  stack,
  pageErrors,
}) => {
  const cloud = await startCloudBeside(stack);
  // Both calls name all the steps finished by then, not just the new ones.
  const setSteps = (guide_steps: Record<string, boolean>) =>
    fetch(`${cloud.address}/__stand-in/state`, {
      method: "PATCH",
      body: JSON.stringify({ setup: { guide_org_id: "org-1", guide_steps } }),
    });
  try {
    await setSteps({ org_llm: true });
    await settleIn(stack, page);
    await workOnCloud(page, cloud);

    // The cloud sends its super admins here, with the step whose tour is to start.
    await page.goto("/?setup_tour=connect-git&x=1#y");
    await page.getByTestId("mcp-marketplace-card-github").getByRole("button").click();
    const install = page.getByRole("dialog", { name: "GitHub" });
    await expect(page.getByRole("dialog", { name: "Add a personal access token" })).toBeVisible();
    await install.getByRole("button", { name: "Cancel" }).click();
    const toggle = page.getByTestId("super-admin-setup-guide-toggle");
    await expect(toggle).toHaveAttribute("aria-expanded", "false");
    await toggle.click();
    const panel = page.getByTestId("super-admin-setup-guide-panel");
    // Only org_llm is finished, and one step in five gives 20.
    await expect(panel.getByRole("progressbar")).toHaveAttribute("aria-valuenow", "20");
    await expect(panel.getByTestId("super-admin-setup-guide-next")).toHaveText("Next: Connect Git");
    await expect(panel.getByRole("link", { name: "Add an LLM" })).toHaveAttribute(
      "href",
      `${cloud.address}/settings/org-defaults?org=org-1`,
    );

    // Done in this app: the next step is the cloud's.
    await setSteps({ org_llm: true, git_provider: true, automation: true, mcp_server: true });
    // Folds the panel opened above, so that the finished step is reported while it is closed.
    await toggle.click();
    // setSteps changes the cloud alone; this event reports the step inside the page.
    await page.evaluate(() =>
      dispatchEvent(
        new CustomEvent("vq-super-admin-setup-step", { detail: { id: "connect-git" } }),
      ),
    );
    await expect(panel.getByTestId("super-admin-setup-guide-start")).toHaveAttribute(
      "href",
      `${cloud.address}/settings/org-members?org=org-1&setup_tour=invite-users`,
    );

    const checklist = page.getByTestId("sidebar-onboarding-checklist");
    // The ordinary checklist is held back while the guide is there, and takes its place once
    // hiding is confirmed.
    await expect(checklist).toHaveCount(0);
    await panel.getByRole("button", { name: "Close" }).click();
    await page.getByRole("dialog").getByRole("button", { name: "Confirm" }).click();
    await expect(toggle).toHaveCount(0);
    await expect(checklist).toBeVisible();
    // Loading anew shows that the choice was stored and not just held by the open page.
    await page.reload();
    await expect(checklist).toBeVisible();
    await expect(toggle).toHaveCount(0);
  } finally {
    // Requests to a closed cloud would fail in the page, so the watch on its errors ends first.
    pageErrors.stop();
    await cloud.close();
  }
});
