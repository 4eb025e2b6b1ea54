import { AxeBuilder } from "@axe-core/playwright";
import { expect } from "@playwright/test";
import { ProjectsClient } from "@velquin/agent-server-client";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("the sidebar leads through a project and back to where the user was", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  const projects = new ProjectsClient({ host: stack.address, apiKey: stack.sessionApiKey });
  const { id } = await projects.createProject({
    name: "Travel guide",
    coordinator: {
      working_dir: "release",
      title: "Release",
      confirmation_policy: { kind: "NeverConfirm" },
      max_iterations: 20,
    },
  });
  const rail = page.getByRole("navigation", { name: "Sidebar navigation" });
  const back = rail.getByRole("link", { name: "Back" });
  const inProject = rail.getByTestId("project-sidebar");

  await page.goto("/agents");
  await rail.getByRole("link", { name: "Travel guide" }).click();
  const coordinator = inProject.getByRole("link", { name: "Coordinator agent" });
  await expect(coordinator).toHaveAttribute("aria-current", "page");
  await expect(rail.getByRole("link", { name: "New Chat" })).toHaveCount(0);
  const { violations } = await new AxeBuilder({ page }).include("nav").analyze();
  expect(violations).toEqual([]);

  await inProject.getByRole("link", { name: "Travel guide" }).click();
  await expect(page).toHaveURL(/\/projects\//);
  await coordinator.click();
  await expect(page).toHaveURL(/\/conversations\//);
  await back.click();
  await expect(page).toHaveURL("/agents");

  await page.goBack();
  await page.reload();
  await expect(coordinator).toHaveAttribute("aria-current", "page");
  await back.click();
  // The address changes before the sidebar does.
  await expect(inProject).toHaveCount(0);

  // As icons, the sidebar keeps the projects behind one of them, also for the keyboard.
  await page.getByTestId("sidebar-collapse-toggle").press("Enter");
  const button = rail.getByRole("button", { name: "Projects" });
  await button.press("Enter");
  const row = page
    .getByRole("dialog", { name: "Projects" })
    .getByTestId("sidebar-project")
    .filter({ hasText: "Travel guide" });
  await row.getByRole("link").press("ArrowRight");
  await expect(row.getByRole("button", { name: "More options" })).toBeFocused();
  await page.keyboard.press("Enter");
  await page.getByRole("menuitem", { name: "Delete project" }).press("Enter");
  await page.getByRole("button", { name: "Cancel" }).press("Enter");
  await expect(button).toBeFocused();
  await projects.deleteProject(id);
});
