// @vitest-environment jsdom
import { cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, test } from "vitest";
import { I18nKey } from "#/i18n/declaration.ts";
import { useConversationPanelPreferences } from "#/stores/conversation-panel-preferences.ts";
import { ActiveConversationFilters } from "./active-conversation-filters.tsx";
import { ConversationLayoutsMenu } from "./conversation-layouts-menu.tsx";

// Unmounts what a test has rendered, so that the next one starts with an empty page.
afterEach(cleanup);

const focusedText = () => document.activeElement?.textContent;

test("the keyboard narrows and lays out an empty list, passes by what can't be chosen, and comes back", async () => {
  render(
    <>
      <ConversationLayoutsMenu
        backendKind="cloud"
        tagFacets={["env=prod", "env=test"]}
        automationNameFacets={[]}
        totalConversationsCount={0}
        onRequestDeleteAll={() => expect.unreachable()}
      />
      <ActiveConversationFilters />
    </>,
  );
  // Works only while the menu is closed and no tag is selected, since getByRole throws when it
  // finds more than one button.
  const toggle = screen.getByRole("button");
  toggle.focus();
  await userEvent.keyboard("{Enter}");
  expect(focusedText()).toBe(I18nKey.CONVERSATION_PANEL$BY_REPOSITORY);

  // Up from the first item leads past "Delete all".
  await userEvent.keyboard("{ArrowUp}");
  expect(focusedText()).toBe(I18nKey.CONVERSATION_PANEL$ADVANCED_OPTIONS);
  // Up reaches the tag filters and Enter unfolds them. Each Down and Enter then ticks one facet,
  // and the menu stays open in between.
  await userEvent.keyboard("{ArrowUp}{Enter}{ArrowDown}{Enter}{ArrowDown}{Enter}");
  expect(useConversationPanelPreferences.getState().selectedTagFacets).toEqual([
    "env=prod",
    "env=test",
  ]);
  await userEvent.keyboard("{Escape}");
  expect(screen.queryByRole("menu")).toBeNull();
  expect(document.activeElement).toBe(toggle);

  // The menu is closed by now, so this button comes from ActiveConversationFilters.
  await userEvent.click(screen.getByRole("button", { name: "env=prod" }));
  expect(useConversationPanelPreferences.getState().selectedTagFacets).toEqual(["env=test"]);

  await userEvent.click(toggle);
  // Opening puts the focus on the first preset again, so a single Down reaches "by-tag". Enter
  // applies it and closes the menu.
  await userEvent.keyboard("{ArrowDown}{Enter}");
  expect(useConversationPanelPreferences.getState()).toMatchObject({
    organizeMode: "grouped",
    groupBy: "tag",
  });
  expect(document.activeElement).toBe(toggle);
});
