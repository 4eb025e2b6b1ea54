// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, expect, test } from "vitest";
import { I18nKey } from "#/i18n/declaration.ts";
import { SecretRequestCard } from "./secret-request-card.tsx";

afterEach(cleanup);

test("a card that moves takes the focus along, unless the user has gone on", async () => {
  const request = { conversationId: "one", toolCallId: "call", name: "TOKEN", reason: null };
  // A new key makes React unmount the card and mount another, as happens when it moves in the
  // list.
  const renderAt = (place: string) => (
    <QueryClientProvider client={new QueryClient()}>
      <input aria-label="elsewhere" />
      <SecretRequestCard key={place} request={request} />
    </QueryClientProvider>
  );
  const user = userEvent.setup();
  const { rerender } = render(renderAt("row"));
  // Looked up on each call, because the field of the old card is gone after the rerender.
  const getValueField = () => document.querySelector("[name=secret-value]");
  await user.click(getValueField() as Element);
  rerender(renderAt("end"));
  expect(document.activeElement).toBe(getValueField());

  // The heading can't take the focus, so it falls to the body and the blur names no next element.
  // The card therefore still remembers its field when the other input is clicked.
  await user.click(screen.getByText(I18nKey.SECRETS$REQUEST_TITLE));
  const elsewhere = screen.getByLabelText("elsewhere");
  await user.click(elsewhere);
  // The new card finds the focus on the input rather than on the body, and leaves it there despite
  // the remembered field.
  rerender(renderAt("row"));
  expect(document.activeElement).toBe(elsewhere);
});
