// @vitest-environment jsdom
import { screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import type { DravSandboxSize } from "#/api/drav/drav-records.ts";
import { installTestDravBridge } from "#/api/drav/install-test-drav-bridge.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { DigitalOceanNewAgentForm } from "./new-agent-form.tsx";

/**
 * Test ids in the form share one prefix, so field("size") looks up digitalocean-new-agent-size.
 * The element type is only a cast: the submit button comes through here too, and has the same
 * disabled property.
 */
const field = (name: string) =>
  screen.getByTestId<HTMLInputElement>(`digitalocean-new-agent-${name}`);
const submit = () => userEvent.click(field("submit"));

/**
 * The bridge is installed before the form renders, because the form asks for the sizes as soon as
 * it mounts. The returned mock records what the form submits.
 */
function openForm(listSandboxSizes: () => Promise<DravSandboxSize[]>) {
  installTestDravBridge({ listSandboxSizes });
  const onSubmit = vi.fn<(agent: { name: string; size?: string }) => void>();
  renderTestElement(
    <DigitalOceanNewAgentForm
      isCreating={false}
      error={null}
      onSubmit={onSubmit}
      onCancel={() => {}}
    />,
  );
  return onSubmit;
}

test("a new agent gets the smallest size, unless the user picks another", async () => {
  const onSubmit = openForm(async () => [
    { slug: "large", vcpus: 2, memory_mb: 4096 },
    { slug: "medium", vcpus: 1, memory_mb: 2048 },
    { slug: "small", vcpus: 1, memory_mb: 1024 },
  ]);
  // The sizes arrive asynchronously. Until they do, no size is chosen and the button stays
  // disabled.
  await vi.waitFor(() => expect(field("submit").disabled).toBe(false));
  await userEvent.clear(field("name"));
  await userEvent.type(field("name"), "-wrong-");
  expect(field("submit").disabled).toBe(true);

  await userEvent.clear(field("name"));
  // Enter submits the form without a click on the button. The spaces around the name are trimmed,
  // and medium and small tie at 1 vCPU, so 1024 MB against 2048 MB makes small the first item.
  await userEvent.type(field("name"), " right {Enter}");
  expect(onSubmit).toHaveBeenLastCalledWith({ name: "right", size: "small" });

  await userEvent.click(field("size"));
  await userEvent.click(screen.getByText("DO_AGENTS$SANDBOX_SIZE_DEFAULT"));
  await submit();
  expect(onSubmit).toHaveBeenLastCalledWith({ name: "right" });
});

test("without the sizes, the user says that the provider's own will do", async () => {
  const onSubmit = openForm(() => Promise.reject(new Error("down")));
  // Without sizes nothing is chosen for the user, so this press must do nothing.
  await submit();
  expect(onSubmit).not.toHaveBeenCalled();
  await userEvent.click(field("size"));
  // getByRole throws when it finds several matches, so this also shows that the default is the
  // only option offered.
  await userEvent.click(screen.getByRole("option"));
  await submit();
  expect(onSubmit).toHaveBeenCalledOnce();
  // The key itself has to be absent; a size that is present but undefined would fail here.
  expect(onSubmit.mock.calls[0]?.[0]).not.toHaveProperty("size");
});
